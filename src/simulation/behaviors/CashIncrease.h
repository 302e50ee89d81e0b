#pragma once

#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// Units that lose layers to the tower give more cash, and so do all their pops by it.
class CashIncrease final : public TowerBehavior {
public:
    RUNS(CashIncrease, TowerBehavior, CashIncreaseModel)

    float GetCashIncrease() const { return Definition().increase; }
    void OnQuorbDamaged(Quorb& unit, float amount) override;

    void OnInitialise() { MakeMutator(); }
    void OnUpdatedModel() { MakeMutator(); }

private:
    void MakeMutator();
    Ref<BehaviorMutator> mutator_;
};

}  // namespace simulation
