#pragma once

#include "models/mods/ModModels.h"

namespace models {

// What makes a game mode of its own.

// ---- rounds and towers ----------------------------------------------------------------------------------------------

// Rounds follow one another by themselves and pay nothing.
class ApopalypseModel final : public MutatorModModel {
public:
    DEFINITION(ApopalypseModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// Units come from the other end of the track, and in the opposite order.
class ReverseModel final : public MutatorModModel {
public:
    DEFINITION(ReverseModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

// Acts on all units with the tag, and once more on those that subscribe.
class QuorbHealthModel final : public MutatorModModel {
public:
    DEFINITION(QuorbHealthModel, MutatorModModel)
    float healthMod;
    Text quorbTag;

    void MutateQuorb(QuorbModel& quorb, Text target) override;
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class LockTowerModModel final : public MutatorModModel {
public:
    DEFINITION(LockTowerModModel, MutatorModModel)
    Text towerToLock;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class LockTowerSetModModel final : public MutatorModModel {
public:
    DEFINITION(LockTowerSetModModel, MutatorModModel)
    Text towerSetToLock;

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class PathTierMaxModModel final : public MutatorModModel {
public:
    DEFINITION(PathTierMaxModModel, MutatorModModel)
    int path;  // 1 to 3
    int tier;

    void MutateTowerDetails(TowerDetailsModel& details, Text target) override;
};

// ---- income: these act when all others are done ---------------------------------------------------------------------

// No income at all.
class DeflationModel final : public MutatorModModel {
public:
    DEFINITION(DeflationModel, MutatorModModel)
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
    bool IsGameModeMod() const override { return true; }
};

// Scales what towers earn. What makes units pay more goes in any case.
class GlobalTowerIncomeModModel final : public MutatorModModel {
public:
    DEFINITION(GlobalTowerIncomeModModel, MutatorModModel)
    float multiplier;

    float ScaleCost(float cost) const { return multiplier * cost; }
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
    bool IsGameModeMod() const override { return true; }
};

// Scales every source of cash but the starting cash.
class ModifyAllCashModModel final : public MutatorModModel {
public:
    DEFINITION(ModifyAllCashModModel, MutatorModModel)
    float multiplier;

    float ScaleAmount(float amount) const { return multiplier * amount; }
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
    bool IsGameModeMod() const override { return true; }
};

}  // namespace models
