#pragma once

#include "models/towers/TowerLifeModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// Cash that lies on the tower until it is collected.
class Bank final : public TowerBehavior {
public:
    RUNS(Bank, TowerBehavior, BankModel)

    float Cash() const { return cash_; }
    void SetCash(float cash) { cash_ = Min(cash, Definition().capacity); }

    void State(MatchState& state);

private:
    float cash_ = 0;
};

}  // namespace simulation
