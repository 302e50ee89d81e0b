#pragma once

#include "models/attacks/AttackModels.h"
#include "models/towers/AirUnitModels.h"
#include "simulation/attacks/Attack.h"

namespace simulation {

// A second body of a tower, which moves while the tower stays.
class AirUnit final : public TowerBehavior {
public:
    RUNS(AirUnit, TowerBehavior, AirUnitModel)

    TransformBehavior* transform = nullptr;
};

// Fires from the tower's air unit.
class AttackAirUnit final : public Attack {
public:
    RUNS(AttackAirUnit, Attack, AttackAirUnitModel)
};

}  // namespace simulation
