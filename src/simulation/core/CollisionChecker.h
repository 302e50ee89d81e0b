#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Finds what lies near a point or a line, and lets shots hit units.
class CollisionChecker final : public RootBehavior {
public:
    SIMULATED(CollisionChecker, RootBehavior)

    void MakeGrids() {}
    void FillBlockers() {}  // after a change of the map's blockers
};

}  // namespace simulation
