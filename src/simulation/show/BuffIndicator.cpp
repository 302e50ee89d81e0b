/*
 * Registers the behaviour, which needs no further code here.
 */
#include "simulation/show/BuffIndicator.h"

namespace simulation {

SIMULATION_CLASS(BuffIndicator)

}  // namespace simulation
