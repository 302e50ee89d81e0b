#include "simulation/core/DisplayBehavior.h"

#include "models/display/DisplayModels.h"

namespace simulation {

SIMULATION_CLASS(DisplayBehavior)

}  // namespace simulation
