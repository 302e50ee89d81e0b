/*
 * Defines kinds of support that share one circle and differ in what their buff does to a tower.
 * The base class runs the circle and the filters, and asks a kind for its buff through
 * MakeMutator. The body given to the macro becomes that buff: it edits the models inside the
 * tower's definition in place and returns whether it changed anything. `tower` already carries
 * what other buffs did while `base` does not, so a share taken of `tower` compounds with them and
 * a share taken of `base` adds up. Some definitions give a multiplier as a whole factor and others
 * as a share to add, so read the arithmetic of a kind before changing its numbers.
 */
#include <fmt/core.h>

#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Support.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "util/Log.h"

// The kinds of support.
namespace simulation {

// ---- what they share ------------------------------------------------------------------------------------------------

// Beside the filters. A kind that has more to say overloads it for its definition.
static bool Accepts(const SupportModel&, Tower&) { return true; }

// A kind of support: the rules of its buff, then what the buff does to `tower`, of which `base` is the definition
// without any buffs. `m` is the support's definition. False when the tower stays as it was.
#define SUPPORT(Kind, ...)                                                                                          \
    class Kind final : public Support {                                                                             \
    public:                                                                                                         \
        RUNS(Kind, Support, Kind##Model)                                                                            \
                                                                                                                    \
    private:                                                                                                        \
        struct MutatorTower {                                                                                       \
            Ref<Kind##Model> definition;                                                                            \
            bool operator()(const Model& base, Model& tower) const {                                                \
                return Mutate(*definition, static_cast<const TowerModel&>(base), static_cast<TowerModel&>(tower));  \
            }                                                                                                       \
            static bool Mutate(const Kind##Model& m, const TowerModel& base, TowerModel& tower);                    \
        };                                                                                                          \
        bool Filter(Tower& candidate) override {                                                                    \
            return Support::Filter(candidate) && Accepts(Definition(), candidate);                                  \
        }                                                                                                           \
        Ref<BehaviorMutator> MakeMutator() override {                                                               \
            const Kind##Model& m = Definition();                                                                    \
            BuffRules rules{__VA_ARGS__};                                                                           \
            rules.indicator = m.GetBuffIndicatorModel();                                                            \
            return MakeBuff(rules, MutatorTower{&Definition()});                                                    \
        }                                                                                                           \
    };                                                                                                              \
    SIMULATION_CLASS(Kind)                                                                                          \
    bool Kind::MutatorTower::Mutate([[maybe_unused]] const Kind##Model& m, [[maybe_unused]] const TowerModel& base, \
                                    TowerModel& tower)

// ---- attacks --------------------------------------------------------------------------------------------------------

SUPPORT(PierceSupport, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.pierce) {
    // Descendants reach deeper than the tower's own weapons, so a shot nested inside another
    // shot's models gains too. The bonus is flat: pierce 2 with m.pierce 1 ends at 3.
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) shot.pierce += m.pierce;
    return true;
}

SUPPORT(DamageSupport, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.increase) {
    for (DamageModel& damage : tower.GetDescendants<DamageModel>()) damage.damage += m.increase;
    return true;
}

SUPPORT(DamageTypeSupport, .id = m.mutatorId, .isUnique = m.isUnique) {
    // Replaces the whole set of types and does not extend it. A damage that had two types is left
    // with the one from the support.
    for (DamageModel& damage : tower.GetDescendants<DamageModel>()) damage.damageTypes = {m.damageType};
    // Damage over time keeps a set of types of its own. Without this second pass, its ticks would
    // go on with the old types.
    for (DamageOverTimeModel& damage : tower.GetDescendants<DamageOverTimeModel>()) damage.damageTypes = {m.damageType};
    return true;
}

// The id is a constant, so all supports of this kind make their buff under one id, whatever their
// definitions say. The strength is the damage increase alone, and the pierce has no part in it.
SUPPORT(SubCommanderSupport, .id = "SubCommanderSupport", .isUnique = m.isUnique,
        .strength = static_cast<float>(m.damageIncrease)) {
    for (DamageModel& damage : tower.GetDescendants<DamageModel>())
        damage.damage += static_cast<float>(m.damageIncrease);
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) {
        shot.hasDamageModifiers = true;
        shot.pierce += static_cast<float>(m.pierceIncrease);
    }
    return true;
}

// Written out instead of using the macro, because a shared builder makes the buff, and its rules
// here carry a priority where the macro's kinds give a strength.
class RateSupport final : public Support {
public:
    RUNS(RateSupport, Support, RateSupportModel)

protected:
    Ref<BehaviorMutator> MakeMutator() override {
        const RateSupportModel& m = Definition();
        // The rules are filled by position, so their order here has to match the order of the
        // fields.
        return RateSupportMutator({m.mutatorId, m.isUnique, m.priority, m.GetBuffIndicatorModel()}, m.multiplier);
    }
};
SIMULATION_CLASS(RateSupport)

SUPPORT(RateSupportExplosive, .id = m.mutatorId, .isUnique = m.isUnique, .strength = -m.multiplier) {
    // A weapon's rate is the time between shots, so a multiplier below 1 makes it fire faster.
    // That is why the strength is negated: 0.8 gives -0.8, which is higher than the -0.9 of the
    // weaker 0.9.
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate * m.multiplier);
    return true;
}

SUPPORT(RateSupportBombExpert, .id = "RateSupportBombExpert", .isUnique = m.isUnique, .strength = m.rangeMultiplier) {
    AddShareOfRange(base, tower, m.rangeMultiplier);
    // The multiplier is a share to add: pierce 4 with 0.5 ends at 6, and with 0 it stays at 4.
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>())
        shot.pierce += shot.pierce * m.pierceMultiplier;
    return true;
}

SUPPORT(ProjectileRadiusSupport, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.multiplier) {
    constexpr float kMaxValue = 999999;
    // The list is tested when the buff is applied and not when the circle accepts the tower. A
    // tower that is not on it can therefore hold the buff and still stay as it was.
    if (!m.filterTowers.Contains(tower.baseId)) return false;
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) {
        // The multiplier is a whole factor here: radius 8 with 1.5 becomes 12.
        shot.radius *= m.multiplier;
        // A product above the cap, or below zero, ends at the cap. A radius of 600000 doubled
        // gives 999999 and not 1200000.
        if (shot.radius > kMaxValue || shot.radius < 0) shot.radius = kMaxValue;
    }
    return true;
}

// The multiplier is a share to add: speed 200 with 0.25 becomes 250. Straight flight and following
// a path are separate models, so each has its own loop, and a shot moved by neither keeps its
// speed.
SUPPORT(ProjectileSpeedSupport, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.multiplier) {
    for (TravelStraitModel& way : tower.GetDescendants<TravelStraitModel>())
        way.SetSpeed(way.speed + way.speed * m.multiplier);
    for (FollowPathModel& way : tower.GetDescendants<FollowPathModel>())
        way.SetSpeed(way.speed + way.speed * m.multiplier);
    return true;
}

// ---- range and sight ------------------------------------------------------------------------------------------------

// Straight shots last longer, so that they reach as far as the tower now does.
static void RaiseRange(const RangeSupportModel& m, const AttackModel& unbuffed, AttackModel& attack) {
    // Null when nothing in the attack flies straight, and then only the range grows. One flight is
    // taken, even if the attack holds several.
    auto* flight = attack.GetDescendant<TravelStraitModel>();
    if (m.multiplier != 0) {
        // The share is of the unbuffed range, so supports add up and do not compound. An unbuffed
        // 40 with 0.1 and 0.2 gains 4 and 8 and ends at 52, not at 52.8.
        attack.range += m.multiplier * unbuffed.range;
        const auto* unbuffedFlight = unbuffed.GetDescendant<TravelStraitModel>();
        // The lifespan grows by the same share, again of the unbuffed value. Distance is speed
        // times lifespan, so at the same speed the reach keeps step with the range.
        if (flight && unbuffedFlight) flight->SetLifespan(flight->lifespan + unbuffedFlight->lifespan * m.multiplier);
        return;
    }
    attack.range += m.additive;
    if (!flight) return;
    // A shot needs range / speed to get to the edge. A raised range of 60 at speed 300 needs 0.2,
    // so a lifespan of 0.15 lacks 0.05, and that is added. A shot that already lasts longer is not
    // shortened.
    const float missing = attack.range / flight->speed - flight->lifespan;
    if (missing > 0) flight->SetLifespan(flight->lifespan + missing);
}

// A multiplier other than zero wins over the additive. The strength, the tower's range and
// RaiseRange each make this choice, so they must be changed together.
SUPPORT(RangeSupport, .id = m.mutatorId, .isUnique = m.isUnique,
        .strength = m.multiplier != 0 ? m.multiplier : m.additive) {
    tower.range += m.multiplier != 0 ? m.multiplier * base.range : m.additive;
    for (AttackModel& attack : tower.GetDescendants<AttackModel>()) {
        // An attack may have no counterpart in the unbuffed definition, for example when another
        // buff added it. It then keeps its range, and only the log tells of it.
        if (const AttackModel* unbuffed = SameAttack(base, attack)) RaiseRange(m, *unbuffed, attack);
        else LogError(fmt::format("RangeSupport could not find attack: {}", attack.name));
    }
    return true;
}

SUPPORT(VisibilitySupport, .id = m.mutatorId, .isUnique = m.isUnique) {
    // The filter stays in its place and is only made inactive, so the arrays that hold it need no
    // rebuilding.
    for (FilterInvisibleModel& filter : tower.GetDescendants<FilterInvisibleModel>()) filter.isActive = false;
    return true;
}

static bool Accepts(const SupportRemoveFilterOutTagModel& m, Tower&) {
    return m.removeScriptWithSupportMutatorId != "";
}

// Takes out the tag filters that name this support's id among those that disable them. It looks in
// three places: the effects put on quorbs, the filters of projectiles and the filters of attacks.
SUPPORT(SupportRemoveFilterOutTag, .id = m.mutatorId) {
    bool isChanged = false;
    const auto isSwitchedOff = [&](const FilterModel* filter) {
        const auto* byTag = models::As<FilterOutTagModel>(filter);
        return byTag && byTag->disableWhenSupportMutatorIDs.Contains(m.removeScriptWithSupportMutatorId);
    };
    const auto removeFrom = [&](Array<FilterModel>& filters) {
        // Without leaves the source as it is and gives a new array. Equal lengths mean that
        // nothing matched, and then the array is kept and no change is reported.
        const auto kept = filters.Without(isSwitchedOff);
        if (kept.Length() == filters.Length()) return;
        filters = kept;
        isChanged = true;
    };
    for (AddBehaviorToQuorbModel& effect : tower.GetDescendants<AddBehaviorToQuorbModel>()) {
        if (!effect.filters) continue;
        // An effect has a single filter beside its array, and the tag filter may sit in either, so
        // both are looked at.
        if (isSwitchedOff(effect.filter.Get())) {
            effect.filter = nullptr;
            isChanged = true;
        }
        removeFrom(effect.filters);
    }
    for (ProjectileFilterModel& filter : tower.GetDescendants<ProjectileFilterModel>()) removeFrom(filter.filters);
    for (AttackFilterModel& filter : tower.GetDescendants<AttackFilterModel>()) removeFrom(filter.filters);
    return isChanged;
}

// Its definition builds the buff, one for all supports that share it.
class TargetSupplierSupport final : public Support {
public:
    RUNS(TargetSupplierSupport, Support, TargetSupplierSupportModel)

protected:
    // The Ref points at the definition's own mutator, so nothing may be set on it for the sake of
    // one support.
    Ref<BehaviorMutator> MakeMutator() override { return Ref<BehaviorMutator>(&Definition().Mutator()); }
};
SIMULATION_CLASS(TargetSupplierSupport)

// ---- abilities, heroes, income --------------------------------------------------------------------------------------

static bool Accepts(const AbilityCooldownScaleSupportModel& m, Tower& tower) {
    // With affectsOnlyWater set, a water tower passes at once, and an amphibious one passes only
    // if the area under it is water at that moment. The map is asked last, and for amphibious
    // towers only.
    const TowerModel& definition = tower.Definition();
    return !m.affectsOnlyWater || definition.IsWaterBased() ||
           (definition.IsAmphibiousBased() &&
            tower.Sim().map->GetAreaAt(tower.Position().ToVector2()) == AreaType::water);
}

SUPPORT(AbilityCooldownScaleSupport, .id = m.name, .isUnique = m.isUnique, .strength = m.abilityCooldownSpeedScale) {
    bool hasAbility = false;
    for (AbilityModel& ability : tower.GetDescendants<AbilityModel>()) {
        // Only the part above 1 is added, so supports add up: 1.2 and 1.1 take a scale of 1 to
        // 1.3, not to 1.32.
        ability.SetCooldownSpeedScale(ability.cooldownSpeedScale + (m.abilityCooldownSpeedScale - 1));
        hasAbility = true;
    }
    // A tower without abilities is reported as unchanged.
    return hasAbility;
}

SUPPORT(HeroXpScaleSupport, .id = "HeroXpScaleSupport", .isUnique = m.isUnique, .strength = m.heroXpScale) {
    auto* hero = tower.GetChild<HeroModel>();
    // Adds the part above 1, as with the cooldowns: two supports of 1.5 take a scale of 1 to 2,
    // not to 2.25.
    if (hero) hero->xpScale += m.heroXpScale - 1;
    return hero;
}

SUPPORT(MelonCashIncreaseSupport, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.multiplier) {
    // All three paths must reach their minimum. Tiers 2, 0, 3 pass minimums of 2, 0, 0 but fail 2,
    // 1, 0. The test sits here because the circle judges a tower only once, while its tiers can
    // still rise afterwards.
    const bool hasTiers = TierOf(tower, 0) >= m.firstPathTier && TierOf(tower, 1) >= m.secondPathTier &&
                          TierOf(tower, 2) >= m.thirdPathTier;
    if (m.useTiers && !hasTiers) return true;
    for (CashModel& cash : tower.GetDescendants<CashModel>()) {
        // Both ends grow by the same share, so the spread grows with them: 20 to 40 with 0.25
        // becomes 25 to 50.
        cash.minimum += cash.minimum * m.multiplier;
        cash.maximum += cash.maximum * m.multiplier;
    }
    return true;
}

// ---- the tower itself -----------------------------------------------------------------------------------------------

SUPPORT(AddBehaviorToTowerSupport, .id = m.mutationId) {
    tower.Append(tower.behaviors, m.behaviors);
    return true;
}

SUPPORT(FootprintZone, .id = m.mutatorId, .isUnique = m.isUnique, .strength = m.footprintReduction) {
    // The square is stored beside the radius and has to follow it. A reduction of 0.25 takes
    // radius 8 to 6, and the square from 64 to 36.
    tower.radius -= tower.radius * m.footprintReduction;
    tower.radiusSquared = tower.radius * tower.radius;
    for (Model* behavior : tower.behaviors) {
        // A rectangular footprint has widths of its own, which the radius does not touch. They
        // shrink by the same share: 20 with 0.25 becomes 15.
        auto* footprint = models::As<RectangleFootprintModel>(behavior);
        if (!footprint) continue;
        footprint->xWidth -= footprint->xWidth * m.footprintReduction;
        footprint->yWidth -= footprint->yWidth * m.footprintReduction;
    }
    return true;
}

// A circle with filters, and no buff.
class SupportTowerPlacementZone final : public Support {
public:
    // MakeMutator stays as the base has it and returns null, so what is left to use is the test of
    // a place and the test of a tower's definition.
    RUNS(SupportTowerPlacementZone, Support, SupportTowerPlacementZoneModel)
};
SIMULATION_CLASS(SupportTowerPlacementZone)

}  // namespace simulation
