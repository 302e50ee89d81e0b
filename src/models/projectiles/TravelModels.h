#pragma once

#include "models/core/Values.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/Vectors.h"

namespace models {

class Curve;

// Speeds are in map units a second. The fields with "Frames" at the end hold the same for one tick, and the setters
// keep both in step.

// ---- where it goes --------------------------------------------------------------------------------------------------

class TravelStraitModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TravelStraitModel, ProjectileBehaviorModel)
    float lifespan;
    int lifespanFrames;
    float speed;
    float speedFrames;

    void SetSpeed(float perSecond);
    void SetLifespan(float seconds);
    void Built();
};

// Straight ahead, for a random distance.
class RandomRangeTravelStraightModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RandomRangeTravelStraightModel, ProjectileBehaviorModel)
    float minRange;
    float maxRange;
    float speed;
    float speedFrames;

    void Built();
};

// Along the track of the units.
class TravelAlongPathModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TravelAlongPathModel, ProjectileBehaviorModel)
    float range;  // without effect
    bool reverse;
    bool disableRotateWithPathDirection;
    int lifespanFrames;
    float speedFrames;
};

// Back to where it was fired.
class TravelTowardsEmitTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TravelTowardsEmitTowerModel, ProjectileBehaviorModel)
    bool lockRotation;  // without effect
    float lifespan;
    int lifespanFrames;
    float range;
    float speed;
    float speedFrames;
    bool delayedActivation;  // without effect

    void Recalculate();  // after a change of range or speed
    void Built() { Recalculate(); }
};

// Does not leave the map.
class KeepInBoundsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(KeepInBoundsModel, ProjectileBehaviorModel)
};

// Bounces off obstacles.
class ProjectileBlockerCollisionReboundModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileBlockerCollisionReboundModel, ProjectileBehaviorModel)
};

// Is always where its target is.
class InstantModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(InstantModel, ProjectileBehaviorModel)
    bool destroyIfInvalid;  // ends with it
};

// ---- homing ---------------------------------------------------------------------------------------------------------

// Turns towards its target.
class TrackTargetModel : public ProjectileBehaviorModel {
public:
    DEFINITION(TrackTargetModel, ProjectileBehaviorModel)
    float distance;                  // within which it looks for another one
    bool trackNewTargets;            // when it has none any more,
    bool constantlyAquireNewTarget;  // or all the time
    float maxSeekAngle;              // degrees; what lies further to the side it does not see
    bool ignoreSeekAngle;
    bool overrideRotation;       // its picture does not turn
    bool useLifetimeAsDistance;  // distance is what is left of its flight
    float turnRatePerFrame;
    float turnRate;  // degrees a second

    void SetTurnRate(float perSecond);
    void Built() { SetTurnRate(turnRate); }
};

// The same, but each turn takes about this many ticks.
class TrackTargetWithinTimeModel final : public TrackTargetModel {
public:
    DEFINITION(TrackTargetWithinTimeModel, TrackTargetModel)
    float timeInFrames;
};

// The same as TrackTargetModel for attacks that see what other towers see.
class TrackTargetSharedRangeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TrackTargetSharedRangeModel, ProjectileBehaviorModel)
    bool sharedRangeEnabled;
    float turnRate;
    float reaquireTargetDelay;  // ticks
};

// After each hit it flies to another unit.
class RetargetOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RetargetOnContactModel, ProjectileBehaviorModel)
    float distance;  // to the next target
    int maxBounces;
    float delay;
    int delayFrames;
    TargetType targetType;
    bool expireIfNoTargetFound;

    void Built();
};

// After each hit it rests, and then flies to the nearest other unit.
class RetargetOnContactDelayModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RetargetOnContactDelayModel, ProjectileBehaviorModel)
    float distance;
    int maxBounces;
    int delayFrames;
    bool onlyIfFirstQuorbDestroyed;
    Text displayPath;     // what connects one target with the next
    float displayLength;  // of the effect in its own size, times displayLengthScale
    float displayLifetime;
    float displayLengthScale;

    void FixedValues() { collisionPass = 999999999; }  // after everything else
};

// ---- turning, height and size ---------------------------------------------------------------------------------------

class RotateModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RotateModel, ProjectileBehaviorModel)
    float angle;  // degrees a second
    float rotationFrames;

    void Built();
};

class ProjectileZeroRotationModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileZeroRotationModel, ProjectileBehaviorModel)
};

// How high it flies, from the start of its ArriveAtTargetModel to the end.
class HeightOffsetProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(HeightOffsetProjectileModel, ProjectileBehaviorModel)
    Array<float> samples;
    Ref<Curve> curve;

    void Built();
};

// How large it is drawn, from the start of its flight to the end.
class ScaleProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ScaleProjectileModel, ProjectileBehaviorModel)
    Array<float> samples;
    Ref<Curve> curve;

    void Built();
};

// How high it flies along its FollowPathModel.
class ProjectileHeightModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileHeightModel, ProjectileBehaviorModel)
    Array<Vector3> heightEase;
};

// ---- pierce and age -------------------------------------------------------------------------------------------------

// It has its full pierce again after every interval.
class RefreshPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RefreshPierceModel, ProjectileBehaviorModel)
    float interval;
    int intervalFrames;

    void Built();
};

// Passes units that cost more pierce than it has left (CollideExtraPierceReductionModel).
class IgnoreInsufficientPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(IgnoreInsufficientPierceModel, ProjectileBehaviorModel)
    void FixedValues() { collisionPass = -1; }
};

// Each hit makes it young again.
class ResetAgeOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ResetAgeOnContactModel, ProjectileBehaviorModel)
};

}  // namespace models
