#include "bridge/lockstep/Steering.h"

#include <fmt/format.h>

#include <cmath>

#include "util/Constants.h"

namespace bridge {

using namespace util;

// 1 for 60 whole ticks a second, over the last so many seconds.
float Steering::Rate(std::deque<Sample>& ticks, Sample latest, double seconds) {
    ticks.push_back(latest);
    while (!ticks.empty() && ticks.front().ranAt < latest.ranAt - seconds) ticks.pop_front();
    double sum = 0;
    for (const Sample& tick : ticks) sum += tick.share;
    return static_cast<float>(sum / (seconds * Constants::framesPerSecond));
}

std::optional<float> Steering::Measure(double now, float declared) {
    constexpr double kRecent = 0.5;
    if (!startedSimulationSamplingAt_) startedSimulationSamplingAt_ = declaredTimeScaleSetAt_ = now;
    const float recent = Rate(simuationSamples_, {now, 1}, kRecent);
    if (now - *startedSimulationSamplingAt_ > kRecent) actualTimeScale_ = recent;

    // Each tick is measured by the speed that held when it ran. Otherwise the change of speed at the start of a round
    // would look like a failure to keep up.
    const float reached =
        Rate(simuationSamplesForDeclaredTiming_, {now, 1 / BaseSpeed()}, variables_.timeScaleDeclareSampleRange);
    if (now - declaredTimeScaleSetAt_ <= variables_.timeScaleDeclareSampleRange) return {};
    if (std::abs(reached - declaredNetworkScale_) * BaseSpeed() < variables_.timeScaleDeclareRecoveryThresholdRatio)
        return declared * variables_.timeScaleDeclareRecoveryMultiplier;
    if (reached < declaredNetworkScale_ &&
        std::abs(reached - declaredNetworkScale_) >= variables_.timeScaleDeclareThresholdRatio)
        return Max(declaredNetworkScale_ * variables_.timeScaleDeclareReductionMultiplier, reached);
    return {};
}

float Steering::Declarable(float scale) const {
    return scale > 0.95f ? 1 : Max(scale, variables_.timeScaleMin / BaseSpeed());
}

void Steering::ResetTimingChecks(double now) {
    declaredTimeScaleSetAt_ = now;
    simuationSamplesForDeclaredTiming_.clear();
}

void Steering::SetSimulationSpeed(const Frame& frame) {
    if (std::exchange(declaredNetworkScale_, frame.lowestDeclared) != frame.lowestDeclared)
        ResetTimingChecks(frame.now);
    if (!frame.othersStep) return;
    lastSteered_ = frame;

    const double lead = (*frame.othersStep - frame.step) / Constants::framesPerSecond / BaseSpeed();  // seconds
    const float toStart = variables_.timeScaleThresholdToStart;
    const float threshold =
        isTimeScaleActive_ ? toStart * variables_.timeScaleThresholdToStopAsMultiplierOfStart : toStart;
    isTimeScaleActive_ = static_cast<float>(std::abs(lead)) >= threshold;
    if (!isTimeScaleActive_) {
        speed_.networkScale = frame.isAnyPaused ? 1 : frame.lowestDeclared;
        return;
    }
    const auto gain = static_cast<float>(lead * variables_.timeScaleTargetRatio);
    target_ = Min(Max(1 + gain, variables_.timeScaleMin), variables_.timeScaleMax);
    // A long frame brings the scale to the target, and not beyond.
    const float share = Min(variables_.timeScaleChangePerSecond * frame.seconds * speed_.TimeScale(), 1.0f);
    speed_.networkScale += (target_ - speed_.networkScale) * share;
    // Sign-offs are as short as the declared scale asks. Much faster, and peers would take each other for slow.
    if (frame.lowestDeclared < 1)
        speed_.networkScale = Min(speed_.networkScale, frame.lowestDeclared + Max(gain, 0.0f));
}

std::string Steering::SimSpeedInfoMessage() const {
    if (!lastSteered_) return {};
    return fmt::format("own step: {}, others avg: {}, \nnetworkScale: {:.2f}, targetTimeScale: {}", lastSteered_->step,
                       TruncToInt(*lastSteered_->othersStep), speed_.networkScale,
                       isTimeScaleActive_ ? fmt::format("{:.3f}", target_) : "inactive");
}

}  // namespace bridge
