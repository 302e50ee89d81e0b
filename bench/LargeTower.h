/*
 * Builds trees of definitions for measurements of copying, comparing and walking them. The work
 * runs from the top down: a root asks Many for towers, a tower for attacks, an attack for weapons,
 * and a weapon calls LargeShot. Each of these is made anew, so no two branches share a weapon or a
 * shot.
 */
#pragma once

#include <string>

#include "models/attacks/AttackModels.h"
#include "models/filters/FilterModels.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"

// Made-up definitions of the size that the shipped ones have.
namespace models {

template <class T, class Build>
Array<T> Many(int count, Build build) {
    Array<T> result(count);
    // The Ref from build lives until the end of this statement, so the definition is still held
    // while Set stores it.
    for (int i = 0; i < count; ++i) result.Set(i, build(i).Get());
    return result;
}

// A view cannot be joined with + here, so it becomes a string first: "Tower" and 7 give "Tower7".
inline Text Numbered(std::string_view name, int number) { return std::string(name) + std::to_string(number); }

inline Ref<ProjectileModel> LargeShot() {
    return Make<ProjectileModel>("", [](ProjectileModel& shot) {
        shot.id = "Shot";
        shot.behaviors = {
            Make<DamageModel>("Damage", [](DamageModel& m) { m.damage = 1; }),
            Make<TravelStraitModel>("Travel", [](TravelStraitModel& m) { m.speed = 300; }),
            Make<TrackTargetModel>("Track"),
            Make<SlowModel>("Slow"),
            Make<RotateModel>("Rotate"),
            Make<DamageModel>("Splash"),
        };
        shot.filters = {Make<FilterAllModel>("Filter")};
    });
}

// About 150 definitions, as the larger towers have.
inline Ref<TowerModel> LargeTower(Text family, int form) {
    return Make<TowerModel>(Numbered(family, form), [&](TowerModel& tower) {
        tower.baseId = family;
        tower.tiers = {form % 6, 0, 0};
        tower.footprint = Make<CircleFootprintModel>("Footprint");
        tower.mods = Many<ApplyModModel>(10, [](int i) {
            return Make<ApplyModModel>("s", [&](ApplyModModel& m) { m.mod = Numbered("Bundle", i); });
        });
        // A shot comes to 8 definitions with its behaviors and filter, a weapon to 10, an attack
        // to 51. Three attacks, ten mods, the footprint and the tower itself make 165.
        tower.behaviors = Many<Model>(3, [](int) {
            return Make<AttackModel>("Attack", [](AttackModel& attack) {
                attack.weapons = Many<WeaponModel>(5, [](int) {
                    return Make<WeaponModel>("Weapon", [](WeaponModel& weapon) {
                        weapon.emission = Make<EmissionModel>("Emission");
                        weapon.projectile = LargeShot();
                    });
                });
            });
        });
    });
}

// About 200,000 definitions below one root.
inline Ref<TowerModel> AsLargeAsTheGame() {
    return Make<TowerModel>("root", [](TowerModel& root) {
        // 1,200 towers of 165 and the root make 198,001.
        root.behaviors = Many<Model>(1200, [](int i) { return LargeTower("Tower", i); });
    });
}

}  // namespace models
