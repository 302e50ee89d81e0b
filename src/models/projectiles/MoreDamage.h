#pragma once

namespace models {

class TowerModel;

// To all that the tower does. Ice Vezados and Engineers live by holding units back, so theirs reaches more layers too.
void AddDamage(TowerModel& tower, float damage);

}  // namespace models
