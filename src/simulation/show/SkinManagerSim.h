#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// The looks that each player chose for the towers.
class SkinManagerSim final : public RootBehavior {
public:
    SIMULATED(SkinManagerSim, RootBehavior)
};

}  // namespace simulation
