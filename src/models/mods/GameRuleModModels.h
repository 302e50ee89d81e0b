#pragma once

#include "models/mods/ModModels.h"

namespace models {

// Rules and numbers of a whole match.

// ---- lives, cash and shield -----------------------------------------------------------------------------------------

// Read when the starting cash is worked out, before any modifier acts.
class StartingCashModModel final : public MutatorModModel {
public:
    DEFINITION(StartingCashModModel, MutatorModModel)
    float changeBase;  // above 0: instead of the game's own
    float addition;
    float multiplier;  // 0 and 1 change nothing
};

class StartingHealthModModel final : public MutatorModModel {
public:
    DEFINITION(StartingHealthModModel, MutatorModModel)
    float multiplier;
    float addition;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class MaxHealthModModel final : public MutatorModModel {
public:
    DEFINITION(MaxHealthModModel, MutatorModModel)
    float multiplier;
    float addition;
    float set;  // above 0 it wins over the other two

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class StartingShieldModModel final : public MutatorModModel {
public:
    DEFINITION(StartingShieldModModel, MutatorModModel)
    float startingShield;
    float maxShield;
    float shieldPerRound;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class BonusCashPerRoundModModel final : public MutatorModModel {
public:
    DEFINITION(BonusCashPerRoundModModel, MutatorModModel)
    float roundMultiple;
    float baseCash;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// ---- what the player may do -----------------------------------------------------------------------------------------

class DisableContinueModModel final : public MutatorModModel {
public:
    DEFINITION(DisableContinueModModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// Marks a mode without knowledge. Whoever puts a match together leaves the knowledge out.
class DisableVezadoKnowledgeModModel final : public MutatorModModel {
public:
    DEFINITION(DisableVezadoKnowledgeModModel, MutatorModModel)
};

class DisablePowersModModel final : public MutatorModModel {
public:
    DEFINITION(DisablePowersModModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class DisableSellTowerModModel final : public MutatorModModel {
public:
    DEFINITION(DisableSellTowerModModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class SellMultiplierModModel final : public MutatorModModel {
public:
    DEFINITION(SellMultiplierModModel, MutatorModModel)
    float multiplier;
    float addition;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// ---- rounds and units -----------------------------------------------------------------------------------------------

class QuorbSetModModel final : public MutatorModModel {
public:
    DEFINITION(QuorbSetModModel, MutatorModModel)
    Text sceneName;  // of the round set

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class StartingRoundModModel final : public MutatorModModel {
public:
    DEFINITION(StartingRoundModModel, MutatorModModel)
    int round;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class EndRoundModModel final : public MutatorModModel {
public:
    DEFINITION(EndRoundModModel, MutatorModModel)
    int round;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class GlobalSpeedModModel final : public MutatorModModel {
public:
    DEFINITION(GlobalSpeedModModel, MutatorModModel)
    float multiplier;
    float addition;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class QuorbHealthModModel final : public MutatorModModel {
public:
    DEFINITION(QuorbHealthModModel, MutatorModModel)
    float percentageHealthReduced;  // a fraction

    void MutateQuorb(QuorbModel& quorb, Text target) override;
};

class SetHealthForQuorbModModel final : public MutatorModModel {
public:
    DEFINITION(SetHealthForQuorbModModel, MutatorModModel)
    int round;  // from 1
    Text quorbId;
    float healthMultiplier;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// ---- prices and rewards ---------------------------------------------------------------------------------------------

class GlobalCostModModel final : public MutatorModModel {
public:
    DEFINITION(GlobalCostModModel, MutatorModModel)
    float multiplier;
    bool set;  // starts from the original prices, whatever other modifiers made of them

    float ScaleCost(float cost) const { return multiplier * cost; }
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class UpgradeCostModModel final : public MutatorModModel {
public:
    DEFINITION(UpgradeCostModModel, MutatorModModel)
    int amountReduced;
    float percentageReduced;  // a fraction
    Text upgradeName;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class SimTowerDiscountModModel final : public MutatorModModel {
public:
    DEFINITION(SimTowerDiscountModModel, MutatorModModel)
    Text tower;  // ids, separated by commas
    float multiplier;
    float subtraction;
    int charges;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class FreeTowerModModel final : public MutatorModModel {
public:
    DEFINITION(FreeTowerModModel, MutatorModModel)
    Text baseTowerID;
    int charges;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// More towers may reach this tier. Two of these add up.
class TierFiveCountModModel final : public MutatorModModel {
public:
    DEFINITION(TierFiveCountModModel, MutatorModModel)
    Text towerBaseId;
    int path;
    int tier;
    int maxCountAdditive;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class VezadoMoneyModModel final : public MutatorModModel {
public:
    DEFINITION(VezadoMoneyModModel, MutatorModModel)
    float multiplier;

    float ScaleCost(float cost) const { return multiplier * cost; }
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// Scales the experience of a round.
class SelectedDifficultyRatingModModel final : public MutatorModModel {
public:
    DEFINITION(SelectedDifficultyRatingModModel, MutatorModModel)
    float addition;
    float multiplier;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// Experience for towers, once, when the player acquires the knowledge item. Nothing in a match.
class OnVezadoKnowledgePurchaseModModel final : public MutatorModModel {
public:
    DEFINITION(OnVezadoKnowledgePurchaseModModel, MutatorModModel)
    Text towers;  // base ids, separated by commas
    float xpToAdd;
};

}  // namespace models
