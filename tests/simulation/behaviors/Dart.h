/*
 * Builds a plain shooting tower for tests. Dart makes the projectile and hands it to Firing, which
 * wraps it in a weapon and an attack on the foremost unit; other projectiles can go through Firing
 * in the same way.
 */
#pragma once

#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/attacks/Attacks.h"

namespace simulation {

// An attack that fires this once a second.
inline Ref<AttackModel> Firing(const Ref<ProjectileModel>& shot,
                               Array<WeaponBehaviorModel> behaviors = Array<WeaponBehaviorModel>(0)) {
    return AttackOf(100, {ModeOf<TargetFirstModel>()}, [&](AttackModel& m) {
        m.weapons = {Make<WeaponModel>("", [&](WeaponModel& w) {
            w.rate = 1;
            w.emission = Make<NecromancerEmissionModel>("");
            // The behaviors passed in belong to the weapon; those of the attack are just its mode.
            w.behaviors = behaviors;
            w.projectile = shot;
        })};
    });
}

// Shots with pierce 4 and damage 2, over 100 units within a second.
inline Ref<TowerModel> Dart(Text baseId = "Dart") {
    const auto shot = Shot({Does<DamageModel>([](auto& m) { m.damage = 2; }),
                            Does<TravelStraitModel>([](auto& m) { m.speed = 100, m.lifespan = 1; })},
                           4);
    // The same 100 as the attack's range.
    return TowerWith(baseId, {Firing(shot)}, 100);
}

}  // namespace simulation
