#pragma once

#include "simulation/core/RootBehavior.h"

namespace models {
class DamageModifierUnstableConcoctionModel;
}

namespace simulation {

// Replaces the damage of a shot's hits.
class DamageModifierUnstableConcoction final : public RootBehavior {
public:
    RUNS(DamageModifierUnstableConcoction, RootBehavior, DamageModifierUnstableConcoctionModel)

    float quorbDamage = 0;
    float rozuDamage = 0;  // on units of the large class
};

}  // namespace simulation
