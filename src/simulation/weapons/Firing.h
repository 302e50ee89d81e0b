#pragma once

#include "models/weapons/FiringModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// When a weapon may fire, and how often.
namespace simulation {

class WeaponRateMin final : public WeaponBehavior {
public:
    RUNS(WeaponRateMin, WeaponBehavior, WeaponRateMinModel)
};

}  // namespace simulation
