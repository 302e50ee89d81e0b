#pragma once

#include "simulation/core/RootBehavior.h"
#include "simulation/projectiles/Target.h"
#include "util/SizedList.h"

namespace models {
class NecromancerEmissionModel;
class ProjectileModel;
}  // namespace models

namespace simulation {

class Projectile;
class Weapon;

// Turns one shot into projectiles.
class Emission : public RootBehavior {
public:
    SIMULATED(Emission, RootBehavior)

    // What it makes is added to `created`. The owner and the weapon may be absent.
    virtual void Emit(ProjectileModel& /*def*/, Vector3 /*ejectPoint*/, const Target& /*target*/, int /*elapsed*/, Tower* /*owner*/,
                      Weapon* /*weapon*/, SizedList<Projectile*>& /*created*/) {}
};

// Raises what the towers have popped.
class NecromancerEmission final : public Emission {
public:
    RUNS(NecromancerEmission, Emission, NecromancerEmissionModel)

    void AddZurPopped(int) {}  // to the store that all of them share
};

}  // namespace simulation
