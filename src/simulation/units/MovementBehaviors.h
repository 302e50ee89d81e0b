#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class FollowCursorModel;
class GrappleSlotModel;
class MoveQuorbTowardsTowerModel;
class MoveWithWindModel;
class TamGrubsBigSqueezeWindModel;
}  // namespace models

namespace simulation {

// Holds the unit off its track and brings it back in a straight line. There it ends the status effect that brought it.
class OffTrackBehavior : public QuorbBehavior {
public:
    SIMULATED(OffTrackBehavior, QuorbBehavior)

    void OnAttatched();
    void OnDestroy();

protected:
    // True once the unit is so near to its place on the track.
    bool MoveBack(float speed, float nearEnough);
};

// Blown back along the track.
class MoveWithWind final : public OffTrackBehavior {
public:
    RUNS(MoveWithWind, OffTrackBehavior, MoveWithWindModel)

    void OnAttatched();
    void Process(int);
};

// Held somewhere for a while.
class TamGrubsBigSqueezeWind final : public OffTrackBehavior {
public:
    RUNS(TamGrubsBigSqueezeWind, OffTrackBehavior, TamGrubsBigSqueezeWindModel)

    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int framesAtStart_ = 0;
};

// Pulled into a tower, which no unit survives.
class MoveQuorbTowardsTower final : public QuorbBehavior {
public:
    RUNS(MoveQuorbTowardsTower, QuorbBehavior, MoveQuorbTowardsTowerModel)

    void OnAttatched();
    void Process(int);
};

// Marks the unit that development puts under the cursor.
class FollowCursor final : public QuorbBehavior {
public:
    RUNS(FollowCursor, QuorbBehavior, FollowCursorModel)
};

// How many grapples can hold the unit.
class GrappleSlot final : public QuorbBehavior {
public:
    RUNS(GrappleSlot, QuorbBehavior, GrappleSlotModel)

    int slotsUsed = 0;
    bool IsExhausted() const;
    void State(MatchState& state);
};

}  // namespace simulation
