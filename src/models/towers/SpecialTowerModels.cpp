/*
 * Describes towers with rules of their own to the rest of the program. Each DEFINE_MODEL block
 * lists a model's fields and then says how they are to be treated: which are children, which tick
 * count belongs to which seconds, which must be present and which do not count in a comparison. No
 * play is run here. The one piece of arithmetic is SpiritOfTheForestModel::Built, which works out
 * four fields from the plain ones, and its block marks the same four as computed.
 */
#include "models/towers/SpecialTowerModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(VezadoTempleModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(towerGroupCount, effectModel, towerEffectModel, heroEffectModel, darkTransformSound, darkAltTransformSound,
           animation, upgradeAnimation, weaponDelay, weaponDelayFrames, templeId, checkForThereCanOnlyBeOne,
           tcbooDisplayBase, tcbooDisplayAttack, transformationEffect, theAntiQuorbSacrificeEffect,
           legendOfTheNightSacrificeEffect, transformationAnimation, transformationWeaponDelay);
    f.Children({darkTransformSound, darkAltTransformSound});
    // weaponDelay is in seconds and needs a tick count beside it. transformationWeaponDelay is
    // held in ticks already, so it has no such pair.
    f.Ticks(weaponDelayFrames, weaponDelay);
    f.ComparesIfPresentHere({effectModel, towerEffectModel, heroEffectModel, transformationEffect,
                             theAntiQuorbSacrificeEffect, legendOfTheNightSacrificeEffect});
    // Two temples that differ in nothing but this flag still count as equal.
    f.ComparesNot({checkForThereCanOnlyBeOne});
}

DEFINE_MODEL(SpiritOfTheForestModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(objectToPlace1Path, objectToPlace2Path, objectToPlace3Path, objectToPlace4Path, objectsToPlacePath,
           damageOverTimeZoneModel, spacingMin, spacingMax, scaleMin, scaleMax, rotationMin, rotationMax, offsetMin,
           offsetMax, circleRadius, generateRadius, time, timeFrames, amountPerFrame, minScale, maxScale, scaleTime,
           minScaleVector, maxScaleVector3);
    f.Children({damageOverTimeZoneModel});
    f.Ticks(timeFrames, time);
    // Built writes these four, so a value set by hand is lost when it runs. Change the fields they
    // come from instead.
    f.Computes({objectsToPlacePath, amountPerFrame, minScaleVector, maxScaleVector3});
    f.Within({circleRadius}, 0, 1000);
    f.Spaces({generateRadius});
    f.Requires({damageOverTimeZoneModel});
}

// Reads timeFrames, not time, so the tick count has to be up to date before this runs. Each result
// is overwritten as a whole, so running it again after a change adds nothing twice.
void SpiritOfTheForestModel::Built() {
    objectsToPlacePath = {objectToPlace1Path, objectToPlace2Path, objectToPlace3Path, objectToPlace4Path};
    // How far the covered circle grows in one tick: a circleRadius of 150 over 300 timeFrames
    // gives 0.5.
    amountPerFrame = circleRadius / static_cast<float>(timeFrames);
    // The same size on all three axes, so that an object grows without being stretched.
    minScaleVector = Vector3(minScale, minScale, minScale);
    maxScaleVector3 = Vector3(maxScale, maxScale, maxScale);
}

DEFINE_MODEL(SoulbindManagerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(createEffectOnTowerSold, assetId, lifespan);
}

DEFINE_MODEL(DruidVengeanceEffectModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(damageModifierWrathModel, smallGlowEffectModel, mediumGlowEffectModel, epicGlowEffectModel,
           defaultProjectilePath, weakProjectilePath, mediumProjectilePath, epicProjectilePath, smallGlowEffectStacks,
           mediumGlowEffectStacks, epicGlowEffectStacks);
    // The three stack limits are counted in this model's thresholds and mean nothing without it.
    f.Requires({damageModifierWrathModel});
}

// All times here are ticks already, so there is no pairing with seconds as in the temple's block.
DEFINE_MODEL(ZodarariDefenceModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(towerModel, reinforcementCount, zurMinThreshold, timeWindowFrames, spawnDelayFrames, durationFrames,
           cooldownFrames, immediate, sound);
    f.Children({towerModel, sound});
    f.Counts({reinforcementCount}, 100);
    f.Requires({towerModel});
}

DEFINE_MODEL(PreEmptiveStrikeLauncherModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(projectileModel, emissionModel, throwOffsetX, throwOffsetY, throwOffsetZ, ejectEffectModel, animationState);
    f.Requires({projectileModel, emissionModel});
}

DEFINE_MODEL(DynamicDuoModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(DynamicDuoRemovalModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(LifeRegenModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(regenAmount, overRegenAmount, lifespan, assetId);
}

DEFINE_MODEL(DamageBasedAttackSpeedModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(damageThreshold, increasePerThreshold, maxStacks, maxTimeInFramesWithoutDamage);
    f.Counts({maxStacks}, 100000);
}

DEFINE_MODEL(BaseTowersInRadiusModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(towerGroup);
}

DEFINE_MODEL(CashIncreaseModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(increase, multiplier);
}

DEFINE_MODEL(LoadVizurodorBrewInfoModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(addBerserkerBrewToProjectileModel, addAcidicMixtureToProjectileModel);
    f.Children({addBerserkerBrewToProjectileModel, addAcidicMixtureToProjectileModel});
    // Both brews have to be there; one alone is not enough.
    f.Requires({addBerserkerBrewToProjectileModel, addAcidicMixtureToProjectileModel});
}

}  // namespace models
