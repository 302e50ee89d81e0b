#pragma once

#include "models/core/Values.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/Vectors.h"

namespace models {

class Curve;

// Speeds are given a second and kept a tick besides; the setters keep the two in step.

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
    float range;  // stored, but nothing reads it
    bool reverse;
    bool disableRotateWithPathDirection;
    int lifespanFrames;
    float speedFrames;
};

class TravelTowardsEmitTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TravelTowardsEmitTowerModel, ProjectileBehaviorModel)
    bool lockRotation;
    float lifespan;
    int lifespanFrames;
    float range;
    float speed;
    float speedFrames;
    bool delayedActivation;

    void Recalculate();  // after a change of range or speed
    void Built() { Recalculate(); }
};

class KeepInBoundsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(KeepInBoundsModel, ProjectileBehaviorModel)
};

class ProjectileBlockerCollisionReboundModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileBlockerCollisionReboundModel, ProjectileBehaviorModel)
};

class InstantModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(InstantModel, ProjectileBehaviorModel)
    bool destroyIfInvalid;
};

// ---- homing ---------------------------------------------------------------------------------------------------------

class TrackTargetModel : public ProjectileBehaviorModel {
public:
    DEFINITION(TrackTargetModel, ProjectileBehaviorModel)
    float distance;
    bool trackNewTargets;
    bool constantlyAquireNewTarget;
    float maxSeekAngle;  // degrees
    bool ignoreSeekAngle;
    bool overrideRotation;
    bool useLifetimeAsDistance;
    float turnRatePerFrame;
    float turnRate;  // degrees a second

    void SetTurnRate(float perSecond);
    void Built() { SetTurnRate(turnRate); }
};

class TrackTargetWithinTimeModel final : public TrackTargetModel {
public:
    DEFINITION(TrackTargetWithinTimeModel, TrackTargetModel)
    float timeInFrames;
};

class TrackTargetSharedRangeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(TrackTargetSharedRangeModel, ProjectileBehaviorModel)
    bool sharedRangeEnabled;
    float turnRate;
    float reaquireTargetDelay;
};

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

class RetargetOnContactDelayModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RetargetOnContactDelayModel, ProjectileBehaviorModel)
    float distance;
    int maxBounces;
    int delayFrames;
    bool onlyIfFirstQuorbDestroyed;
    Text displayPath;  // what connects one target with the next
    float displayLength;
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

class HeightOffsetProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(HeightOffsetProjectileModel, ProjectileBehaviorModel)
    Array<float> samples;
    Ref<Curve> curve;

    void Built();
};

class ScaleProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ScaleProjectileModel, ProjectileBehaviorModel)
    Array<float> samples;
    Ref<Curve> curve;

    void Built();
};

class ProjectileHeightModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileHeightModel, ProjectileBehaviorModel)
    Array<Vector3> heightEase;
};

// ---- pierce and age -------------------------------------------------------------------------------------------------

class RefreshPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RefreshPierceModel, ProjectileBehaviorModel)
    float interval;
    int intervalFrames;

    void Built();
};

class IgnoreInsufficientPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(IgnoreInsufficientPierceModel, ProjectileBehaviorModel)
    void FixedValues() { collisionPass = -1; }
};

class ResetAgeOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ResetAgeOnContactModel, ProjectileBehaviorModel)
};

}  // namespace models
