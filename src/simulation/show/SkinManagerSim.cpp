#include "simulation/show/SkinManagerSim.h"

namespace simulation {

SIMULATION_CLASS(SkinManagerSim)

}  // namespace simulation
