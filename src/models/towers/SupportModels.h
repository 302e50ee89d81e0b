#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/TowerModel.h"

namespace models {

class TargetSupplierModel;
class TowerFilterModel;

// Buffs the towers in a circle around its own, or all of them.
class SupportModel : public TowerBehaviorModel {
public:
    DEFINITION(SupportModel, TowerBehaviorModel)
    Array<TowerFilterModel> filters;  // every one must accept a tower
    bool isGlobal;
    bool isCustomRadius;  // wins over isGlobal
    float customRadius;
    bool appliesToOwningTower;
    bool showBuffIcon;
    Text buffLocsName;  // tells it from other buffs with the same icon; with "" there is no icon
    Text buffIconName;
    int maxStackSize;
    bool onlyShowBuffIfMutated;  // no icon on towers that it does not change

    BuffIndicatorModel* GetBuffIndicatorModel() const;

    void StartValues();
    void Built();
};

// In the classes below isUnique means that supports with one mutatorId don't add up on a tower.

// ---- attacks --------------------------------------------------------------------------------------------------------

class DamageSupportModel final : public SupportModel {
public:
    DEFINITION(DamageSupportModel, SupportModel)
    float increase;
    Text mutatorId;
    bool isUnique;
};

class DamageTypeSupportModel final : public SupportModel {
public:
    DEFINITION(DamageTypeSupportModel, SupportModel)
    Text mutatorId;
    Text damageType;  // in place of all others
    bool isUnique;
};

class PierceSupportModel final : public SupportModel {
public:
    DEFINITION(PierceSupportModel, SupportModel)
    float pierce;  // added to every shot of a buffed tower
    Text mutatorId;
    bool isUnique;
};

class ProjectileRadiusSupportModel final : public SupportModel {
public:
    DEFINITION(ProjectileRadiusSupportModel, SupportModel)
    float multiplier;
    Array<Text> filterTowers;  // base ids
    bool isUnique;
    Text mutatorId;
};

class ProjectileSpeedSupportModel final : public SupportModel {
public:
    DEFINITION(ProjectileSpeedSupportModel, SupportModel)
    float multiplier;  // the share that is added
    Text mutatorId;
    bool isUnique;
};

class RangeSupportModel final : public SupportModel {
public:
    DEFINITION(RangeSupportModel, SupportModel)
    float multiplier;  // the share that is added
    float additive;    // instead, when the multiplier is 0
    Text mutatorId;
    bool isUnique;
};

class RateSupportModel final : public SupportModel {
public:
    DEFINITION(RateSupportModel, SupportModel)
    float multiplier;  // of the seconds from shot to shot
    bool isUnique;
    Text mutatorId;
    int priority;
};

class RateSupportExplosiveModel final : public SupportModel {
public:
    DEFINITION(RateSupportExplosiveModel, SupportModel)
    float multiplier;  // of the seconds from shot to shot
    bool isUnique;
    Text mutatorId;
};

class RateSupportBombExpertModel final : public SupportModel {
public:
    DEFINITION(RateSupportBombExpertModel, SupportModel)
    float rangeMultiplier;  // the shares that are added
    float pierceMultiplier;
    bool isUnique;
};

class SubCommanderSupportModel final : public SupportModel {
public:
    DEFINITION(SubCommanderSupportModel, SupportModel)
    bool isUnique;
    int pierceIncrease;
    int damageIncrease;
};

// ---- what towers see and aim at -------------------------------------------------------------------------------------

// Camouflage no longer hides units from the buffed towers.
class VisibilitySupportModel final : public SupportModel {
public:
    DEFINITION(VisibilitySupportModel, SupportModel)
    bool isUnique;
    Text mutatorId;
};

// For shots and attacks that spare units with a tag: now they don't.
class SupportRemoveFilterOutTagModel final : public SupportModel {
public:
    DEFINITION(SupportRemoveFilterOutTagModel, SupportModel)
    Text mutatorId;
    // Filters that have this in disableWhenSupportMutatorIDs go. Empty: without effect.
    Text removeScriptWithSupportMutatorId;

    void FixedValues() { onlyShowBuffIfMutated = true; }
};

// Gives every attack of a buffed tower one more way to choose targets.
class TargetSupplierSupportModel final : public SupportModel {
public:
    DEFINITION(TargetSupplierSupportModel, SupportModel)

    class MutatorTower final : public BehaviorMutator {
    public:
        DEFINITION(MutatorTower, BehaviorMutator)
        const TargetSupplierSupportModel* supportModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutatorId;
    Ref<TargetSupplierModel> targetSupplier;
    MutatorSlot<MutatorTower> mutator;

    MutatorTower& Mutator();
    void FixedValues() { isGlobal = true; }
    void BuildMutator() { Mutator(); }
};

// ---- abilities, upgrades, income ------------------------------------------------------------------------------------

class AbilityCooldownScaleSupportModel final : public SupportModel {
public:
    DEFINITION(AbilityCooldownScaleSupportModel, SupportModel)
    bool isUnique;
    float abilityCooldownSpeedScale;  // what it has above 1 is added
    bool affectsOnlyWater;            // towers of the water, and amphibious ones that stand in it
};

class HeroXpScaleSupportModel final : public SupportModel {
public:
    DEFINITION(HeroXpScaleSupportModel, SupportModel)
    bool isUnique;
    float heroXpScale;  // what it has above 1 is added
};

class AddBehaviorToTowerSupportModel final : public SupportModel {
public:
    DEFINITION(AddBehaviorToTowerSupportModel, SupportModel)
    Array<TowerBehaviorModel> behaviors;
    Text mutationId;
};

// Upgrades around are free, up to a tier.
class FreeUpgradeSupportModel final : public SupportModel {
public:
    DEFINITION(FreeUpgradeSupportModel, SupportModel)
    Text mutatorId;
    int upgrade;  // the highest tier that is free
};

class MelonCashIncreaseSupportModel final : public SupportModel {
public:
    DEFINITION(MelonCashIncreaseSupportModel, SupportModel)
    float multiplier;  // the share that is added to every drop of cash
    Text mutatorId;
    bool isUnique;
    bool useTiers;  // only towers that have reached the three tiers below
    int firstPathTier;
    int secondPathTier;
    int thirdPathTier;

    void FixedValues() { isGlobal = true; }
};

// Without effect.
class SupportTowerPlacementZoneModel final : public SupportModel {
public:
    DEFINITION(SupportTowerPlacementZoneModel, SupportModel)
};

}  // namespace models
