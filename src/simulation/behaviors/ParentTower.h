#pragma once

#include "simulation/core/RootBehavior.h"

namespace models {
class ParentTowerModel;
}

namespace simulation {

// Ties a tower to the one that made it.
class ParentTower final : public RootBehavior {
public:
    RUNS(ParentTower, RootBehavior, ParentTowerModel)

    int parentTowerId = -1;  // -1 for none
};

}  // namespace simulation
