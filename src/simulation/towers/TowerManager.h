#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

class Tower;

// Places, upgrades, sells and finds towers.
class TowerManager final : public RootBehavior {
public:
    SIMULATED(TowerManager, RootBehavior)

    void SellTower(Tower&, int /*inputIndex*/) {}
};

}  // namespace simulation
