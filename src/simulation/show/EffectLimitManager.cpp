/*
 * Registers the behaviour; its counting is done within the class.
 */
#include "simulation/show/EffectLimitManager.h"

namespace simulation {

SIMULATION_CLASS(EffectLimitManager)

}  // namespace simulation
