#include "simulation/behaviors/HexManager.h"

#include "models/towers/MutationModels.h"

namespace simulation {

SIMULATION_CLASS(HexManager)

}  // namespace simulation
