#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// The music of the map, faster as the rounds go on.
class MusicManager final : public RootBehavior {
public:
    SIMULATED(MusicManager, RootBehavior)
};

}  // namespace simulation
