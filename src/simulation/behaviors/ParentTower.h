#pragma once

#include "simulation/towers/TowerBehavior.h"

namespace models {
class ParentTowerModel;
}

namespace simulation {

// Ties a tower to the one that made it. Whoever creates the tower says which one that is.
class ParentTower final : public TowerBehavior {
public:
    RUNS(ParentTower, TowerBehavior, ParentTowerModel)

    int parentTowerId = -1;  // -1 for none

    bool HasParent() const { return parentTowerId != -1; }
    Tower* Parent() const;  // null when it is gone

    void State(MatchState& state);
};

}  // namespace simulation
