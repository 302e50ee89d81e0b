#pragma once

#include "models/game/SimulationBehaviorModels.h"
#include "simulation/rules/SimulationBehavior.h"

// The rules that game modes are put together from.
namespace simulation {

class BonusCashPerRound final : public SimulationBehavior {
public:
    RUNS(BonusCashPerRound, SimulationBehavior, BonusCashPerRoundModel)
    void OnRoundEnd(int round) override;
};

class ShieldPerRound final : public SimulationBehavior {
public:
    RUNS(ShieldPerRound, SimulationBehavior, ShieldPerRoundModel)
    void OnRoundStart(int round) override;
};

// Free towers, and towers at a lower price. The players' inventories take them over at the start.
class FreeTower final : public SimulationBehavior {
public:
    RUNS(FreeTower, SimulationBehavior, FreeTowerModel)
    int chargesRemaining = 0;
    void OnInitialise() { chargesRemaining = Definition().charges; }
    void State(MatchState& state);
};

class SimTowerDiscount final : public SimulationBehavior {
public:
    RUNS(SimTowerDiscount, SimulationBehavior, SimTowerDiscountModel)
    int chargesRemaining = 0;
    void OnInitialise() { chargesRemaining = Definition().charges; }
    void State(MatchState& state);
};

// A loan of one player: keeps a part of what he earns until it is paid back, then ends.
class ImfLoanCollection final : public SimulationBehavior {
public:
    RUNS(ImfLoanCollection, SimulationBehavior, ImfLoanCollectionModel)
    int inputId = 0;

    float GetCollectedAmount() const { return Definition().amount - collected_; }  // what is still owed
    void SetCollectedAmount(float owed) { collected_ = Definition().amount - owed; }
    float GetCollectionRate() const { return Definition().collectionRate; }

    double AddCashTransform(double amount, CashType from, CashSource source) override;
    void State(MatchState& state);

private:
    float collected_ = 0;
};

// Something waits at the end of each track before the first unit comes.
class PreGamePrep final : public SimulationBehavior {
public:
    RUNS(PreGamePrep, SimulationBehavior, PreGamePrepModel)
    void DoAfterMapLoad() override;
};

}  // namespace simulation
