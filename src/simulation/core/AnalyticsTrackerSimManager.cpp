/*
 * Holds only the SIMULATION_CLASS line; the class adds no behaviour.
 */
#include "simulation/core/AnalyticsTrackerSimManager.h"

namespace simulation {

SIMULATION_CLASS(AnalyticsTrackerSimManager)

}  // namespace simulation
