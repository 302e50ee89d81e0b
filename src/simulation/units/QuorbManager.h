#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// The units of a match, and which of them to shoot at.
class QuorbManager final : public RootBehavior {
public:
    SIMULATED(QuorbManager, RootBehavior)
};

}  // namespace simulation
