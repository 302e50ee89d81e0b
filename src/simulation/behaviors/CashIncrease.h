#pragma once

#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// Units that lose layers to the tower give more cash.
class CashIncrease final : public TowerBehavior {
public:
    RUNS(CashIncrease, TowerBehavior, CashIncreaseModel)

    float GetCashIncrease() const { return Definition().increase; }
};

}  // namespace simulation
