#pragma once

#include <span>

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Finds what lies near a point or a line, and lets shots hit units.
class CollisionChecker final : public RootBehavior {
public:
    SIMULATED(CollisionChecker, RootBehavior)

    // gridMargin: the largest radius that a T can have.
    template <class T>
    std::span<T> GetInRange(float /*x*/, float /*y*/, float /*range*/, float /*gridMargin*/, float /*withRadiusOverride*/ = -1) const { return {}; }
    void MakeGrids() {}
    void FillBlockers() {}  // after a change of the map's blockers
};

}  // namespace simulation
