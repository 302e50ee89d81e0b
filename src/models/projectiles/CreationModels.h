#pragma once

#include "models/core/Values.h"
#include "models/projectiles/ProjectileModel.h"

// Projectiles and towers that come out of a projectile.
namespace models {

class EffectModel;
class EmissionModel;
class ParentTowerModel;
class SoundModel;
class TowerModel;

class CreateProjectileOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnContactModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    bool passOnCollidedWith;  // what this one has hit is spared
};

class CreateProjectileOnExhaustFractionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnExhaustFractionModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    float fraction;          // of the pierce that is left
    float durationfraction;  // or of its life; below 0: whenever
    bool canCreateInBetweenRounds;
};

class CreateProjectileOnExhaustPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnExhaustPierceModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    float pierceInterval;
    int count;  // times at most
    int minimumTimeDifferenceInFrames;
    bool destroyProjectile;  // after the last time
    Text assetId;            // effect shown every time; empty: none
    float displayLifetime;   // seconds
    bool displayFullscreen;
};

class CreateProjectileOnExpireModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnExpireModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    bool useRotation;
};

class CreateProjectileOnIntervalModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnIntervalModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    int intervalFrames;
    bool onlyIfHasTarget;
    float range;
    TargetType targetType;

    void Built();
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

class CreateTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateTowerModel, ProjectileBehaviorModel)
    Ref<TowerModel> tower;
    float height;
    bool positionAtTarget;
    Ref<ParentTowerModel> parentTowerModel;  // ties the new tower to the one that shot
    bool destroySubTowersOnCreateNewTower;
    bool useProjectileRotation;
    bool useParentTargetPriority;
    bool carryMutatorsFromDestroyedTower;

    void Built();
};

class CreateTypedTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateTypedTowerModel, ProjectileBehaviorModel)
    Ref<TowerModel> crushingTower, boomTower, coldTower, energyTower;  // in turn
    Text crushingDisplay, boomDisplay, coldDisplay, energyDisplay;     // of the projectile that brings it
    Ref<ParentTowerModel> parentTowerModel;

    void Built();
};

// A trap that swallows units until it is full and pays out.
class EatQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(EatQuorbModel, ProjectileBehaviorModel)
    float zurCapacity;
    float zurCashMultiplier;
    Ref<ProjectileModel> projectile;  // the cash
    Ref<EmissionModel> emission;
    int animationStateOpen;
    int animationStateClosed;
    float timeUntilClose;  // seconds without a unit
    int timeUntilCloseFrames;
    Ref<EffectModel> effectOnEatModel;
    Ref<SoundModel> quorbTrapOpenSound;
    Ref<SoundModel> quorbTrapCloseSound;
};

}  // namespace models
