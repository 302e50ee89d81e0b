#pragma once

#include "simulation/towers/TowerBehavior.h"

namespace models {
class ParentTowerModel;
}

namespace simulation {

// Ties a tower to the one that made it.
class ParentTower final : public TowerBehavior {
public:
    RUNS(ParentTower, TowerBehavior, ParentTowerModel)

    int parentTowerId = -1;  // -1 for none
};

}  // namespace simulation
