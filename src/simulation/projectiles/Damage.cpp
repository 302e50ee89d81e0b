/*
 * Takes health from units that a shot hits or, for one class, from those around it when it
 * expires. Damage works out an amount per hit, adding what the DamageModifier behaviours on the
 * same entity give, and DamageInRingRadius filters hits before it passes them on.
 * DamageStrongestEvenly gathers its units first and then spends a budget on them in passes, each
 * of which handles one tier of danger.
 */
#include "simulation/projectiles/Damage.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/DamageModifiers.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(Damage)
SIMULATION_CLASS(DamageInRingRadius)
SIMULATION_CLASS(DamageStrongestEvenly)

// Only shots with damage modifiers have their damage capped.
float Damage::Amount(Quorb& unit) {
    const DamageModel& definition = Definition();
    if (!projectile->Definition().hasDamageModifiers) return definition.damage;
    // With damage 2, maxDamage 4, a modifier of 3 under the cap and one of 4 over it, the result
    // is 4 + Min(3 + 2, 4) = 8. A maxDamage of 0 or less sets no cap.
    float capped = 0, uncapped = 0;
    entity->ForEachBehavior<DamageModifier>([&](DamageModifier& modifier) {
        const float more = modifier.GetDamageAdditive(*unit.quorbModel);
        (modifier.GetMaxDamageOverride() ? uncapped : capped) += more;
    });
    capped += definition.damage;
    if (definition.maxDamage > 0) capped = Min(capped, definition.maxDamage);
    return uncapped + capped;
}

void Damage::Collide(Quorb& unit) {
    const DamageModel& definition = Definition();
    unit.Damage({
        .totalAmount = Amount(unit),
        .types = definition.damageTypes,
        .projectile = projectile,
        .distributeToChildren = definition.distributeToChildren,
        .overrideDistributeBlocker = definition.overrideDistributeBlocker,
        .createEffect = definition.createPopEffect,
        .tower = projectile->EmittedBy(),
        .ignoreImmunityForQuorbTypes = definition.ignoreImmunityForQuorbTypes,
        .ignoreNonTargetable = projectile->Definition().ignoreNonTargetable,
    });
}

void DamageInRingRadius::Collide(Quorb& unit) {
    // innerRingRadius is a share of the radius: with 0.5 and a radius of 20, units nearer than 10
    // are spared and one at exactly 10 is hit.
    if (unit.Position().Distance(projectile->Position()) < projectile->Radius() * Definition().innerRingRadius) return;
    Damage::Collide(unit);
}

static float Danger(const Quorb* unit) { return unit->quorbModel->danger; }

static void SortByDanger(SizedList<Quorb*>& units) {
    for (int i = 1; i < units.Count(); ++i) {
        if (!(Danger(units[i - 1]) < Danger(units[i]))) continue;
        return units.Sort([](const Quorb* a, const Quorb* b) {
            return Danger(a) < Danger(b) ? 1 : Danger(a) > Danger(b) ? -1 : 0;
        });
    }
}

// Tier by tier of equal danger. What is left after the first pass over a tier is lost: the tiers below, and what came
// out of the first, share a budget of their own.
void DamageStrongestEvenly::ApplyDamage() {
    static constexpr float kBudgetForChildren = 4000;
    TargetQuery query;
    query.range = projectile->Definition().radius;
    query.targetType = TargetType::strong;
    query.position = projectile->Position();
    const ScratchList<Quorb*> units;
    Sim().quorbManager->GetTargets(query, TruncToInt(projectile->Definition().pierce), [&](Quorb& unit) {
        units->Add(&unit);
        return false;
    });

    if (Definition().damage <= 0 || units->IsEmpty() || StrikeTier(*units, Definition().damage) <= 0) return;
    float budget = Definition().maxDamageToChildren > 0 ? Definition().maxDamageToChildren : kBudgetForChildren;
    while (budget > 0 && !units->IsEmpty()) budget = StrikeTier(*units, budget);
}

// One pass over the most dangerous. Those that pop leave the list; what comes out of a survivor joins it.
float DamageStrongestEvenly::StrikeTier(SizedList<Quorb*>& units, float budget) {
    SortByDanger(units);
    // The list must not be empty. Dangers are compared as whole numbers, so 2.1 and 2.9 are one
    // tier.
    const int tier = TruncToInt(Danger(units[0]));
    for (int i = 0; i < units.Count() && budget > 0;) {
        Quorb& unit = *units[i];
        const ScratchList<Quorb*> newQuorbs;
        if (!unit.IsDestroyed() && TruncToInt(Danger(&unit)) == tier) {
            // Never more than the unit's health, so the rest goes to the next: a budget of 10
            // against healths of 6 and 7 gives 6 and 4.
            const float amount = Min(budget, unit.health);
            Strike(unit, amount, *newQuorbs);
            budget -= amount;
        }
        if (unit.IsDestroyed()) {
            units.RemoveAt(i);
        } else {
            // The newcomers go in front of the survivor and the index skips both, so none of them
            // is struck in this pass.
            units.InsertRange(i, *newQuorbs);
            i += newQuorbs->Count() + 1;
        }
    }
    return budget;
}

void DamageStrongestEvenly::Strike(Quorb& unit, float amount, SizedList<Quorb*>& newQuorbs) {
    const ScratchList<Handle<RootObject>> created;
    // The sampling must enclose the Damage call, as it is how the units that come out of the hit
    // are told from the rest.
    Factory().SampleCreated<Quorb>(*created);
    unit.Damage(
        {.totalAmount = amount, .types = Quorb::DamageListNormal(), .projectile = projectile, .createEffect = false});
    Factory().EndSampleCreated<Quorb>(*created);
    for (const Handle<RootObject>& child : *created) newQuorbs.Add(static_cast<Quorb*>(child.Raw()));
}

}  // namespace simulation
