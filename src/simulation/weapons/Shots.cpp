#include "simulation/weapons/Shots.h"

#include "simulation/attacks/AirUnit.h"
#include "simulation/core/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(FireFromAirUnit)

TransformBehavior* FireFromAirUnit::Body() {
    if (!airUnit_) airUnit_ = weapon->attack->tower->entity->GetBehaviorInDependants<AirUnit>();
    return airUnit_ ? airUnit_->transform : nullptr;
}

std::optional<float> FireFromAirUnit::EmitRotation() {
    const TransformBehavior* body = Body();
    return body ? std::optional(body->rotation) : std::nullopt;
}

std::optional<Vector3> FireFromAirUnit::EmitPosition() {
    const TransformBehavior* body = Body();
    return body ? std::optional(body->Position()) : std::nullopt;
}

}  // namespace simulation
