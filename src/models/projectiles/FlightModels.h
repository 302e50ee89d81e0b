#pragma once

#include "models/projectiles/ProjectileModel.h"

// How a projectile moves and how long it lives; see TravelModels.h for straight flight and homing. Times are in
// seconds.
namespace models {

class Curve;

// ---- movement -------------------------------------------------------------------------------------------------------

class AccelerateModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AccelerateModel, ProjectileBehaviorModel)
    float acceleration;
    float accelerationFrames;
    float maxSpeed;
    float maxSpeedFrames;
    float turnRateChange;
    float turnRateChangeFrames;
    float maxTurnRate;
    float maxTurnRateFrames;
    bool decelerate;  // down to a stand instead of up to the maxima

    void Built();
};

class ArriveAtTargetModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ArriveAtTargetModel, ProjectileBehaviorModel)
    float timeToTake;
    Array<float> curveSamples;  // progress on the way
    bool filterCollisionWhileMoving;
    bool expireOnArrival;
    float altSpeed;
    bool stopOnTargetReached;
    Ref<Curve> curve;

    void Built();
};

class FallToGroundModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FallToGroundModel, ProjectileBehaviorModel)
    float timeToTake;
    bool expireOnContact;
    float groundOffset;
};

class FollowPathModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FollowPathModel, ProjectileBehaviorModel)
    Array<Vector3> path;      // from the launch point, turned with the launch
    Array<Vector3> easePath;  // its progress drives the position on the path
    float speed;              // a second; SetSpeed keeps that of a tick in step
    float speedFrames;
    bool destroyAtEndOfPath;  // else it stays there

    void SetSpeed(float perSecond);
    void Built() { SetSpeed(speed); }
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// ---- lifetime -------------------------------------------------------------------------------------------------------

class EndOfRoundClearBypassModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(EndOfRoundClearBypassModel, ProjectileBehaviorModel)
    Text gameModes;             // list
    Array<Text> gameModesList;  // its pieces

    void Built();
};

class AgeModel : public ProjectileBehaviorModel {
public:
    DEFINITION(AgeModel, ProjectileBehaviorModel)
    int rounds;  // ends of rounds that it survives
    int lifespanFrames;
    bool useRoundTime;  // grows older only during rounds
    float lifespan;     // SetLifespan keeps the ticks in step, here to the nearest
    Ref<EndOfRoundClearBypassModel> endOfRoundClearBypassModel;

    void SetLifespan(float seconds);
    void Built() { SetLifespan(lifespan); }
};

class AgeRandomModel final : public AgeModel {
public:
    DEFINITION(AgeRandomModel, AgeModel)
    float minLifespan;
    float maxLifespan;
    int minLifespanFrames;
    int maxLifespanFrames;

    void FixedValues() { lifespan = -1; }
};

// Flies until it hits or grows too old; one that hit nothing becomes a pool on the ground.
class AcidPoolModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AcidPoolModel, ProjectileBehaviorModel)
    float lifespan;  // the setters keep the ticks in step
    int lifespanFrames;
    float lifespanIfMisses;  // of the pool
    int lifespanFramesIfMisses;
    float radiusIfMisses;
    float pierce;

    void SetLifespan(float seconds);
    void SetLifespanIfMisses(float seconds);
};

class DestroyIfTargetLostModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DestroyIfTargetLostModel, ProjectileBehaviorModel)
};

class DestroyProjectileIfTowerDestroyedModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DestroyProjectileIfTowerDestroyedModel, ProjectileBehaviorModel)
};

// Stays when the player goes on after a defeat.
class DontDestroyOnContinueModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DontDestroyOnContinueModel, ProjectileBehaviorModel)
};

class ExpireProjectileAtScreenEdgeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ExpireProjectileAtScreenEdgeModel, ProjectileBehaviorModel)
};

}  // namespace models
