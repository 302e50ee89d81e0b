/*
 * Provides the class macro for the base rule, whose hooks have default bodies in the header.
 */
#include "simulation/rules/SimulationBehavior.h"

namespace simulation {

SIMULATION_CLASS(SimulationBehavior)

}  // namespace simulation
