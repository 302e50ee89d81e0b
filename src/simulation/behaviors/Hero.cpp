#include "simulation/behaviors/Hero.h"

#include "models/towers/TowerLifeModels.h"
#include "simulation/towers/Tower.h"

namespace simulation {

SIMULATION_CLASS(Hero)

void Hero::OnInitialise() { tower = entity->GetBehaviorInParents<Tower>(); }

}  // namespace simulation
