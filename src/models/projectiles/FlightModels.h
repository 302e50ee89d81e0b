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

// Flies to a point.
class ArriveAtTargetModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ArriveAtTargetModel, ProjectileBehaviorModel)
    float timeToTake;
    Array<float> curveSamples;        // progress on the way
    bool filterCollisionWhileMoving;  // hits nothing on the way
    bool expireOnArrival;
    float altSpeed;  // above 0: this speed, a second, in place of timeToTake
    bool stopOnTargetReached;
    Ref<Curve> curve;

    void Built();
};

class FallToGroundModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FallToGroundModel, ProjectileBehaviorModel)
    float timeToTake;
    bool expireOnContact;  // else it stays there
    float groundOffset;
};

// Flies along a line of its own.
class FollowPathModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FollowPathModel, ProjectileBehaviorModel)
    Array<Vector3> path;      // from the launch point, turned with the launch
    Array<Vector3> easePath;  // how far along the path it is (x) over time
    float speed;              // a second; SetSpeed keeps that of a tick in step
    float speedFrames;
    bool destroyAtEndOfPath;  // else it stays there

    void SetSpeed(float perSecond);
    void Built() { SetSpeed(speed); }
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// ---- lifetime -------------------------------------------------------------------------------------------------------

// Without effect.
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
    Ref<EndOfRoundClearBypassModel> endOfRoundClearBypassModel;  // without effect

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

// Flies until it hits or grows too old. If it has hit nothing, it becomes a pool on the ground.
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

// Goes when its target is gone.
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

// Ends at the edge of the map.
class ExpireProjectileAtScreenEdgeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ExpireProjectileAtScreenEdgeModel, ProjectileBehaviorModel)
};

}  // namespace models
