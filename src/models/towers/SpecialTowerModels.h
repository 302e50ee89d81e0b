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
    int towerGroupCount;  // so many tower sets count: those of which most was sacrificed
    Ref<EffectModel> effectModel;
    Ref<EffectModel> towerEffectModel;  // on each sacrificed tower
    Ref<EffectModel> heroEffectModel;
    Ref<SoundModel> darkTransformSound;
    Ref<SoundModel> darkAltTransformSound;  // during fast forward, if it names a sound
    int animation;
    int upgradeAnimation;
    float weaponDelay;  // seconds without a shot after a sacrifice
    int weaponDelayFrames;
    Text templeId;                   // "Temple": all such temples share a record of what was sacrificed
    bool checkForThereCanOnlyBeOne;  // it may turn dark
    Text tcbooDisplayBase;           // how it looks then ("tcboo": there can be only one)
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
    float circleRadius;    // how far from the tower the objects reach at last
    float generateRadius;  // they come in rings as wide as this
    float time;            // seconds until the whole circle is covered
    int timeFrames;
    float amountPerFrame;  // infinite when the time is shorter than a tick
    float minScale;        // each grows from this size to the next in scaleTime seconds
    float maxScale;
    float scaleTime;
    Vector3 minScaleVector;
    Vector3 maxScaleVector3;

    void Built();
};

// When the player has lost his last life, the cheapest tower that is bound to this one is given for some lives.
class SoulbindManagerModel final : public TowerBehaviorModel {
public:
    DEFINITION(SoulbindManagerModel, TowerBehaviorModel)
    Ref<EffectModel> createEffectOnTowerSold;
    Text assetId;  // of the text that shows their number, for lifespan seconds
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
    int smallGlowEffectStacks;  // from so many zurThresholds of damageModifierWrathModel on
    int mediumGlowEffectStacks;
    int epicGlowEffectStacks;
};

// Calls in other helicopters when the round is at its worst.
class ZodarariDefenceModel final : public TowerBehaviorModel {
public:
    DEFINITION(ZodarariDefenceModel, TowerBehaviorModel)
    Ref<TowerModel> towerModel;
    int reinforcementCount;
    int zurMinThreshold;   // they come if the units of that moment could take so many lives
    int timeWindowFrames;  // how long such a moment is, in ticks as all times here
    int spawnDelayFrames;
    int durationFrames;
    int cooldownFrames;
    bool immediate;  // they come at once and stay
    Ref<SoundModel> sound;
};

// Fires at every carrier as soon as it enters the track.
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

// Gives lost lives back at the end of each round.
class LifeRegenModel final : public TowerBehaviorModel {
public:
    DEFINITION(LifeRegenModel, TowerBehaviorModel)
    float regenAmount;
    float overRegenAmount;  // so many more than the match began with
    float lifespan;         // of the effect, seconds
    Text assetId;
};

// Fires faster the more damage it does.
class DamageBasedAttackSpeedModel final : public TowerBehaviorModel {
public:
    DEFINITION(DamageBasedAttackSpeedModel, TowerBehaviorModel)
    float damageThreshold;             // for each step
    float increasePerThreshold;        // the share that a step is faster
    int maxStacks;                     // steps
    int maxTimeInFramesWithoutDamage;  // ticks; then it begins anew
};

// When the tower comes, it picks a kind of tower within range, and adds up what those are worth.
// AcademyTowerMutatorGroupModel goes by that.
class BaseTowersInRadiusModel final : public TowerBehaviorModel {
public:
    DEFINITION(BaseTowersInRadiusModel, TowerBehaviorModel)
    Text towerGroup;  // their tower set
};

// Units that this tower pops pay more.
class CashIncreaseModel final : public TowerBehaviorModel {
public:
    DEFINITION(CashIncreaseModel, TowerBehaviorModel)
    float increase;
    float multiplier;
};

// Holds the brews that a loaded match gives back to the towers that had them.
class LoadVizurodorBrewInfoModel final : public TowerBehaviorModel {
public:
    DEFINITION(LoadVizurodorBrewInfoModel, TowerBehaviorModel)
    Ref<AddBerserkerBrewToProjectileModel> addBerserkerBrewToProjectileModel;
    Ref<AddAcidicMixtureToProjectileModel> addAcidicMixtureToProjectileModel;
};

}  // namespace models
