#include "simulation/core/InputManager.h"

namespace simulation {

SIMULATION_CLASS(InputManager)

}  // namespace simulation
