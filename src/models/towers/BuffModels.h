#pragma once

#include "models/towers/TowerModel.h"

namespace models {

class BuffIndicatorModel;
class TowerFilterModel;

// A buff of other towers that always has an icon. While the player places a tower, he sees which of these it would get.
class TowerBehaviorBuffModel : public TowerBehaviorModel {
public:
    DEFINITION(TowerBehaviorBuffModel, TowerBehaviorModel)
    Text buffLocsName;  // tells it from other buffs with the same icon
    Text buffIconName;
    int maxStackSize;  // how many of them add up, for the number beside the icon
    bool isGlobalRange;

    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

// Just the icon, for buffs that come in another way.
class CanBuffIndicatorModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(CanBuffIndicatorModel, TowerBehaviorBuffModel)
    bool isDisabled;
};

// ---- income and prices ----------------------------------------------------------------------------------------------

// Other towers of its kind that are at tier 4 of their first path drop more cash.
class MelonCentralBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(MelonCentralBuffModel, TowerBehaviorBuffModel)
    float multiplier;  // of that cash
    Text mutatorId;
};

// Towers of a kind that are at tier 3 or more of their third path earn more in each round.
class CentralMarketBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(CentralMarketBuffModel, TowerBehaviorBuffModel)
    float multiplier;  // of what they earn
    Text mutatorId;
    Text towerFilter;  // their baseId

    void FixedValues() { isGlobalRange = true; }
};

// Towers and upgrades cost less around this tower.
class DiscountZoneModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(DiscountZoneModel, TowerBehaviorBuffModel)
    float discountMultiplier;  // share of the price that is saved
    int stackLimit;            // so many zones with one stackName add up, the strongest
    Text stackName;
    Text groupName;   // without effect
    bool affectSelf;  // the upgrades of this tower too
    int tierCap;      // no discount on upgrades above this tier; 0: no cap

    void FixedValues() { maxStackSize = stackLimit; }
};

// Each merchant ship earns more with every ship there is.
class TradeEmpireBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(TradeEmpireBuffModel, TowerBehaviorBuffModel)
    float cashPerRoundPerMechantship;
    int maxMerchantmanCapBonus;  // how many ships count, and how many are buffed

    void FixedValues() { maxStackSize = maxMerchantmanCapBonus; }
};

// ---- attacks --------------------------------------------------------------------------------------------------------

// Shots of wizards that walk along the track do more damage and last longer.
class PrinceOfDarknessZombieBuffModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(PrinceOfDarknessZombieBuffModel, TowerBehaviorBuffModel)
    float damageIncrease;
    float distanceMultiplier;  // of the time that they last
};

// Towers of its kind are faster and pierce more for each other one whose range they stand in.
class DuvovorSupportModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(DuvovorSupportModel, TowerBehaviorBuffModel)
    Text mutatorId;
    int maxStacks;
    float ratePercentIncrease;  // shares, for each of them
    float piercePercentIncrease;

    void FixedValues() { maxStackSize = maxStacks; }
};

// Buffs the towers within range. The buffs of several such towers add up.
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
    float multiplier;  // of the seconds from shot to shot; with 0.9 the pierce is a tenth higher too
};

// Without effect.
class SelfStackingSupportModel final : public TowerBehaviorModel {
public:
    DEFINITION(SelfStackingSupportModel, TowerBehaviorModel)
    int maxStacks;
    Text mutatorId;
};

}  // namespace models
