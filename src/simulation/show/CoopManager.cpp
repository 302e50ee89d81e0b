#include "simulation/show/CoopManager.h"

namespace simulation {

SIMULATION_CLASS(CoopManager)

}  // namespace simulation
