#include "simulation/weapons/Emission.h"

#include "models/emissions/EmissionModels.h"

namespace simulation {

SIMULATION_CLASS(Emission)
SIMULATION_CLASS(NecromancerEmission)

}  // namespace simulation
