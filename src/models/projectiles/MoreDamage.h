#pragma once

namespace models {

class TowerModel;

// Adds damage to all that the tower does. Ice Vezados and Engineers live by holding units back, so what they do to
// units reaches more layers too.
void AddDamage(TowerModel& tower, float damage);

}  // namespace models
