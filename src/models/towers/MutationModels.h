#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/TowerModel.h"

// Which buffs and status effects a tower accepts or loses, and the ones that single towers put on others.
namespace models {

class AssetPathModel;
class EffectModel;
class HexModel;

// ---- effects of a tower's own ---------------------------------------------------------------------------------------

class HexManagerModel final : public TowerBehaviorModel {
public:
    DEFINITION(HexManagerModel, TowerBehaviorModel)

    class HexMutator final : public BehaviorMutator {
    public:
        DEFINITION(HexMutator, BehaviorMutator)
        Ref<HexModel> behavior;
        Dictionary<AssetPathModel> overlays;
        Text mutationId;
        int overlayLayer;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Ref<HexModel> hex;
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    Ref<MutatorTable> mutators;  // by tower

    // The tower's object id, -1 when it is gone.
    Ref<HexMutator> GetMutatorForTower(int tower);
    void Built();
};

// Changes what new units pay when they are popped.
class SyphonModel final : public TowerBehaviorModel {
public:
    DEFINITION(SyphonModel, TowerBehaviorModel)

    class QuorbWorthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbWorthMutator, BehaviorMutator)
        float multiplier;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutationId;
    float multiplier;
    int charges;     // how many layers of a unit it lasts
    float lifespan;  // seconds
    int lifespanFrames;
    Array<Text> ignoreTags;
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    Ref<QuorbWorthMutator> quorbWorthMutator;

    void UpdateMutator();  // after a change of what it is made from
    void Built() { UpdateMutator(); }
};

// Silences a tower's weapons and abilities for a while.
class DelayedShutoffModel final : public TowerBehaviorModel {
public:
    DEFINITION(DelayedShutoffModel, TowerBehaviorModel)

    class ShutoffMutator final : public BehaviorMutator {
    public:
        DEFINITION(ShutoffMutator, BehaviorMutator)
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float delay;  // seconds
    int delayFrames;
    float shutoffTime;  // seconds
    int shutoffTimeFrames;
    MutatorSlot<ShutoffMutator> mutator;
    Ref<EffectModel> effectModel;

    ShutoffMutator& Mutator();
};

// ---- what a tower accepts -------------------------------------------------------------------------------------------

class MutationImunityTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(MutationImunityTowerModel, TowerBehaviorModel)
    Array<Text> mutationIds;  // beginnings of ids
    float effectScale;        // 0 and less: refused altogether
    float durationScale;
    bool modifyEffectScale;
    bool modifyDurationScale;
    bool preventMutation;

    bool Concerns(const BehaviorMutator& mutation) const;
    // False refuses it.
    bool CheckTower(const BehaviorMutator& mutation) const { return effectScale > 0 || !Concerns(mutation); }
};

class IgnoreAllMutatorsTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreAllMutatorsTowerModel, TowerBehaviorModel)
};

class OverrideCamoDetectionModel final : public TowerBehaviorModel {
public:
    DEFINITION(OverrideCamoDetectionModel, TowerBehaviorModel)
    bool detectCamo;
};

// ---- brews ----------------------------------------------------------------------------------------------------------

class PermanentBeserkerBrewModel final : public TowerBehaviorModel {
public:
    DEFINITION(PermanentBeserkerBrewModel, TowerBehaviorModel)
    float rangeIncrease;
    float rateIncrease;
    float damageIncrease;
    float pierceIncrease;
    Text mutatorId;  // the buff's id has " BeserkerBrew" behind it
    int priority;
};

// Takes a brew off the tower after so many shots.
class BerserkerBrewCheckModel final : public TowerBehaviorModel {
public:
    DEFINITION(BerserkerBrewCheckModel, TowerBehaviorModel)
    int maxCount;
    Text mutationId;
};

// When its tower is destroyed, all towers lose their permanent brews.
class RemovePermaBrewModel final : public TowerBehaviorModel {
public:
    DEFINITION(RemovePermaBrewModel, TowerBehaviorModel)
};

// ---- upgrades -------------------------------------------------------------------------------------------------------

// Takes a buff away once one of the paths has reached its tier.
class RemoveMutatorOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(RemoveMutatorOnUpgradeModel, TowerBehaviorModel)
    Text mutatorId;
    int firstPath;
    int secondPath;
    int thirdPath;
};

// Range for every other tower of a kind that has reached this tier.
class RangeUpFromUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(RangeUpFromUpgradeModel, TowerBehaviorModel)
    float rangePerUpgrade;
    int upgradeTier;
    int upgradePath;
    Text towerBaseId;
};

// Upgrades on this path cost more with every farm in range, and need at least one.
class VizozodidevoUpgradeCostModel final : public TowerBehaviorModel {
public:
    DEFINITION(VizozodidevoUpgradeCostModel, TowerBehaviorModel)
    int costPerFarm;
    int path;
    Text towerFilter;
};

// ---- state of towers that buff --------------------------------------------------------------------------------------

class DruidOfWrathBuffModel final : public TowerBehaviorModel {
public:
    DEFINITION(DruidOfWrathBuffModel, TowerBehaviorModel)
    int newPopCount;
};

class EnergisingTotemAnimStateModel final : public TowerBehaviorModel {
public:
    DEFINITION(EnergisingTotemAnimStateModel, TowerBehaviorModel)
};

class EnergisingTotemBehaviorModel final : public TowerBehaviorModel {
public:
    DEFINITION(EnergisingTotemBehaviorModel, TowerBehaviorModel)
    int rounds;  // of a full charge
    Array<int> animationStates;
    Array<EffectModel> effectModels;
};

}  // namespace models
