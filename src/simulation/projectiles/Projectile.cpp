#include "simulation/projectiles/Projectile.h"

#include "models/projectiles/ProjectileModel.h"

namespace simulation {

SIMULATION_CLASS(Projectile)

}  // namespace simulation
