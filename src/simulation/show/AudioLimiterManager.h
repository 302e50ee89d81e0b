#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Keeps sounds of one kind from piling up.
class AudioLimiterManager final : public RootBehavior {
public:
    SIMULATED(AudioLimiterManager, RootBehavior)
};

}  // namespace simulation
