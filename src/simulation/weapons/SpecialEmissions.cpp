#include "simulation/weapons/SpecialEmissions.h"

namespace simulation {

SIMULATION_CLASS(NecromancerEmission)

}  // namespace simulation
