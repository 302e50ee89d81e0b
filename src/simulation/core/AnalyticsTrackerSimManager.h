#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// What each player did in this match.
class AnalyticsTrackerSimManager final : public RootBehavior {
public:
    SIMULATED(AnalyticsTrackerSimManager, RootBehavior)
};

}  // namespace simulation
