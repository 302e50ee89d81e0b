#pragma once

#include "simulation/core/RootBehavior.h"

namespace simulation {

// Queues the sounds that the outside shall play.
class AudioManager final : public RootBehavior {
public:
    SIMULATED(AudioManager, RootBehavior)
};

}  // namespace simulation
