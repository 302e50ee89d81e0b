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

// The tower goes with the one that made it.
class TowerExpireOnParentDestroyedModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerExpireOnParentDestroyedModel, TowerBehaviorModel)
};

// The tower goes when the one that made it is upgraded.
class TowerExpireOnParentUpgradedModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerExpireOnParentUpgradedModel, TowerBehaviorModel)
};

// Without effect.
class TowerPauseGameCompletionModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerPauseGameCompletionModel, TowerBehaviorModel)
    float scriptKillSwitch;  // seconds, the same for all
    float scriptKillSwitchFrames;

    void FixedValues() { scriptKillSwitch = 10; }
    void Built();
};

// The tower sells for more.
class TowerSellModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerSellModel, TowerBehaviorModel)
    int charges;       // so many times
    float multiplier;  // the share that is added
    float additional;  // without effect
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

// Where others show their pops, this tower shows the cash that it has earned.
class ShowCashIconInsteadModel final : public TowerBehaviorModel {
public:
    DEFINITION(ShowCashIconInsteadModel, TowerBehaviorModel)
};

// Its pops also count for the tower that made it.
class CreditPopsToParentTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreditPopsToParentTowerModel, TowerBehaviorModel)
};

// ---- income ---------------------------------------------------------------------------------------------------------

class BankModel final : public TowerBehaviorModel {
public:
    DEFINITION(BankModel, TowerBehaviorModel)
    float capacity;
    float intrest;         // a fraction of the cash in it, added at the end of each round
    Text assetId;          // of the text that shows a payment, for lifespan seconds
    Text fullBankAssetId;  // effect on a full bank
    float lifespan;
    bool autoCollect;  // a bank that was full at the end of two rounds pays out by itself
    int collectAnimation;
};

class PerRoundCashBonusTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(PerRoundCashBonusTowerModel, TowerBehaviorModel)
    float cashPerRound;
    float cashRoundBonusMultiplier;  // on top, for each round so far
    float lifespan;                  // of the effect, seconds
    Text assetId;
    bool distributeCash;  // among all players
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
    float xpScale;           // of all experience that he gets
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

// The tower earns more experience.
class TransformTowerXpModel final : public TowerBehaviorModel {
public:
    DEFINITION(TransformTowerXpModel, TowerBehaviorModel)
    float multiplier;  // the share that is added
};

}  // namespace models
