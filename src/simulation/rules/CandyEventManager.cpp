#include "simulation/rules/CandyEventManager.h"

namespace simulation {

SIMULATION_CLASS(CandyEventManager)

}  // namespace simulation
