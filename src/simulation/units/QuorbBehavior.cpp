/*
 * Shared helpers with which a unit's behaviours hurt their own unit, show effects and play sounds.
 * Hits and positions go through `quorb`, found on the same entity at initialisation, so they must
 * not be used before that.
 */
#include "simulation/units/QuorbBehavior.h"

#include "models/display/DisplayModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(QuorbBehavior)

void QuorbBehavior::OnInitialise() { quorb = entity->GetBehavior<Quorb>(); }

Tower* QuorbBehavior::TrackedTower(int id) const { return id < 0 ? nullptr : Factory().GetWithId<Tower>(id); }

// Fields not set here keep their defaults: no projectile, and damage left over goes on into the
// children. The hit may have to wait its turn, so `damageResult` need not tell of it on return.
void QuorbBehavior::Hit(float amount, const Array<Text>& types, Tower* tower,
                        const Array<Text>& ignoreImmunityForQuorbTypes) {
    quorb->Damage({.totalAmount = amount,
                   .types = types,
                   .tower = tower,
                   .ignoreImmunityForQuorbTypes = ignoreImmunityForQuorbTypes});
}

QuorbBehavior::Spot QuorbBehavior::Here(bool rotateWithQuorb) const {
    return {quorb->Position(), rotateWithQuorb ? quorb->Rotation() : 0};
}

Entity* QuorbBehavior::ShowEffect(Text asset, float seconds, const Spot& spot) {
    return Sim().SpawnEffect(
        {.asset = asset, .position = spot.position, .rotation = spot.rotation, .lifespan = seconds});
}

Text QuorbBehavior::PathOf(const AssetPathModel* asset) { return asset ? asset->assetPath : Text(); }

// Towers with the same base id share a group; without a tower it is "TowerName DoTSounds".
Text QuorbBehavior::DamageSoundGroup(int towerId) const {
    const Tower* tower = TrackedTower(towerId);
    return (tower ? tower->Definition().baseId : Text("TowerName ")) + "DoTSounds";
}

void QuorbBehavior::PlayOneOf(std::initializer_list<Text> sounds, MatchRandom& random, Text group, int groupLimit,
                              Text limitGroup, int ticks) {
    // The list must not be empty, since the drawn index is used unchecked.
    const Text sound = sounds.begin()[random.Next(static_cast<int>(sounds.size()))];
    Sim().audioLimiterManager->PlaySound({sound, group, limitGroup, groupLimit, ticks});
}

}  // namespace simulation
