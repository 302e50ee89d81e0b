#include "simulation/show/MusicManager.h"

namespace simulation {

SIMULATION_CLASS(MusicManager)

}  // namespace simulation
