/*
 * Holds only the SIMULATION_CLASS line for the Collidable class.
 */
#include "simulation/core/Collidable.h"

namespace simulation {

SIMULATION_CLASS(Collidable)

}  // namespace simulation
