#pragma once

#include "models/towers/TowerModel.h"

namespace models {

class BuffIndicatorModel;
class TowerFilterModel;

// Always shows an icon, unlike SupportModel; while a tower is being placed, the towers that it would buff show it too.
class TowerBehaviorBuffModel : public TowerBehaviorModel {
public:
    DEFINITION(TowerBehaviorBuffModel, TowerBehaviorModel)
    Text buffLocsName;
    Text buffIconName;
    int maxStackSize;
    bool isGlobalRange;

    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

class CanBuffIndicatorModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(CanBuffIndicatorModel, TowerBehaviorBuffModel)
    bool isDisabled;
};

// ---- income and prices ----------------------------------------------------------------------------------------------

class MelonCentralBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(MelonCentralBuffModel, TowerBehaviorBuffModel)
    float multiplier;  // of the cash that the other towers of its kind drop
    Text mutatorId;
};

class CentralMarketBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(CentralMarketBuffModel, TowerBehaviorBuffModel)
    float multiplier;  // of the cash that the buffed towers earn per round
    Text mutatorId;
    Text towerFilter;  // their baseId

    void FixedValues() { isGlobalRange = true; }
};

class DiscountZoneModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(DiscountZoneModel, TowerBehaviorBuffModel)
    float discountMultiplier;
    int stackLimit;  // of the zones of one stackName
    Text stackName;
    Text groupName;
    bool affectSelf;
    int tierCap;  // no discount on upgrades above this tier; 0: no cap

    void FixedValues() { maxStackSize = stackLimit; }
};

class TradeEmpireBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(TradeEmpireBuffModel, TowerBehaviorBuffModel)
    float cashPerRoundPerMechantship;
    int maxMerchantmanCapBonus;  // how many ships count, and how many are buffed

    void FixedValues() { maxStackSize = maxMerchantmanCapBonus; }
};

// ---- attacks --------------------------------------------------------------------------------------------------------

class PrinceOfDarknessZombieBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(PrinceOfDarknessZombieBuffModel, TowerBehaviorBuffModel)
    float damageIncrease;
    float distanceMultiplier;  // of the way that shots go along the track
};

// A stack for each other tower of its kind within range.
class DuvovorSupportModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(DuvovorSupportModel, TowerBehaviorBuffModel)
    Text mutatorId;
    int maxStacks;
    float ratePercentIncrease;  // fractions for each stack
    float piercePercentIncrease;

    void FixedValues() { maxStackSize = maxStacks; }
};

class SelfStackingSupportCompoundingModel : public TowerBehaviorBuffModel {
public:
    DEFINITION(SelfStackingSupportCompoundingModel, TowerBehaviorBuffModel)
    int maxStacks;
    Text mutatorId;
    Array<TowerFilterModel> filters;

    void FixedValues() { maxStackSize = maxStacks; }
};

class SupportShinobiTacticsModel final : public SelfStackingSupportCompoundingModel {
public:
    DEFINITION(SupportShinobiTacticsModel, SelfStackingSupportCompoundingModel)
    float multiplier;  // of the seconds from shot to shot; what it lacks to 1 is added to the pierce
};

class SelfStackingSupportModel final : public TowerBehaviorModel {
public:
    DEFINITION(SelfStackingSupportModel, TowerBehaviorModel)
    int maxStacks;
    Text mutatorId;
};

}  // namespace models
