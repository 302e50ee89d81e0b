#pragma once

#include "models/towers/TowerModel.h"
#include "util/Vectors.h"

// Towers with rules of their own.
namespace models {

class AddAcidicMixtureToProjectileModel;
class AddBerserkerBrewToProjectileModel;
class DamageModifierWrathModel;
class DamageOverTimeZoneModel;
class EffectModel;
class EmissionModel;
class ProjectileModel;
class SoundModel;

// Grows stronger by the towers that are sacrificed to it.
class VezadoTempleModel final : public TowerBehaviorModel {
public:
    DEFINITION(VezadoTempleModel, TowerBehaviorModel)
    int towerGroupCount;  // how many tower sets count: those of which the most was sacrificed
    Ref<EffectModel> effectModel;
    Ref<EffectModel> towerEffectModel;  // on each sacrificed tower
    Ref<EffectModel> heroEffectModel;
    Ref<SoundModel> darkTransformSound;
    Ref<SoundModel> darkAltTransformSound;  // during fast forward, if it names a sound
    int animation;
    int upgradeAnimation;
    float weaponDelay;  // seconds without a shot after a sacrifice
    int weaponDelayFrames;
    Text templeId;  // "Temple": all such temples share a record of what was sacrificed
    bool checkForThereCanOnlyBeOne;
    Text tcbooDisplayBase;  // "tcboo": there can be only one
    Text tcbooDisplayAttack;
    Ref<EffectModel> transformationEffect;
    Ref<EffectModel> theAntiQuorbSacrificeEffect;
    Ref<EffectModel> legendOfTheNightSacrificeEffect;
    int transformationAnimation;
    float transformationWeaponDelay;  // ticks
};

// Covers the track with objects that hurt units.
class SpiritOfTheForestModel final : public TowerBehaviorModel {
public:
    DEFINITION(SpiritOfTheForestModel, TowerBehaviorModel)
    Text objectToPlace1Path;
    Text objectToPlace2Path;
    Text objectToPlace3Path;
    Text objectToPlace4Path;
    Array<Text> objectsToPlacePath;  // the four of them
    Ref<DamageOverTimeZoneModel> damageOverTimeZoneModel;
    float spacingMin;
    float spacingMax;
    float scaleMin;
    float scaleMax;
    float rotationMin;
    float rotationMax;
    float offsetMin;
    float offsetMax;
    float circleRadius;
    float generateRadius;
    float time;  // seconds until the whole circle is covered
    int timeFrames;
    float amountPerFrame;  // infinite when the time is shorter than a tick
    float minScale;
    float maxScale;
    float scaleTime;
    Vector3 minScaleVector;
    Vector3 maxScaleVector3;

    void Built();
};

class SoulbindManagerModel final : public TowerBehaviorModel {
public:
    DEFINITION(SoulbindManagerModel, TowerBehaviorModel)
    Ref<EffectModel> createEffectOnTowerSold;
    Text assetId;
    float lifespan;
};

// Changes glow and shots as the tower's wrath builds up.
class DruidVengeanceEffectModel final : public TowerBehaviorModel {
public:
    DEFINITION(DruidVengeanceEffectModel, TowerBehaviorModel)
    Ref<DamageModifierWrathModel> damageModifierWrathModel;
    Ref<EffectModel> smallGlowEffectModel;
    Ref<EffectModel> mediumGlowEffectModel;
    Ref<EffectModel> epicGlowEffectModel;
    Text defaultProjectilePath;
    Text weakProjectilePath;
    Text mediumProjectilePath;
    Text epicProjectilePath;
    int smallGlowEffectStacks;
    int mediumGlowEffectStacks;
    int epicGlowEffectStacks;
};

// Calls reinforcements when much gets through.
class ZodarariDefenceModel final : public TowerBehaviorModel {
public:
    DEFINITION(ZodarariDefenceModel, TowerBehaviorModel)
    Ref<TowerModel> towerModel;
    int reinforcementCount;
    int zurMinThreshold;
    int timeWindowFrames;
    int spawnDelayFrames;
    int durationFrames;
    int cooldownFrames;
    bool immediate;
    Ref<SoundModel> sound;
};

class PreEmptiveStrikeLauncherModel final : public TowerBehaviorModel {
public:
    DEFINITION(PreEmptiveStrikeLauncherModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
    Ref<EmissionModel> emissionModel;
    float throwOffsetX, throwOffsetY, throwOffsetZ;
    Ref<EffectModel> ejectEffectModel;
    int animationState;
};

// When a tower with this is destroyed, all towers with DynamicDuoRemovalModel are sold.
class DynamicDuoModel final : public TowerBehaviorModel {
public:
    DEFINITION(DynamicDuoModel, TowerBehaviorModel)
};

class DynamicDuoRemovalModel final : public TowerBehaviorModel {
public:
    DEFINITION(DynamicDuoRemovalModel, TowerBehaviorModel)
};

class LifeRegenModel final : public TowerBehaviorModel {
public:
    DEFINITION(LifeRegenModel, TowerBehaviorModel)
    float regenAmount;
    float overRegenAmount;
    float lifespan;  // of the effect, seconds
    Text assetId;
};

// Fires faster the more damage it does.
class DamageBasedAttackSpeedModel final : public TowerBehaviorModel {
public:
    DEFINITION(DamageBasedAttackSpeedModel, TowerBehaviorModel)
    float damageThreshold;
    float increasePerThreshold;
    int maxStacks;
    int maxTimeInFramesWithoutDamage;
};

// Keeps track of the towers of a group within range.
class BaseTowersInRadiusModel final : public TowerBehaviorModel {
public:
    DEFINITION(BaseTowersInRadiusModel, TowerBehaviorModel)
    Text towerGroup;
};

class CashIncreaseModel final : public TowerBehaviorModel {
public:
    DEFINITION(CashIncreaseModel, TowerBehaviorModel)
    float increase;
    float multiplier;
};

// Holds the brews that a loaded match puts back on the towers that had them.
class LoadVizurodorBrewInfoModel final : public TowerBehaviorModel {
public:
    DEFINITION(LoadVizurodorBrewInfoModel, TowerBehaviorModel)
    Ref<AddBerserkerBrewToProjectileModel> addBerserkerBrewToProjectileModel;
    Ref<AddAcidicMixtureToProjectileModel> addAcidicMixtureToProjectileModel;
};

}  // namespace models
