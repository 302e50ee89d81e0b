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

class HeliMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(HeliMovementModel, TowerBehaviorModel)
    float maxSpeed;
    float rotationSpeed;
    float strafeDistance;
    float strafeDistanceSquared;
    float otherHeliRepulsionRange;
    float otherHeliRepulsionRangeSquared;
    float movementForceStart;
    float movementForceEnd;
    float movementForceEndSquared;
    float brakeForce;
    float otherHeliRepulsonForce;
    float slowdownRadiusMax;
    float slowdownRadiusMaxSquared;
    float slowdownRadiusMin;
    float slowdownRadiusMinSquared;
    float minVelocityCapScale;
    float destinationYOffset;
    float tiltAngle;

    void Built();
};

class FighterMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(FighterMovementModel, TowerBehaviorModel)
    float maxSpeed;
    float turningSpeed;
    float minDistanceToTargetBeforeFlyover;
    float distanceOfFlyover;
    float bankAngleMax;
    float bankSmoothness;
    float rollTotalTime;
    float rollRunUpDistance;
    float rollTimeBeforeNext;
    float rollChancePerSecondPassed;
    float loopTotalTime;
    float loopRunUpDistance;
    float loopTimeBeforeNext;
    float loopChancePerSecondPassed;
    float loopRadius;
    float loopModelScale;
};

// Flies a pattern, after a take-off whose values left at 0 follow from the others.
class PathMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(PathMovementModel, TowerBehaviorModel)
    float speed;
    float rotation;
    float bankRotation;
    float bankRotationMul;
    bool ignoreTargetType;
    float catchUpSpeed;
    float takeOffTime;
    float takeOffExponent;
    float takeOffAnimTime;
    float takeOffScale;
    float takeOffScaleExponent;
    float takeOffPitch;
    float takeOffPitchExponent;

    void Built();
};

class PathMovementFromScreenCenterModel final : public TowerBehaviorModel {
public:
    DEFINITION(PathMovementFromScreenCenterModel, TowerBehaviorModel)
    float speed;
    float speedFrames;  // the way of one tick
    bool ignoreTargetType;

    void Built();
};

class FigureEightMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(FigureEightMovementModel, TowerBehaviorModel)
    float radius;
    float speed;
};

class CircleMovementModel final : public TowerBehaviorModel {
public:
    DEFINITION(CircleMovementModel, TowerBehaviorModel)
    float radius;
    float speed;
};

// ---- towers that turn, circle themselves or dive --------------------------------------------------------------------

class OrbitModel final : public TowerBehaviorModel {
public:
    DEFINITION(OrbitModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectile;  // circles the tower; no child, so that buffs of shots pass it by
};

class HarrowdBaseRotationModel final : public TowerBehaviorModel {
public:
    DEFINITION(HarrowdBaseRotationModel, TowerBehaviorModel)
    float rotationSpeed;
};

class RotateToDefaultPositionTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(RotateToDefaultPositionTowerModel, TowerBehaviorModel)
    float rotation;
};

class SubmergeModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(SubmergeModel, TowerBehaviorBuffModel)
    Ref<TowerBehaviorModel> submergeAttackModel;  // the attack under water
    float abilityCooldownSpeedScale;
    float submergeRangeIncrease;
    float submergeDepth;
    float submergeSpeed;
    float heroXpScale;
    Text attackDisplayPath;
    Ref<SoundModel> submergeSound;
    Ref<SoundModel> emergeSound;
};

class SubmergeEffectModel final : public TowerBehaviorModel {
public:
    DEFINITION(SubmergeEffectModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
    float baseTowerRange;
    Ref<ProjectileModel> projectileModel;
    float displayRadius;
};

}  // namespace models
