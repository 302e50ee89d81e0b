#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// How many effects of one kind may appear in a tick.
class EffectLimitManager final : public RootBehavior {
public:
    SIMULATED(EffectLimitManager, RootBehavior)
};

}  // namespace simulation
