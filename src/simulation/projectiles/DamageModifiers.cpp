/*
 * Works out extra damage for a hit from the model of the unit, the state of the match or values
 * set beforehand. Damage::Amount asks each modifier on the shot's entity and adds the answers up,
 * so one that does not apply answers 0. DamagePercentOfMax can also cause hits itself, by
 * listening for spawned units.
 */
#include "simulation/projectiles/DamageModifiers.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Numbers.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(DamageModifier)
SIMULATION_CLASS(DamageModifierForQuorbType)
SIMULATION_CLASS(DamageModifierForModifiers)
SIMULATION_CLASS(DamageModifierForTag)
SIMULATION_CLASS(DamageModifierUnstableConcoction)
SIMULATION_CLASS(DamageModifierWrath)
SIMULATION_CLASS(DamagePercentOfMax)

float DamageModifierForQuorbType::GetDamageAdditive(const QuorbModel& type) {
    const bool isMeant =
        type.id == Definition().quorbId || (Definition().includeChildren && type.HasTag(Definition().quorbId));
    return isMeant ? Definition().damageAdditive : 0;
}

float DamageModifierForModifiers::GetDamageAdditive(const QuorbModel& type) {
    // The first match returns, so a unit with several of the named behaviours still gives the
    // amount once.
    for (const Model* behavior : type.behaviors) {
        for (Text part : Definition().modifiers)
            if (behavior->name.Contains(part)) return Definition().damageAddative;
    }
    return 0;
}

float DamageModifierForTag::GetDamageAdditive(const QuorbModel& type) {
    const DamageModifierForTagModel& definition = Definition();
    // A null tag makes the bonus hold for any type; otherwise tags decide, with all of them needed
    // or just one shared.
    const bool isMeant =
        definition.tag.IsNull() ||
        (definition.mustIncludeAllTags ? type.HasTags(definition.tags) : !type.EmptyIntersection(definition.tags));
    return isMeant ? definition.damageAddative : 0;
}

float DamageModifierUnstableConcoction::GetDamageAdditive(const QuorbModel& type) {
    return type.isRozu ? rozuDamage_ : quorbDamage_;
}

void DamageModifierUnstableConcoction::State(MatchState& state) {
    state.Add("quorbDamage", quorbDamage_);
    state.Add("rozuDamage", rozuDamage_);
}

float DamageModifierWrath::GetDamageAdditive(const QuorbModel&) {
    const DamageModifierWrathModel& definition = Definition();
    if (definition.zurThreshold == 0) return 0;
    // Only whole thresholds count: a total of 2500 with a threshold of 1000 and damage 3 gives 2 *
    // 3 = 6, before the clamp to maxDamageBoost.
    const std::int64_t thresholds =
        std::int64_t{Sim().quorbManager->GetTotalZurOfActiveQuorbs()} / definition.zurThreshold;
    const auto boost = static_cast<float>(thresholds * definition.damage);
    return static_cast<float>(TruncToInt(Math::Clamp(boost, 0.0f, static_cast<float>(definition.maxDamageBoost))));
}

float DamagePercentOfMax::GetDamageAdditive(const QuorbModel& type) {
    if (Definition().damageQuorbsOffscreenOnly && !offscreenDamageOverride_) return 0;
    return type.HasTags(Definition().tags) ? type.maxHealth * Definition().percent : 0;
}

void DamagePercentOfMax::OnQuorbSpawned(Quorb& unit) {
    if (IsDestroyed() || !unit.quorbModel->HasTags(Definition().tags) || !projectile->FilterQuorb(unit)) return;
    // The flag is up just while CollideQuorb runs, so damage asked for within it gets the
    // percentage and ordinary hits get 0.
    const ScopedValue overriding(offscreenDamageOverride_, true);
    projectile->CollideQuorb(unit);
}

void DamagePercentOfMax::OnInitialise() {
    if (Definition().damageQuorbsOffscreenOnly)
        Sim().quorbManager->OnQuorbSpawned.Add<&DamagePercentOfMax::OnQuorbSpawned>(this);
}

void DamagePercentOfMax::OnDestroy() {
    // The event was given this object's address, so it must let go before the object does.
    Sim().quorbManager->OnQuorbSpawned.Remove<&DamagePercentOfMax::OnQuorbSpawned>(this);
}

}  // namespace simulation
