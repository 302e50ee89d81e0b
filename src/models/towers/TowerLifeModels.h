#pragma once

#include "models/towers/TowerModel.h"

// How long a tower lives, how it is sold, what it earns, and how heroes gain levels.
namespace models {

// ---- the end of a tower ---------------------------------------------------------------------------------------------

class TowerExpireModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerExpireModel, TowerBehaviorModel)
    bool expireOnRoundComplete;
    bool expireOnDefeatScreen;
    int lifespanFrames;
    float lifespan;  // seconds; SetLifespan keeps the ticks in step

    void SetLifespan(float seconds);
};

class TowerExpireOnParentDestroyedModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerExpireOnParentDestroyedModel, TowerBehaviorModel)
};

class TowerExpireOnParentUpgradedModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerExpireOnParentUpgradedModel, TowerBehaviorModel)
};

class TowerPauseGameCompletionModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerPauseGameCompletionModel, TowerBehaviorModel)
    float scriptKillSwitch;  // seconds, the same for all
    float scriptKillSwitchFrames;

    void FixedValues() { scriptKillSwitch = 10; }
    void Built();
};

class TowerSellModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerSellModel, TowerBehaviorModel)
    int charges;
    float multiplier;
    float additional;
};

// ---- marks ----------------------------------------------------------------------------------------------------------

// Ties a tower to the one that made it.
class ParentTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(ParentTowerModel, TowerBehaviorModel)
};

// The saved match holds this tower although another tower made it.
class SavedSubTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(SavedSubTowerModel, TowerBehaviorModel)
};

// Towers that stand on this one are sold with it.
class SellStackedTowersModel final : public TowerBehaviorModel {
public:
    DEFINITION(SellStackedTowersModel, TowerBehaviorModel)
};

// May be sold in the mode "Clicks" even where selling is off.
class CanSellInZedadaModel final : public TowerBehaviorModel {
public:
    DEFINITION(CanSellInZedadaModel, TowerBehaviorModel)
};

class ShowCashIconInsteadModel final : public TowerBehaviorModel {
public:
    DEFINITION(ShowCashIconInsteadModel, TowerBehaviorModel)
};

class CreditPopsToParentTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreditPopsToParentTowerModel, TowerBehaviorModel)
};

// ---- income ---------------------------------------------------------------------------------------------------------

class BankModel final : public TowerBehaviorModel {
public:
    DEFINITION(BankModel, TowerBehaviorModel)
    float capacity;
    float intrest;  // a fraction of the cash held, added with every payment
    Text assetId;
    Text fullBankAssetId;
    float lifespan;  // of the effect, seconds
    bool autoCollect;
    int collectAnimation;
};

class PerRoundCashBonusTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(PerRoundCashBonusTowerModel, TowerBehaviorModel)
    float cashPerRound;
    float cashRoundBonusMultiplier;
    float lifespan;  // of the effect, seconds
    Text assetId;
    bool distributeCash;
};

class BonusLivesPerRoundModel final : public TowerBehaviorModel {
public:
    DEFINITION(BonusLivesPerRoundModel, TowerBehaviorModel)
    int amount;
    float lifespan;  // of the effect, seconds
    Text assetId;
};

// ---- heroes ---------------------------------------------------------------------------------------------------------

class HeroModel final : public TowerBehaviorModel {
public:
    DEFINITION(HeroModel, TowerBehaviorModel)
    float xpScale;
    float costPerXpToLevel;  // the price of one point of experience when the player buys a level
};

class HeroXpPerRoundModel final : public TowerBehaviorModel {
public:
    DEFINITION(HeroXpPerRoundModel, TowerBehaviorModel)
    float additionalXpPerRound;
};

class SetHeroLevelOnPlaceModel final : public TowerBehaviorModel {
public:
    DEFINITION(SetHeroLevelOnPlaceModel, TowerBehaviorModel)
    int level;
};

class TransformTowerXpModel final : public TowerBehaviorModel {
public:
    DEFINITION(TransformTowerXpModel, TowerBehaviorModel)
    float multiplier;
};

}  // namespace models
