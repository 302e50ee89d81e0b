#pragma once

#include "simulation/core/RootBehavior.h"

namespace models {
class DisplayModel;
}

namespace simulation {

// What the outside shows of an entity.
class DisplayBehavior final : public RootBehavior {
public:
    RUNS(DisplayBehavior, RootBehavior, DisplayModel)
};

}  // namespace simulation
