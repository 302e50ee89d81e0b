#pragma once

#include "models/projectiles/FlightModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// What turns shots towards targets, and chooses new ones. Moving on is left to Motion.h.
namespace simulation {

class Filter;
class FilterInvisible;
class FollowPath;
class TravelStrait;

// Turns towards its target, so many degrees a tick. Looks for another one every fifth tick of a round.
class TrackTarget : public ProjectileBehavior {
public:
    RUNS(TrackTarget, ProjectileBehavior, TrackTargetModel)

    float turnRatePerFrame = 0;  // Accelerate changes it

    void Collide(Quorb& unit) override;

    void OnInitialise();
    void OnUpdatedModel() { turnRatePerFrame = Definition().turnRatePerFrame; }
    void OnAttatched();
    void Process(int elapsed);
    void State(MatchState& state);

protected:
    virtual void CalculateDirection(int deltaFrames);
    float GetAngleBetweenDirectionAndTarget(Vector3 point) const;

private:
    bool IsQuorbValid(Quorb& unit) const;
    bool IsTargetInSeekAngleRange(Vector3 point) const;
    void GetNewTarget();

    int lastElapsed_ = 0;  // both on the clock of the rounds
    int lastTargetSearchElapsed_ = 0;
    Handle<Filter> disableFilterForTargetAquire_;
    float fullTurnDegrees_ = 0;  // that `fullTurn_` is for
    Math::SineAndCosine fullTurn_{};
};

// Turns so that it arrives in time.
class TrackTargetWithinTime final : public TrackTarget {
public:
    RUNS(TrackTargetWithinTime, TrackTarget, TrackTargetWithinTimeModel)

protected:
    void CalculateDirection(int deltaFrames) override;
};

// Turns towards whatever the attack that fired it aims at now.
class TrackTargetSharedRange final : public ProjectileBehavior {
public:
    RUNS(TrackTargetSharedRange, ProjectileBehavior, TrackTargetSharedRangeModel)
    void Process(int elapsed);
    void OnDestroy() { seesCamo_.Release(); }
    void State(MatchState& state);

private:
    void FindTarget(int elapsed);
    void SeeTarget();
    int lastUpdateTimeStamp_ = 0;
    Handle<FilterInvisible> camoFilter_;
    PauseHold seesCamo_;
};

// Bounces from a unit to the next.
class RetargetOnContact final : public ProjectileBehavior {
public:
    RUNS(RetargetOnContact, ProjectileBehavior, RetargetOnContactModel)

    void Collide(Quorb& unit) override;
    void Retarget();

    void OnInitialise() { OnUpdatedModel(); }
    void OnUpdatedModel() { currentBounceCount_ = Definition().maxBounces; }
    void OnAttatched();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    bool UseDelay() const { return Definition().delayFrames > 0; }

    int currentBounceCount_ = 0;  // left
    int startFrame_ = 0;
    bool processing_ = false;
    Handle<Filter> disableFilterForTargetAquire_;
};

// Stops where it hits, and goes on to the next unit after a while.
class RetargetOnContactDelay final : public ProjectileBehavior {
public:
    RUNS(RetargetOnContactDelay, ProjectileBehavior, RetargetOnContactDelayModel)

    void Collide(Quorb& unit) override;
    void Retarget();

    void OnInitialise() { currentBounceCount_ = Definition().maxBounces; }
    void OnUpdatedModel() { isInDelay_ = false; }
    void OnAttatched();
    void Process(int elapsed);
    void OnDestroy() { LetFly(); }
    void State(MatchState& state);

private:
    void LetFly();
    Quorb* FindNext();
    void CreateVisual(Vector3 from, Vector3 to);

    int currentBounceCount_ = 0;  // left
    int delayStartedAt_ = 0;
    bool isInDelay_ = false;
    PauseHold flightPause_, pathPause_;
};

// Goes from where it was fired to where the target was then, within a fixed time.
class ArriveAtTarget final : public ProjectileBehavior {
public:
    RUNS(ArriveAtTarget, ProjectileBehavior, ArriveAtTargetModel)

    bool arrivedAtTarget = false;
    float GetPercThruMovement() const { return perc_; }  // of the way in time, up to 1

    void SetStartPosition(Vector3 position) override { startPos_ = position; }
    void SetTarget(const Target& target) override;
    void SetInfoFromData(const MetaData&) override { arrivedAtTarget = true; }

    void OnAttatched();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Vector3 startPos_{0, 0, 0}, origPos_{0, 0, 0}, targetPos_{0, 0, 0};
    int startFrame_ = 0;
    float timeToTake_ = 0;  // seconds
    float perc_ = 0;
};

// Height on top of that.
class HeightOffsetProjectile final : public ProjectileBehavior {
public:
    RUNS(HeightOffsetProjectile, ProjectileBehavior, HeightOffsetProjectileModel)
    void SetInfoFromData(const MetaData&) override { arrived_ = true; }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Handle<ArriveAtTarget> arriveAtTarget_;
    bool arrived_ = false;
};

}  // namespace simulation
