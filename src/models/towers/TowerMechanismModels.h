#pragma once

#include "models/towers/TowerModel.h"

// Towns, buttons in a tower's panel, abilities that go off by themselves, and small mechanisms of single towers.
namespace models {

class AbilityModel;
class OverclockPermanentModel;

// ---- towns ----------------------------------------------------------------------------------------------------------

// After some rounds the player gets a free tower at the end of each.
class VezadoCityModel final : public TowerBehaviorModel {
public:
    DEFINITION(VezadoCityModel, TowerBehaviorModel)
    int roundsTillMultiplier;  // that many rounds
    Text towerId;              // base id of the free tower
    float multiplier;          // without effect, as mutatorId
    Text mutatorId;
};

// A town that swallows the farms around it, and drops crates of cash in every round.
class VizozodidevoModel final : public TowerBehaviorModel {
public:
    DEFINITION(VizozodidevoModel, TowerBehaviorModel)
    Text filterTower;           // base id of the farms
    int valueRequiredForCrate;  // what the farms have cost, for each crate
    int cashFromCrate;
};

// Marks a ship for TradeEmpireBuffModel.
class MerchantShipModel final : public TowerBehaviorModel {
public:
    DEFINITION(MerchantShipModel, TowerBehaviorModel)
};

// Towers around may have upgrades on all three paths. When the library goes, they lose the cheapest path.
class WizardsLibraryModel final : public TowerBehaviorModel {
public:
    DEFINITION(WizardsLibraryModel, TowerBehaviorModel)
};

// ---- buttons and abilities ------------------------------------------------------------------------------------------

// Without effect.
class UseActionButtonModel final : public TowerBehaviorModel {
public:
    DEFINITION(UseActionButtonModel, TowerBehaviorModel)
    Text actionId;
    Text buttonText;
};

// The price of charging a totem (EnergisingTotemBehaviorModel).
class UseVezadoMoneyButtonModel final : public TowerBehaviorModel {
public:
    DEFINITION(UseVezadoMoneyButtonModel, TowerBehaviorModel)
    Text buttonText;
    int cost;  // in acorns
};

class ActivateAbilityAfterIntervalModel final : public TowerBehaviorModel {
public:
    DEFINITION(ActivateAbilityAfterIntervalModel, TowerBehaviorModel)
    Ref<AbilityModel> abilityModel;
    float interval;  // seconds
    int intervalFrames;
};

class ActivateAbilityOnRoundStartModel final : public TowerBehaviorModel {
public:
    DEFINITION(ActivateAbilityOnRoundStartModel, TowerBehaviorModel)
    Ref<AbilityModel> abilityModel;
};

// Holds what a loaded match needs to overclock its towers again.
class LoadOverclockInfoModel final : public TowerBehaviorModel {
public:
    DEFINITION(LoadOverclockInfoModel, TowerBehaviorModel)
    Ref<OverclockPermanentModel> overclockPermanentModel;
};

// ---- shots and targets ----------------------------------------------------------------------------------------------

// A store of shots for the weapons that have a CheckAmmoBeltModel.
class AmmoBeltModel final : public TowerBehaviorModel {
public:
    DEFINITION(AmmoBeltModel, TowerBehaviorModel)
    int startCount;
    int maxCount;
    float regenRate;  // seconds for one more shot
    int regenRateFrames;
};

// Players can choose for the towers of a kind that they fire one after the other.
class StaggeredShotsModel final : public TowerBehaviorModel {
public:
    DEFINITION(StaggeredShotsModel, TowerBehaviorModel)
    Text filterTower;  // their base id
};

// Every new unit pays this.
class SkimQuorbsModel final : public TowerBehaviorModel {
public:
    DEFINITION(SkimQuorbsModel, TowerBehaviorModel)
    float skimAmount;
};

// Takes the acid off the tower after so many shots.
class AcidicMixtureCheckModel final : public TowerBehaviorModel {
public:
    DEFINITION(AcidicMixtureCheckModel, TowerBehaviorModel)
    int maxCount;
    Text mutationId;
};

// When the tower comes or is upgraded, the shots with this id that it had made end; traps pay out.
class CollectCreatedProjectileModel final : public TowerBehaviorModel {
public:
    DEFINITION(CollectCreatedProjectileModel, TowerBehaviorModel)
    Text projectileId;
};

// Chooses this way to aim for the player, who may choose another one later.
class SwitchTargetSupplierOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(SwitchTargetSupplierOnUpgradeModel, TowerBehaviorModel)
    Text targetSupplierName;
};

// Passes every change of the tower's target priority on to the towers that it made.
class VevizodavFighterTargetPrioritySyncModel final : public TowerBehaviorModel {
public:
    DEFINITION(VevizodavFighterTargetPrioritySyncModel, TowerBehaviorModel)
    bool isSelectable;  // stored, but without effect
};

}  // namespace models
