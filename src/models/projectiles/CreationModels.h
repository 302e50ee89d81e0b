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

// Once, when the shot has used up a part of itself.
class CreateProjectileOnExhaustFractionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnExhaustFractionModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    float fraction;          // of its pierce
    float durationfraction;  // or of its life; below 0: without effect
    bool canCreateInBetweenRounds;
};

// At each hit.
class CreateProjectileOnExhaustPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateProjectileOnExhaustPierceModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    float pierceInterval;  // without effect
    int count;             // times at most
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

// When the shot ends, it becomes a tower.
class CreateTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateTowerModel, ProjectileBehaviorModel)
    Ref<TowerModel> tower;
    float height;
    bool positionAtTarget;
    Ref<ParentTowerModel> parentTowerModel;  // ties the new tower to the one that shot
    bool destroySubTowersOnCreateNewTower;   // those that the same tower made before go
    bool useProjectileRotation;
    bool useParentTargetPriority;
    bool carryMutatorsFromDestroyedTower;

    void Built();
};

// When the shot ends, it becomes the tower that is best against the units on the map.
class CreateTypedTowerModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateTypedTowerModel, ProjectileBehaviorModel)
    Ref<TowerModel> crushingTower, boomTower, coldTower, energyTower;  // equally good ones in turn
    Text crushingDisplay, boomDisplay, coldDisplay, energyDisplay;     // of the projectile that brings it
    Ref<ParentTowerModel> parentTowerModel;

    void Built();
};

// A trap that swallows units until it is full and pays out.
class EatQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(EatQuorbModel, ProjectileBehaviorModel)
    float zurCapacity;                // health of the units that it can take, with all that is inside them
    float zurCashMultiplier;          // of what they would have paid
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
