#include "simulation/projectiles/Damage.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Numbers.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(Damage)
SIMULATION_CLASS(DamageInRingRadius)
SIMULATION_CLASS(DamageStrongestEvenly)
SIMULATION_CLASS(DamageModifier)
SIMULATION_CLASS(DamageModifierForQuorbType)
SIMULATION_CLASS(DamageModifierForModifiers)
SIMULATION_CLASS(DamageModifierForTag)
SIMULATION_CLASS(DamageModifierUnstableConcoction)
SIMULATION_CLASS(DamageModifierWrath)
SIMULATION_CLASS(DamagePercentOfMax)

// The cap holds only for shots that have modifiers.
float Damage::Amount(Quorb& unit) {
    const DamageModel& definition = Definition();
    if (!projectile->Definition().hasDamageModifiers) return definition.damage;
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
    if (unit.Position().Distance(projectile->Position()) < projectile->radius * Definition().innerRingRadius) return;
    Damage::Collide(unit);
}

// ---- what some units take beyond that ---------------------------------------------------------------------------------------------

float DamageModifierForQuorbType::GetDamageAdditive(const QuorbModel& type) {
    const bool isMeant = type.id == Definition().quorbId || (Definition().includeChildren && type.HasTag(Definition().quorbId));
    return isMeant ? Definition().damageAdditive : 0;
}

float DamageModifierForModifiers::GetDamageAdditive(const QuorbModel& type) {
    for (const Model* behavior : type.behaviors) {
        for (Text part : Definition().modifiers) if (behavior->name.Contains(part)) return Definition().damageAddative;
    }
    return 0;
}

float DamageModifierForTag::GetDamageAdditive(const QuorbModel& type) {
    const DamageModifierForTagModel& definition = Definition();
    const bool isMeant = definition.tag.IsNull() || (definition.mustIncludeAllTags ? type.HasTags(definition.tags) : !type.EmptyIntersection(definition.tags));
    return isMeant ? definition.damageAddative : 0;
}

float DamageModifierUnstableConcoction::GetDamageAdditive(const QuorbModel& type) { return type.isRozu ? rozuDamage_ : quorbDamage_; }

void DamageModifierUnstableConcoction::State(MatchState& state) {
    state.Add("quorbDamage", quorbDamage_);
    state.Add("rozuDamage", rozuDamage_);
}

float DamageModifierWrath::GetDamageAdditive(const QuorbModel&) {
    const DamageModifierWrathModel& definition = Definition();
    if (definition.zurThreshold == 0) return 0;
    const std::int64_t thresholds = std::int64_t{Sim().quorbManager->GetTotalZurOfActiveQuorbs()} / definition.zurThreshold;
    const auto boost = static_cast<float>(thresholds * definition.damage);
    return static_cast<float>(TruncToInt(Math::Clamp(boost, 0.0f, static_cast<float>(definition.maxDamageBoost))));
}

float DamagePercentOfMax::GetDamageAdditive(const QuorbModel& type) {
    if (Definition().damageQuorbsOffscreenOnly && !offscreenDamageOverride_) return 0;
    return type.HasTags(Definition().tags) ? type.maxHealth * Definition().percent : 0;
}

void DamagePercentOfMax::OnQuorbSpawned(Quorb& unit) {
    if (IsDestroyed() || !unit.quorbModel->HasTags(Definition().tags) || !projectile->FilterQuorb(unit)) return;
    const ScopedValue overriding(offscreenDamageOverride_, true);
    projectile->CollideQuorb(unit);
}

void DamagePercentOfMax::OnInitialise() {
    if (Definition().damageQuorbsOffscreenOnly) Sim().quorbManager->OnQuorbSpawned.Add(Bind<&DamagePercentOfMax::OnQuorbSpawned>(this));
}

void DamagePercentOfMax::OnDestroy() { Sim().quorbManager->OnQuorbSpawned.Remove(Bind<&DamagePercentOfMax::OnQuorbSpawned>(this)); }

// ---- one budget for many ----------------------------------------------------------------------------------------------------------

static float Danger(const Quorb* unit) { return unit->quorbModel->danger; }

static void SortByDanger(SizedList<Quorb*>& units) {
    for (int i = 1; i < units.Count(); ++i) {
        if (!(Danger(units[i - 1]) < Danger(units[i]))) continue;
        return units.Sort([](const Quorb* a, const Quorb* b) { return Danger(a) < Danger(b) ? 1 : Danger(a) > Danger(b) ? -1 : 0; });
    }
}

// Tier by tier of equal danger. What is left after the first pass over a tier is lost: the tiers below, and what came out of the
// first, share a budget of their own.
void DamageStrongestEvenly::Expired() {
    static constexpr float kBudgetForChildren = 4000;
    TargetQuery query;
    query.range = projectile->Definition().radius;
    query.targetType = TargetType::strong;
    query.position = projectile->Position();
    const ScratchList<Quorb*> units;
    Sim().quorbManager->GetTargets(query, TruncToInt(projectile->Definition().pierce), [&](Quorb& unit) { units->Add(&unit); return false; });

    float budget = Definition().damage;
    bool isFirstPass = true;
    while (budget > 0 && !units->IsEmpty()) {
        SortByDanger(*units);
        const int tier = TruncToInt(Danger((*units)[0]));
        for (int i = 0; i < units->Count();) {
            Quorb* unit = (*units)[i];
            if (unit->IsDestroyed()) {
                units->RemoveAt(i);
                continue;
            }
            if (TruncToInt(Danger(unit)) != tier) {
                ++i;
                continue;
            }
            const float amount = Min(budget, unit->health);
            const ScratchList<RootObject*> created;
            Factory().SampleCreated<Quorb>(*created);
            unit->Damage({.totalAmount = amount, .types = Quorb::DamageListNormal(), .projectile = projectile, .createEffect = false});
            Factory().EndSampleCreated(*created);
            budget -= amount;
            if (budget <= 0) return;
            if (unit->IsDestroyed()) {
                units->RemoveAt(i);
                continue;
            }
            const ScratchList<Quorb*> children;
            for (RootObject* child : *created) children->Add(static_cast<Quorb*>(child));
            units->InsertRange(i, *children);
            i += children->Count() + 1;
        }
        if (isFirstPass) budget = Definition().maxDamageToChildren > 0 ? Definition().maxDamageToChildren : kBudgetForChildren;
        isFirstPass = false;
    }
}

}  // namespace simulation
