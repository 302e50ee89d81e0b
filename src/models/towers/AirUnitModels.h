#pragma once

#include "models/towers/BuffModels.h"

namespace models {

class EffectModel;
class ProjectileModel;
class SoundModel;

// A body that moves apart from its tower: a plane, a helicopter.
class AirUnitModel final : public TowerBehaviorModel {
public:
    DEFINITION(AirUnitModel, TowerBehaviorModel)
    Array<TowerBehaviorModel> behaviors;  // its own, its movement among them
    Text display;
};

// ---- how air units move ---------------------------------------------------------------------------------------------

// Flies a helicopter to where its mode wants it. Speeds and forces are a second.
class HeliMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(HeliMovementModel, TowerBehaviorModel)
    float maxSpeed;
    float rotationSpeed;   // share of the way to its new heading that it turns in a tick
    float strafeDistance;  // this near to its goal it does not turn any more
    float strafeDistanceSquared;
    float otherHeliRepulsionRange;  // helicopters that are this near push each other away
    float otherHeliRepulsionRangeSquared;
    float movementForceStart;  // how fast it gains speed: this much from a stand,
    float movementForceEnd;    // and nothing more at this speed
    float movementForceEndSquared;
    float brakeForce;  // without effect
    float otherHeliRepulsonForce;
    float slowdownRadiusMax;  // it begins to slow down this near to its goal,
    float slowdownRadiusMaxSquared;
    float slowdownRadiusMin;  // and stops this near
    float slowdownRadiusMinSquared;
    float minVelocityCapScale;  // share of maxSpeed that is left just before
    float destinationYOffset;   // where a new one begins, seen from the tower
    float tiltAngle;            // degrees, at full speed

    void Built();
};

// Flies a plane at its target and past it. Now and then it rolls, and between rounds it loops. Times are in seconds.
class FighterMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(FighterMovementModel, TowerBehaviorModel)
    float maxSpeed;
    float turningSpeed;                      // share of the way to its new heading that it turns in a tick
    float minDistanceToTargetBeforeFlyover;  // this near to the target it flies straight on,
    float distanceOfFlyover;                 // for so far, and then turns back. Both are up to twice as long, at random
    float bankAngleMax;                      // degrees
    float bankSmoothness;                    // share of a change that shows in a tick
    float rollTotalTime;
    float rollRunUpDistance;          // it rolls only if the target is farther away
    float rollTimeBeforeNext;         // after a roll there is none for so long,
    float rollChancePerSecondPassed;  // and then a roll becomes likelier with each second
    float loopTotalTime;
    float loopRunUpDistance;
    float loopTimeBeforeNext;
    float loopChancePerSecondPassed;
    float loopRadius;
    float loopModelScale;  // how large it is drawn at the top
};

// Flies round and round the way that the player chose, after a take-off. What is left at 0 of the take-off is worked
// out.
class PathMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(PathMovementModel, TowerBehaviorModel)
    float speed;
    float rotation;      // degrees a second that it can turn on the way to a new curve
    float bankRotation;  // degrees that it leans over at most
    float bankRotationMul;
    bool ignoreTargetType;  // it does not move at all
    float catchUpSpeed;     // times its speed, on the way to a new curve
    float takeOffTime;      // seconds
    float takeOffExponent;
    float takeOffAnimTime;  // seconds in which it grows to its full size
    float takeOffScale;     // its size at the start
    float takeOffScaleExponent;
    float takeOffPitch;  // degrees that its nose goes up
    float takeOffPitchExponent;

    void Built();
};

// Flies from point to point around the middle of the map.
class PathMovementFromScreenCenterModel final : public TowerBehaviorModel {
public:
    DEFINITION(PathMovementFromScreenCenterModel, TowerBehaviorModel)
    float speed;
    float speedFrames;      // the way of one tick
    bool ignoreTargetType;  // it flies like that whatever the player chose

    void Built();
};

// Flies an eight around the tower, if the player chose that.
class FigureEightMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(FigureEightMovementModel, TowerBehaviorModel)
    float radius;
    float speed;  // degrees a tick
};

// Flies a circle around the tower, if the player chose that.
class CircleMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(CircleMovementModel, TowerBehaviorModel)
    float radius;
    float speed;  // degrees a tick
};

// ---- towers that turn, circle themselves or dive --------------------------------------------------------------------

// Three shots that circle the tower, faster while a unit is near.
class OrbitModel final : public TowerBehaviorModel {
public:
    DEFINITION(OrbitModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectile;  // buffs of the tower's shots don't reach it
};

// The body of a tank turns after its turret.
class HarrowdBaseRotationModel final : public TowerBehaviorModel {
public:
    DEFINITION(HarrowdBaseRotationModel, TowerBehaviorModel)
    float rotationSpeed;  // without effect
};

// The tower and all its parts begin at this rotation.
class RotateToDefaultPositionTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(RotateToDefaultPositionTowerModel, TowerBehaviorModel)
    float rotation;  // degrees
};

// Lets a tower dive. Under water only one attack works, and the tower helps others.
class SubmergeModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(SubmergeModel, TowerBehaviorBuffModel)
    Ref<TowerBehaviorModel> submergeAttackModel;  // that one; it is found by its name, "SubmergeAttack"
    float abilityCooldownSpeedScale;              // for abilities of water towers around; what it has above 1 is added
    float submergeRangeIncrease;                  // under water
    float submergeDepth;                          // how far down it is drawn
    float submergeSpeed;                          // a second
    float heroXpScale;                            // for heroes around; what it has above 1 is added
    Text attackDisplayPath;                       // effect that shows while it is under water
    Ref<SoundModel> submergeSound;
    Ref<SoundModel> emergeSound;
};

// Shows how far a tower under water reaches.
class SubmergeEffectModel final : public TowerBehaviorModel {
public:
    DEFINITION(SubmergeEffectModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
    float baseTowerRange;  // without effect, as projectileModel
    Ref<ProjectileModel> projectileModel;
    float displayRadius;  // of the effect in its own size
};

}  // namespace models
