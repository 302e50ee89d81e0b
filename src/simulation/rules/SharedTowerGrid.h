#pragma once

#include "simulation/rules/SimulationBehavior.h"

namespace simulation {

// Which stretches of the track the towers of all players reach together.
class SharedTowerGrid final : public SimulationBehavior {
public:
    SIMULATED(SharedTowerGrid, SimulationBehavior)
};

}  // namespace simulation
