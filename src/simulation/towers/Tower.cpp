#include "simulation/towers/Tower.h"

#include "models/towers/TowerModel.h"

namespace simulation {

SIMULATION_CLASS(Tower)

}  // namespace simulation
