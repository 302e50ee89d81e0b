#pragma once

#include "models/weapons/ShotModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// From where a shot leaves its weapon, in which direction and how fast.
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
