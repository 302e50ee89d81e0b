#pragma once

#include "models/towers/TowerModel.h"

// Towns, buttons in a tower's panel, abilities that go off by themselves, and small mechanisms of single towers.
namespace models {

class AbilityModel;
class OverclockPermanentModel;

// ---- towns ----------------------------------------------------------------------------------------------------------

class VezadoCityModel final : public TowerBehaviorModel {
public:
    DEFINITION(VezadoCityModel, TowerBehaviorModel)
    int roundsTillMultiplier;
    Text towerId;
    float multiplier;
    Text mutatorId;
};

class VizozodidevoModel final : public TowerBehaviorModel {
public:
    DEFINITION(VizozodidevoModel, TowerBehaviorModel)
    Text filterTower;  // the farms that it swallows, whose worth becomes crates of cash
    int valueRequiredForCrate;
    int cashFromCrate;
};

class MerchantShipModel final : public TowerBehaviorModel {
public:
    DEFINITION(MerchantShipModel, TowerBehaviorModel)
};

class WizardsLibraryModel final : public TowerBehaviorModel {
public:
    DEFINITION(WizardsLibraryModel, TowerBehaviorModel)
};

// ---- buttons and abilities ------------------------------------------------------------------------------------------

class UseActionButtonModel final : public TowerBehaviorModel {
public:
    DEFINITION(UseActionButtonModel, TowerBehaviorModel)
    Text actionId;
    Text buttonText;
};

class UseVezadoMoneyButtonModel final : public TowerBehaviorModel {
public:
    DEFINITION(UseVezadoMoneyButtonModel, TowerBehaviorModel)
    Text buttonText;
    int cost;  // in the currency of the player's profile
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

class AmmoBeltModel final : public TowerBehaviorModel {
public:
    DEFINITION(AmmoBeltModel, TowerBehaviorModel)
    int startCount;
    int maxCount;
    float regenRate;  // seconds for one more shot
    int regenRateFrames;
};

// Towers of one kind fire one after the other.
class StaggeredShotsModel final : public TowerBehaviorModel {
public:
    DEFINITION(StaggeredShotsModel, TowerBehaviorModel)
    Text filterTower;
};

class SkimQuorbsModel final : public TowerBehaviorModel {
public:
    DEFINITION(SkimQuorbsModel, TowerBehaviorModel)
    float skimAmount;
};

class AcidicMixtureCheckModel final : public TowerBehaviorModel {
public:
    DEFINITION(AcidicMixtureCheckModel, TowerBehaviorModel)
    int maxCount;
    Text mutationId;
};

class CollectCreatedProjectileModel final : public TowerBehaviorModel {
public:
    DEFINITION(CollectCreatedProjectileModel, TowerBehaviorModel)
    Text projectileId;
};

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
