#pragma once

#include <deque>
#include <optional>
#include <string>

#include "bridge/MatchSetup.h"
#include "player/settings/CoopSettings.h"

namespace bridge {

// Runs the local match faster or slower, so that it stays at the same step as the others'. It changes nothing in the
// match. Times are real seconds.
class Steering {
public:
    Steering(const player::NetworkVariables& variables, MatchSpeed& speed) : variables_(variables), speed_(speed) {}

    float ActualTimeScale() const { return actualTimeScale_; }            // 1 for 60 ticks in the last second
    float DeclaredNetworkScale() const { return declaredNetworkScale_; }  // the lowest that any peer declared
    float BaseSpeed() const { return speed_.timeScaleWithoutNetwork > 0 ? speed_.timeScaleWithoutNetwork : 1; }

    // After each tick. Returns the scale to declare when this peer has kept up with `declared`, or failed to, for a
    // whole window.
    std::optional<float> Measure(double now, float declared);
    float Declarable(float scale) const;  // within its bounds
    void ResetTimingChecks(double now);

    struct Frame {
        double now;
        float seconds;  // since the last one
        int step;
        std::optional<double> othersStep;  // where they are thought to be, on average
        float lowestDeclared;
        bool isAnyPaused;
    };
    void SetSimulationSpeed(const Frame& frame);
    std::string SimSpeedInfoMessage() const;

private:
    struct Sample {
        double ranAt;
        float share;  // how much of a sixtieth of a second the tick had at the speed that was asked for
    };
    static float Rate(std::deque<Sample>& ticks, Sample latest, double seconds);

    const player::NetworkVariables& variables_;
    MatchSpeed& speed_;

    float actualTimeScale_ = 1;
    float declaredNetworkScale_ = 1;
    std::deque<Sample> simuationSamples_, simuationSamplesForDeclaredTiming_;
    std::optional<double> startedSimulationSamplingAt_;
    double declaredTimeScaleSetAt_ = 0;

    bool isTimeScaleActive_ = false;
    float target_ = 1;
    std::optional<Frame> lastSteered_;
};

}  // namespace bridge
