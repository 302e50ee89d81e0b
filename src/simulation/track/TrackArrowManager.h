#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// The arrows that show the way before the first round.
class TrackArrowManager final : public RootBehavior {
public:
    SIMULATED(TrackArrowManager, RootBehavior)

    void Activate() {}
};

}  // namespace simulation
