#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/TowerModel.h"

// Which buffs and status effects a tower accepts or loses, and the ones that single towers put on others.
namespace models {

class AssetPathModel;
class EffectModel;
class HexModel;

// ---- effects of a tower's own ---------------------------------------------------------------------------------------

// When a hexed unit is popped, the rest of the hex goes on to another one.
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

// While the tower's SyphonFundingModel is at work, new units come without their outer layer and pay more or less.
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
    float multiplier;  // of what they pay
    int charges;       // how many layers of a unit it lasts
    float lifespan;    // seconds
    int lifespanFrames;
    Array<Text> ignoreTags;  // units with one of these are left alone
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    Ref<QuorbWorthMutator> quorbWorthMutator;

    void UpdateMutator();  // after a change of what it is made from
    void Built() { UpdateMutator(); }
};

// Once, a while after it came, the tower's weapons and abilities rest for some time.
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

// Weakens, shortens or refuses some buffs.
class MutationImunityTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(MutationImunityTowerModel, TowerBehaviorModel)
    Array<Text> mutationIds;  // how their ids begin
    float effectScale;        // 0 or less refuses them
    float durationScale;
    bool modifyEffectScale;  // whether effectScale counts, and the next whether durationScale does
    bool modifyDurationScale;
    bool preventMutation;

    bool Concerns(const BehaviorMutator& mutation) const;
    // False if the tower refuses it.
    bool CheckTower(const BehaviorMutator& mutation) const { return effectScale > 0 || !Concerns(mutation); }
};

// No buff acts on the tower.
class IgnoreAllMutatorsTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreAllMutatorsTowerModel, TowerBehaviorModel)
};

// The tower sees camouflaged units, or does not, whatever its buffs say.
class OverrideCamoDetectionModel final : public TowerBehaviorModel {
public:
    DEFINITION(OverrideCamoDetectionModel, TowerBehaviorModel)
    bool detectCamo;
};

// ---- brews ----------------------------------------------------------------------------------------------------------

// A brew that lasts as long as its tower. Nothing gives it to others yet.
class PermanentBeserkerBrewModel final : public TowerBehaviorModel {
public:
    DEFINITION(PermanentBeserkerBrewModel, TowerBehaviorModel)
    float rangeIncrease;  // a share, as the next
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

// Takes a buff away once the tower has reached one of these tiers.
class RemoveMutatorOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(RemoveMutatorOnUpgradeModel, TowerBehaviorModel)
    Text mutatorId;
    int firstPath;
    int secondPath;
    int thirdPath;
};

// The tower reaches further for every other one of a kind that has reached this tier.
class RangeUpFromUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(RangeUpFromUpgradeModel, TowerBehaviorModel)
    float rangePerUpgrade;  // times the square of their number plus one
    int upgradeTier;
    int upgradePath;  // 0 to 2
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

// In each round all druids begin as fast as if they had just done so much damage.
class DruidOfWrathBuffModel final : public TowerBehaviorModel {
public:
    DEFINITION(DruidOfWrathBuffModel, TowerBehaviorModel)
    int newPopCount;  // that damage
};

// Without effect.
class EnergisingTotemAnimStateModel final : public TowerBehaviorModel {
public:
    DEFINITION(EnergisingTotemAnimStateModel, TowerBehaviorModel)
};

// A totem works for some rounds. Then the player can pay acorns to charge it again.
class EnergisingTotemBehaviorModel final : public TowerBehaviorModel {
public:
    DEFINITION(EnergisingTotemBehaviorModel, TowerBehaviorModel)
    int rounds;                  // of a full charge
    Array<int> animationStates;  // one for each round that is gone, as the next
    Array<EffectModel> effectModels;
};

}  // namespace models
