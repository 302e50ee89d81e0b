#include "simulation/behaviors/ParentTower.h"

#include "models/towers/TowerLifeModels.h"

namespace simulation {

SIMULATION_CLASS(ParentTower)

}  // namespace simulation
