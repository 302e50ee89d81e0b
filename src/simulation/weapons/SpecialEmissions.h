#pragma once

#include "models/emissions/EmissionModels.h"
#include "simulation/weapons/Emission.h"

namespace simulation {

// Raises what the towers have popped.
class NecromancerEmission final : public Emission {
public:
    RUNS(NecromancerEmission, Emission, NecromancerEmissionModel)

    void AddZurPopped(int) {}  // to the store that all of them share
};

}  // namespace simulation
