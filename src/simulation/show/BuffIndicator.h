#pragma once

#include "models/display/DisplayModels.h"
#include "simulation/objects/RootBehavior.h"

namespace simulation {

// Carries the icon of a tower's buff for the user interface.
class BuffIndicator final : public RootBehavior {
public:
    RUNS(BuffIndicator, RootBehavior, BuffIndicatorModel)
};

}  // namespace simulation
