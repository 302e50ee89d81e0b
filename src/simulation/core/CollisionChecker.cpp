/*
 * Holds only the SIMULATION_CLASS line; the methods stand in the header.
 */
#include "simulation/core/CollisionChecker.h"

namespace simulation {

SIMULATION_CLASS(CollisionChecker)

}  // namespace simulation
