/*
 * Looks up the weapon on the behaviour's own entity when it starts.
 */
#include "simulation/weapons/WeaponBehavior.h"

#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(WeaponBehavior)

void WeaponBehavior::OnInitialise() { weapon = entity->GetBehavior<Weapon>(); }

}  // namespace simulation
