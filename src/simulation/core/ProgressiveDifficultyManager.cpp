/*
 * Holds the class's registration macro alone; no method is defined here.
 */
#include "simulation/core/ProgressiveDifficultyManager.h"

namespace simulation {

SIMULATION_CLASS(ProgressiveDifficultyManager)

}  // namespace simulation
