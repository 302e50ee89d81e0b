#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Places, upgrades, sells and finds towers.
class TowerManager final : public RootBehavior {
public:
    SIMULATED(TowerManager, RootBehavior)
};

}  // namespace simulation
