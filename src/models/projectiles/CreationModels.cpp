/*
 * Describes behaviours through which a projectile brings forth further projectiles, towers or
 * cash. Most pair a projectile with the emission that releases it, and both must be present. The
 * tower makers also need a parent link, which is not supplied from outside but made in Built(), so
 * Built() has to run before such a definition is used.
 */
#include "models/projectiles/CreationModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(CreateProjectileOnContactModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectile, emission, passOnCollidedWith);
    f.Children({projectile, emission});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(CreateProjectileOnExhaustFractionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectile, emission, fraction, durationfraction, canCreateInBetweenRounds);
    f.Children({projectile, emission});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(CreateProjectileOnExhaustPierceModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectile, emission, pierceInterval, count, minimumTimeDifferenceInFrames, destroyProjectile, assetId,
           displayLifetime, displayFullscreen);
    // The emission is required but not listed as a child, unlike in the neighbouring models, so
    // work that goes through the children does not reach it from here.
    f.Children({projectile});
    f.Counts({count});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(CreateProjectileOnExpireModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectile, emission, useRotation);
    f.Children({projectile, emission});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(CreateProjectileOnIntervalModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectile, emission, intervalFrames, onlyIfHasTarget, range, targetType);
    f.Children({projectile, emission});
    // Left out of the general comparison because IsEqualAfterReferenceCheck compares the target
    // type itself, by number.
    f.ComparesNot({targetType});
    f.Requires({projectile, emission});
}

// Builds the value anew from its id alone, so anything else that was set on targetType before is
// lost.
void CreateProjectileOnIntervalModel::Built() { targetType = TargetType(targetType.id); }  // never asks the player

// Compares the numbers of the target types. All but the seven common types have the same number.
bool CreateProjectileOnIntervalModel::IsEqualAfterReferenceCheck(const Model& to) const {
    // The cast needs an object of this same class, and it is reached only once the base comparison
    // has succeeded. Two intervals that differ just in their target types still count as equal if
    // neither type is among the seven common ones.
    return ProjectileBehaviorModel::IsEqualAfterReferenceCheck(to) &&
           targetType.intID == static_cast<const CreateProjectileOnIntervalModel&>(to).targetType.intID;
}

DEFINE_MODEL(CreateTowerModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(tower, height, positionAtTarget, parentTowerModel, destroySubTowersOnCreateNewTower, useProjectileRotation,
           useParentTargetPriority, carryMutatorsFromDestroyedTower);
    f.Children({tower});
    f.Computes({parentTowerModel});
    // The link is required although it is computed: before Built() has run it is not there yet.
    f.Requires({tower, parentTowerModel});
}

void CreateTowerModel::Built() { parentTowerModel = Make<ParentTowerModel>("ParentTower"); }

DEFINE_MODEL(CreateTypedTowerModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(crushingTower, boomTower, coldTower, energyTower, crushingDisplay, boomDisplay, coldDisplay, energyDisplay,
           parentTowerModel);
    f.Children({crushingTower, boomTower, energyTower, coldTower});
    f.Computes({parentTowerModel});
    // Two definitions whose towers have the same contents but are separate objects therefore
    // differ.
    f.ComparesByIdentity({crushingTower, boomTower, coldTower, energyTower});
    // None of the four towers is required, so code that picks one must allow for its absence.
    f.Requires({parentTowerModel});
}

void CreateTypedTowerModel::Built() { parentTowerModel = Make<ParentTowerModel>("ParentTower"); }

DEFINE_MODEL(EatQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(zurCapacity, zurCashMultiplier, projectile, emission, animationStateOpen, animationStateClosed,
           timeUntilClose, timeUntilCloseFrames, effectOnEatModel, quorbTrapOpenSound, quorbTrapCloseSound);
    f.Children({quorbTrapOpenSound, quorbTrapCloseSound, projectile, emission});
    f.Ticks(timeUntilCloseFrames, timeUntilClose);
    f.Shares({effectOnEatModel, quorbTrapOpenSound, quorbTrapCloseSound});
    // With no effect here, the other side's effect is not looked at, so the answer can depend on
    // which of the two is asked.
    f.ComparesIfPresentHere({effectOnEatModel});
    f.Requires({projectile, emission});
}

}  // namespace models
