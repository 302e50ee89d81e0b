#include "simulation/weapons/Firing.h"

namespace simulation {

SIMULATION_CLASS(WeaponRateMin)

}  // namespace simulation
