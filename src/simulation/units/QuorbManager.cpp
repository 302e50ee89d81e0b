#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(QuorbManager)

}  // namespace simulation
