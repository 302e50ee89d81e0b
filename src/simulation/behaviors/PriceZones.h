#pragma once

#include "models/towers/BuffModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/behaviors/TowerBuffs.h"

// Zones that change what towers in their tower's range cost and sell for. The tower manager does the sums.
namespace simulation {

class DiscountZone final : public TowerBehaviorBuff {
public:
    RUNS(DiscountZone, TowerBehaviorBuff, DiscountZoneModel)
    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3 position) const override;

private:
    bool CheckUpgradePathForBuffViability(Text upgradeId) const;
};

class SellIncreaseZone final : public TowerBehavior {
public:
    RUNS(SellIncreaseZone, TowerBehavior, SellIncreaseZoneModel)

    bool CheckBehavior(const TowerModel& towerModel) const;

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
