/*
 * Copies player, base id and position out of the tower at construction, so these stay readable
 * once the handle to it gives null.
 */
#include "simulation/projectiles/Shooter.h"

#include "simulation/towers/Tower.h"

namespace simulation {

Shooter::Shooter(Tower* tower) : tower_(tower) {
    if (!tower) return;
    player = tower->owner;
    baseId_ = tower->Definition().baseId;
    position_ = tower->Position();
}

Tower* Shooter::GetTower() const { return tower_.Get(); }

Vector3 Shooter::Position() const { return tower_ ? tower_->Position() : position_; }

}  // namespace simulation
