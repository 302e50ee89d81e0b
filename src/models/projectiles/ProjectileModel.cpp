/*
 * Describes the shot itself, the base of its behaviours and its damage, and keeps the values that
 * a shot derives from its lists. Built works out two flags from behaviors and filters, AddBehavior
 * adds to the list and brings the derived values up to date, and UpdateCollisionPassList lists the
 * passes in which behaviours act on a hit.
 */
#include "models/projectiles/ProjectileModel.h"

#include <algorithm>

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/filters/FilterModels.h"

namespace models {

DEFINE_MODEL(ProjectileBehaviorModel, "Assets.Scripts.Models.Towers.Projectiles") {
    f.Abstract();
    FIELDS(collisionPass);
    f.Forgets({collisionPass});  // a constant of the class
    f.ComparesNot({collisionPass});
}

DEFINE_MODEL(DamageModifierModel, "Assets.Scripts.Models.Towers.Projectiles") { f.Abstract(); }

DEFINE_MODEL(ProjectileModel, "Assets.Scripts.Models.Towers.Projectiles") {
    f.Runs();
    FIELDS(display, id, maxPierce, pierce, scale, ignoreBlockers, usePointCollisionWithQuorbs,
           canCollisionBeBlockedByMapLos, filters, behaviors, collisionPasses, canCollideWithQuorbs, radius,
           vsBlockerRadius, hasDamageModifiers, dontUseCollisionChecker, checkCollisionFrames, ignoreNonTargetable,
           ignorePierceExhaustion);
    f.Children({behaviors, filters});
    f.Computes({canCollideWithQuorbs, hasDamageModifiers});
}

void ProjectileModel::StartValues() {
    display = "Projectiles/Dart";
    id = "";
    radius = 0.01f;
    vsBlockerRadius = 0.01f;
    pierce = 1;
    // No cap, so CappedPierce returns pierce as it is.
    maxPierce = -1;
    scale = 1;
}

void ProjectileModel::Built() {
    hasDamageModifiers = GetChild<DamageModifierModel>();
    // A single FilterAllModel makes this false; with no filters it is true.
    canCollideWithQuorbs =
        std::none_of(filters.begin(), filters.end(), [](FilterModel* filter) { return As<FilterAllModel>(filter); });
}

void ProjectileModel::UpdateCollisionPassList() {
    std::vector<int> passes;
    for (Model* behavior : behaviors) {
        const auto* own = As<ProjectileBehaviorModel>(behavior);
        // Each number goes in once: behaviours with passes 0, -1 and 0 give the list -1, 0.
        if (own && std::find(passes.begin(), passes.end(), own->collisionPass) == passes.end())
            passes.push_back(own->collisionPass);
    }
    std::sort(passes.begin(), passes.end());
    collisionPasses = Array<int>(static_cast<int>(passes.size()));
    std::copy(passes.begin(), passes.end(), collisionPasses.begin());
}

void ProjectileModel::AddBehavior(ProjectileBehaviorModel* behavior) {
    behaviors = AddElementToArray(behaviors, behavior);
    // Keeps a flag that is already set, as one more behaviour can't take a modifier away.
    hasDamageModifiers = hasDamageModifiers || As<DamageModifierModel>(behavior);
    // A new behaviour may bring a pass that isn't listed yet, and it would then do nothing on a
    // hit.
    UpdateCollisionPassList();
}

DEFINE_MODEL(DamageModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(damage, maxDamage, damageTypes, distributeToChildren, overrideDistributeBlocker, createPopEffect,
           ignoreImmunityForQuorbTypes);
}

}  // namespace models
