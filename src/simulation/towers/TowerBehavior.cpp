#include "simulation/towers/TowerBehavior.h"

#include "simulation/towers/Tower.h"

namespace simulation {

SIMULATION_CLASS(TowerBehavior)
SIMULATION_CLASS(TowerUpgradeLock)

void TowerBehavior::OnInitialise() { tower = entity->GetBehaviorInParents<Tower>(); }

}  // namespace simulation
