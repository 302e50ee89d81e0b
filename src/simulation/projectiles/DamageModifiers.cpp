#include "simulation/projectiles/DamageModifiers.h"

#include "models/projectiles/DamageModifierModels.h"

namespace simulation {

SIMULATION_CLASS(DamageModifierUnstableConcoction)

}  // namespace simulation
