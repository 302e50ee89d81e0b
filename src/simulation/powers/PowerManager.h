#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Activates powers.
class PowerManager final : public RootBehavior {
public:
    SIMULATED(PowerManager, RootBehavior)
};

}  // namespace simulation
