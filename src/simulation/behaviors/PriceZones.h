#pragma once

#include "models/towers/BuffModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/towers/TowerBehavior.h"

// Zones that change what towers in their tower's range cost and sell for. The tower manager does the sums.
namespace simulation {

class DiscountZone final : public TowerBehavior {
public:
    RUNS(DiscountZone, TowerBehavior, DiscountZoneModel)
};

class SellIncreaseZone final : public TowerBehavior {
public:
    RUNS(SellIncreaseZone, TowerBehavior, SellIncreaseZoneModel)

    bool CheckBehavior(const TowerModel& towerModel);

    void OnInitialise();
    void OnUpdatedModel();

private:
    SizedList<RootBehavior*> filters_;
};

class CashbackZone final : public TowerBehavior {
public:
    RUNS(CashbackZone, TowerBehavior, CashbackZoneModel)
};

}  // namespace simulation
