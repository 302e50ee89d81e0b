#include "simulation/powers/PowerManager.h"

namespace simulation {

SIMULATION_CLASS(PowerManager)

}  // namespace simulation
