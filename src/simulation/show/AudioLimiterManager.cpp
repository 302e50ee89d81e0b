#include "simulation/show/AudioLimiterManager.h"

namespace simulation {

SIMULATION_CLASS(AudioLimiterManager)

}  // namespace simulation
