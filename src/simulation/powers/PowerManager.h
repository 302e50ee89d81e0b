#pragma once

#include "simulation/core/RootBehavior.h"
#include "util/Event.h"
#include "util/Vectors.h"

namespace models {
class PowerModel;
}

namespace simulation {

// Activates powers.
class PowerManager final : public RootBehavior {
public:
    SIMULATED(PowerManager, RootBehavior)

    Event<PowerModel&, Vector2, int> OnActivate;  // where, and the player's input id
};

}  // namespace simulation
