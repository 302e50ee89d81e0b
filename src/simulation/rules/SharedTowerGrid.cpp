#include "simulation/rules/SharedTowerGrid.h"

namespace simulation {

SIMULATION_CLASS(SharedTowerGrid)

}  // namespace simulation
