#pragma once

#include <limits>
#include <vector>

#include "models/maps/MapModels.h"
#include "simulation/space/CommonBehaviorProxy.h"

namespace simulation {

class Path;

// A little arrow that runs along a track and shows where units will come in or leave.
class TrackArrow final : public CommonBehaviorProxy {
public:
    RUNS(TrackArrow, CommonBehaviorProxy, TrackArrowModel)

    bool freeToUse = false;  // its run is over

    void AttachToPath(Path& pathIn, bool endArrow);

    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void UpdateTransform();
    void UpdateColour();

    static constexpr float kNever = std::numeric_limits<float>::max();
    Path* path_ = nullptr;
    Path* exitPath_ = nullptr;  // where an end arrow is heading
    float distAlongPath_ = 0;
    float distTravelledFromStart_ = kNever;  // of a start arrow
    float distToEnd_ = kNever;               // of an end arrow, likewise travelled so far
};

// Sends arrows along the next round's tracks while the players prepare, until every way in has been shown once.
class TrackArrowManager final : public RootBehavior {
public:
    SIMULATED(TrackArrowManager, RootBehavior)

    void Init();
    void Activate();
    void Deactivate();

    void OnDestroy();
    void State(MatchState& state);

    SizedList<TrackArrow*> arrows;
    bool isActive = false;

private:
    void OnRoundEnd();
    void Pulse(int elapsed);
    void EmitArrow(Path& path, bool endArrow);
    TrackArrow* GetFreeArrow() const;
    TrackArrow& CreateArrow();

    int timeUntilNextPulse_ = 0;  // ticks
    int timeUntilNextArrow_ = 0;
    int subArrowIndex_ = 0;  // within the pulse
    std::vector<Path*> spawnPaths_;
    std::vector<Path*> leakPaths_;
    int roundCount_ = 0;
};

}  // namespace simulation
