#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(TowerManager)

}  // namespace simulation
