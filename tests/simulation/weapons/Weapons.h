/*
 * Builders for the models of weapons and of towers that carry them, and a way to reach the live
 * weapon once such a tower is placed. A test passes WeaponOf to Shooting, places the tower and
 * calls WeaponOn.
 */
#pragma once

#include "models/emissions/EmissionModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

template <std::invocable<WeaponModel&> Init>
Ref<WeaponModel> WeaponOf(float rate, Ref<ProjectileModel> shot, Init&& init) {
    return Make<WeaponModel>("Weapon", [&](WeaponModel& m) {
        m.rate = rate;
        // With no offset the shot leaves in the tick in which the weapon fires.
        m.animationOffset = 0;
        m.projectile = std::move(shot);
        m.emission = Make<SingleEmissionModel>("");
        m.behaviors = Array<WeaponBehaviorModel>(0);
        // Runs last, so a caller can replace any of the defaults above.
        init(m);
    });
}
inline Ref<WeaponModel> WeaponOf(float rate, Ref<ProjectileModel> shot) {
    return WeaponOf(rate, std::move(shot), [](WeaponModel&) {});
}

// A tower that shoots whether or not there is something to shoot at.
inline Ref<TowerModel> Shooting(const std::vector<Ref<WeaponModel>>& weapons) {
    return TowerWith("Gun", {AttackOf(50, Array<Model>(0), [&](AttackModel& m) {
                         m.fireWithoutTarget = true;
                         for (const Ref<WeaponModel>& weapon : weapons)
                             m.weapons = AddElementToArray(m.weapons, weapon);
                     })});
}
inline Ref<TowerModel> Shooting(Ref<WeaponModel> weapon) { return Shooting(std::vector{std::move(weapon)}); }

// The result is dereferenced unchecked, so the tower must have a weapon; with several, only one is
// returned.
inline Weapon& WeaponOn(Tower& tower) { return *tower.entity->GetBehaviorInDependants<Weapon>(); }

}  // namespace simulation
