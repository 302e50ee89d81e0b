#include "simulation/show/AudioManager.h"

namespace simulation {

SIMULATION_CLASS(AudioManager)

}  // namespace simulation
