#pragma once

// Where stored files say that a class lives, for the families that spread over several sources.
namespace models {

constexpr const char* kWeaponBehaviors = "Assets.Scripts.Models.Towers.Weapons.Behaviors";
constexpr const char* kAttackBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors";
constexpr const char* kProjectileBehaviors = "Assets.Scripts.Models.Towers.Projectiles.Behaviors";

}  // namespace models
