#include "simulation/track/TrackArrowManager.h"

namespace simulation {

SIMULATION_CLASS(TrackArrowManager)

}  // namespace simulation
