#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Makes units faster and tougher in free play, round by round.
class ProgressiveDifficultyManager final : public RootBehavior {
public:
    SIMULATED(ProgressiveDifficultyManager, RootBehavior)
};

}  // namespace simulation
