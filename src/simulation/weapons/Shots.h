#pragma once

#include "models/weapons/ShotModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// What leaves a weapon, from where and in which direction.
namespace simulation {

class AirUnit;

class FireFromAirUnit final : public WeaponBehavior {
public:
    RUNS(FireFromAirUnit, WeaponBehavior, FireFromAirUnitModel)

    std::optional<float> EmitRotation() override;
    std::optional<Vector3> EmitPosition() override;

private:
    TransformBehavior* Body();
    Handle<AirUnit> airUnit_;
};

}  // namespace simulation
