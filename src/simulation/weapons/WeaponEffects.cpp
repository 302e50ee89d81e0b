#include "simulation/weapons/WeaponEffects.h"

namespace simulation {

SIMULATION_CLASS(AnimationStateOverride)

}  // namespace simulation
