#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Shows the players of a co-op match whose ground is whose.
class CoopManager final : public RootBehavior {
public:
    SIMULATED(CoopManager, RootBehavior)
};

}  // namespace simulation
