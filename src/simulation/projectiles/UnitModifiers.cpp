/*
 * Changes the units that a shot hits, beyond plain damage. In most classes Collide checks its
 * filters and then puts a mutator from the definition on the unit, for a number of ticks, of
 * layers, or both. A second group acts at once: it swaps the unit's model for one with fewer
 * modifiers, deals damage, or refreshes and removes mutators that are already there. The last
 * class changes the shot itself, giving it a second life as a pool when it hit nothing.
 */
#include "simulation/projectiles/UnitModifiers.h"

#include <fmt/core.h>

#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "simulation/units/QuorbManager.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(AddBehaviorToQuorb)
SIMULATION_CLASS(AddDamageImmunityToQuorb)
SIMULATION_CLASS(AddTagToQuorb)
SIMULATION_CLASS(DistributeToChildrenQuorbModifier)
SIMULATION_CLASS(DistributeToChildrenSet)
SIMULATION_CLASS(IncreaseQuorbWorth)
SIMULATION_CLASS(IncreaseQuorbWorthWithTier)
SIMULATION_CLASS(ModifyQuorbImmunity)
SIMULATION_CLASS(RemoveDamageTypeModifier)
SIMULATION_CLASS(StripChildren)
SIMULATION_CLASS(DelayQuorbChildrenSpawning)
SIMULATION_CLASS(RemoveQuorbModifiers)
SIMULATION_CLASS(MorphQuorb)
SIMULATION_CLASS(RefreshMutatorsOnQuorb)
SIMULATION_CLASS(RemoveMutatorsFromQuorb)
SIMULATION_CLASS(BigSqueezeFortifiedEffect)
SIMULATION_CLASS(AcidPool)

// On an entity of its own, which dies with the owner.
static Filter* CreateFilter(RootBehavior& owner, FilterModel* definition) {
    // No definition gives no filter, which the callers take as leave to hit every unit.
    return definition ? As<Filter>(owner.CreateDependant<Entity>().AddBehaviorFromModel(*definition)) : nullptr;
}

// ---- for a while ----------------------------------------------------------------------------------------------------

void AddBehaviorToQuorb::OnInitialise() {
    quorbFilter_ = CreateFilter(*this, Definition().filter.Get());
    CreateFilters();
}

void AddBehaviorToQuorb::OnUpdatedModel() {
    // Each filter lives on an entity of its own, so clearing the list alone would leave the old
    // ones alive until the owner dies.
    for (Filter* filter : quorbFilters_) filter->entity->Destroy();
    quorbFilters_.Clear();
    CreateFilters();
}

void AddBehaviorToQuorb::CreateFilters() {
    for (FilterModel* definition : Definition().filters)
        if (Filter* filter = CreateFilter(*this, definition)) quorbFilters_.Add(filter);
}

void AddBehaviorToQuorb::Collide(Quorb& unit) {
    AddBehaviorToQuorbModel& definition = Definition();
    // The single filter and all filters in the list have to agree; an empty list agrees to
    // everything.
    if (quorbFilter_ && !quorbFilter_->FilterQuorb(unit, projectile)) return;
    if (!AllOf(quorbFilters_, [&](Filter& filter) { return filter.FilterQuorb(unit, projectile); })) return;
    if (definition.applyOnlyIfDamaged) {
        // Asks whether the damage of this shot could hurt the unit, not whether it has done so. A
        // shot without a damage behavior passes.
        const auto* damage = entity->GetBehavior<Damage>();
        if (damage && !unit.CanDamageHurtQuorb(damage->Definition())) return;
    }
    const Ref<AddBehaviorToQuorbModel::Mutator> mutator = definition.GetMutatorForTower(projectile->EmittedByTowerId());
    unit.AddMutatorForNumLayers(*mutator, definition.lifespanFrames, definition.layers, true, true,
                                definition.cascadeMutators);
}

void AddDamageImmunityToQuorb::OnInitialise() { quorbFilter_ = CreateFilter(*this, Definition().filter.Get()); }

void AddDamageImmunityToQuorb::Collide(Quorb& unit) {
    const AddDamageImmunityToQuorbModel& definition = Definition();
    if (quorbFilter_ && !quorbFilter_->FilterQuorb(unit, projectile)) return;
    unit.AddMutatorForNumLayers(*definition.mutator, definition.lifespanFrames, definition.layers, true, true,
                                definition.cascadeMutators);
}

void AddTagToQuorb::Collide(Quorb& unit) {
    unit.AddMutatorForNumLayers(Definition().GetMutator(), Definition().lifespanFrames, Definition().layers);
}

// Lasts one tick: long enough for the damage of the same hit.
void DistributeToChildrenQuorbModifier::Collide(Quorb& unit) {
    // Without a tag in the definition every unit qualifies; otherwise the unit's tags are compared
    // with the list.
    if (Definition().quorbTag.IsNullOrEmpty() || unit.HasTags(Definition().quorbTags))
        unit.AddMutatorForNumLayers(Definition().GetMutator(), 1, 1);
}

void DistributeToChildrenSet::Collide(Quorb& unit) {
    unit.AddMutatorForNumLayers(Definition().GetMutator(), -1, Definition().layers);
}

void IncreaseQuorbWorth::OnInitialise() { quorbFilter_ = CreateFilter(*this, Definition().filter.Get()); }

void IncreaseQuorbWorth::Collide(Quorb& unit) {
    if (quorbFilter_ && !quorbFilter_->FilterQuorb(unit, projectile)) return;
    // A unit that can grow back counts as regrown when it stands above the lowest layer it has
    // been down to, for example on layer 5 after having been on layer 2. Under a tag filter such a
    // unit gets no extra worth, so the same layers do not pay more again. With another filter, or
    // none, it still does.
    const bool hasRegrown = unit.quorbModel->isGrow && unit.lowestLayerNumber < unit.quorbModel->layerNumber;
    if (hasRegrown && quorbFilter_ && quorbFilter_->Is<FilterWithTag>()) return;
    unit.AddMutatorForNumLayers(Definition().Mutator(), -1, Definition().charges);
}

void IncreaseQuorbWorthWithTier::Collide(Quorb& unit) { unit.AddMutatorForNumLayers(Definition().Mutator(), -1, 1); }

void ModifyQuorbImmunity::Collide(Quorb& unit) {
    unit.AddMutator(Definition().Mutator(), {.time = Definition().lifespanFrames, .useRoundTime = true});
}

void RemoveDamageTypeModifier::Collide(Quorb& unit) {
    unit.AddMutator(Definition().Mutator(), {.time = Definition().lifespanFrames, .useRoundTime = true});
}

void StripChildren::Collide(Quorb& unit) { unit.AddMutator(Definition().Mutator(), {.useRoundTime = true}); }

// Works on the changed copy of the unit's model: the displays are switched off and the unit cannot
// be hurt for as long as the mutator is on. The cast relies on this mutator being given to units
// and nothing else.
static Ref<BehaviorMutator> HidingMutator(Text id) {
    return MakeBuff({.id = id}, [](const Model&, Model& changed) {
        auto& type = static_cast<QuorbModel&>(changed);
        type.behaviors =
            AddElementToArray(type.behaviors, Make<DisableDisplaysOnQuorbModel>("TamGrubsBigSqueezeInvisibleQuorbs"));
        type.isInvulnerable = true;
        return true;
    });
}

// Puts the unit there, and after so many ticks back on its track.
static Ref<BehaviorMutator> WindMutator(Vector3 location, int delay) {
    static const Text kId = "TamGrubsBigSqueezeWind";
    // Built once, outside the function below, so that each run of the mutator appends the same
    // model with the place and delay fixed at the hit.
    const Ref<Model> way = Make<TamGrubsBigSqueezeWindModel>(kId, [&](TamGrubsBigSqueezeWindModel& m) {
        m.startLocation = location;
        m.framesToWait = delay;
        m.mutatorId = kId;
    });
    return MakeBuff({.id = kId}, [way](const Model&, Model& changed) {
        auto& type = static_cast<QuorbModel&>(changed);
        type.behaviors = AddElementToArray(type.behaviors, way);
        return true;
    });
}

// Two mutators work together here. The first hides the unit and covers practically every layer
// below it, so that children coming out meanwhile are hidden as well. The second, for one layer,
// holds the unit at the place the shot was emitted from. Both get the same delay, so a change to
// one has to be made to the other.
void DelayQuorbChildrenSpawning::Collide(Quorb& unit) {
    static constexpr int kAllLayers = 999999999;
    const int delay = Definition().lifespanFrames;
    const Vector3 location = projectile->emittedFrom;
    unit.AddMutatorForNumLayers(*HidingMutator(Definition().name), delay, kAllLayers);
    unit.AddMutatorForNumLayers(*WindMutator(location, delay), -1, 1);
}

// ---- at once --------------------------------------------------------------------------------------------------------

static Text Without(Text id, std::string_view part) {
    // Cuts out the first match and starts over on the joined rest, until none is left. This also
    // catches a match that the cut itself creates: "ab" taken from "aabbc" leaves "abc", then "c".
    // The part must not be empty, since an empty one is found every time and the recursion would
    // not end.
    const std::string_view whole = id.View();
    const std::size_t at = whole.find(part);
    return at == whole.npos ? id : Without(Text(whole.substr(0, at)) + whole.substr(at + part.size()), part);
}

// The same unit without some of what its id says. Answers whether that made a difference.
static bool Cleanse(Quorb& unit, bool camo, bool regrow, bool fortified) {
    Text id = unit.quorbModel->id;
    if (camo) id = Without(id, Constants::camo);
    if (regrow) id = Without(id, Constants::regrow);
    if (fortified) id = Without(id, Constants::fortified);
    // Nothing to remove counts as no difference, and the model is not set again.
    if (unit.quorbModel->id == id) return false;
    QuorbModel* cleansed = unit.Sim().model->quorbsByName.Find(id);
    // Not every shortened id needs to have a model. The unit then keeps the one it has, with all
    // its modifiers.
    if (!cleansed) {
        unit.Sim().logOnce.Warning(fmt::format("unit {}: there is no {}", unit.quorbModel->id.View(), id.View()));
        return false;
    }
    unit.UpdateRootModel(*cleansed);
    return true;
}

// Decides in order: the name lists, which count for a modded definition alone, then the excluded
// tags, then whether the shot could hurt the unit. The blacklist beats the whitelist, and an empty
// whitelist admits everyone. Names match by part, so a listed word anywhere in the name is enough.
bool RemoveQuorbModifiers::IsMeant(Quorb& unit) const {
    const RemoveQuorbModifiersModel& definition = Definition();
    const auto isListed = [&](const List<Text>& parts) {
        for (Text part : parts)
            if (unit.quorbModel->name.Contains(part)) return true;
        return false;
    };
    if (definition.hasBeenModded) {
        if (isListed(definition.blacklistTagModFilter)) return false;
        if (definition.whitelistTagModFilter.Count() > 0 && !isListed(definition.whitelistTagModFilter)) return false;
    }
    if (!unit.quorbModel->EmptyIntersection(definition.quorbTagExcludeList)) return false;
    // Stays null when the definition does not ask for damage or the shot has none; both let the
    // unit through.
    const auto* damage = definition.cleanseOnlyIfDamaged ? entity->GetBehavior<Damage>() : nullptr;
    return !damage || unit.CanDamageHurtQuorb(damage->Definition()) ||
           unit.IgnoresImmunityForQuorbType(damage->Definition().ignoreImmunityForQuorbTypes);
}

void RemoveQuorbModifiers::Collide(Quorb& unit) {
    const RemoveQuorbModifiersModel& definition = Definition();
    if (!IsMeant(unit)) return;
    // Tag and health have to be read before the cleansing, which can change both along with the
    // model.
    const bool losesFortification = definition.cleanseFortified && unit.HasTag(Constants::fortified);
    const float health = unit.health;
    const Tower* tower = projectile->EmittedBy();
    // Cleanse has to stay first in this condition. Behind the checks of the tower it would be
    // skipped for shots without one, and for all other towers.
    if (Cleanse(unit, definition.cleanseCamo, definition.cleanseRegen, definition.cleanseFortified) && tower &&
        tower->Definition().baseId == "WizardVezado") {
        ++Sim().analyticsTrackerSimManager->AnalyticsTrackerById(tower->owner).sessionInfo.quorbsRevealedByShimmer;
    }
    Tower* shooter = projectile->GetWeaponTower();
    // Health lost with the fortification counts as damage by the tower whose weapon fired: from 10
    // down to 4 credits 6.
    if (losesFortification && unit.health < health && shooter) shooter->damageDealt += TruncToInt(health - unit.health);

    if (!definition.cleanseLead || !unit.HasTag("Lead")) return;
    // Takes exactly the health of the current layer and passes nothing on to the children, so that
    // just the lead comes off.
    unit.Damage({.totalAmount = unit.health,
                 .types = Quorb::DamageListNormal(),
                 .projectile = projectile,
                 .distributeToChildren = false,
                 .createEffect = false});
    // The id is read after the damage, so what is noted as already hit is the layer the unit has
    // by then.
    projectile->collidedWith.Add(unit.layerId);
}

void MorphQuorb::Collide(Quorb& unit) {
    if (unit.HasTag("Dud")) return;
    unit.lowestLayerNumber = 0;
    const int health = Sim().quorbManager->quorbDegradeStepper->GetTotalQuorbHealth(unit);
    // One short of the total, to bring the unit down to its last point without killing it: a total
    // of 104 means 103 damage. Children are kept from spawning, so a single unit remains.
    unit.Damage({.totalAmount = static_cast<float>(health - 1),
                 .types = Quorb::DamageListNormal(),
                 .projectile = projectile,
                 .overrideDistributeBlocker = true,
                 .createEffect = false,
                 .tower = projectile->EmittedBy(),
                 .blockSpawnChildren = true});
    // The modifiers come off last, and only from a unit that survived the damage.
    if (!unit.IsDestroyed()) Cleanse(unit, true, true, true);
}

void RefreshMutatorsOnQuorb::Collide(Quorb& unit) {
    // Shared by both loops below: the first wants the same id, the second accepts every id that
    // contains the key. A mutator found by both is simply set back twice, with the same result.
    const auto refresh = [&](Text id, auto matches) {
        for (TimedMutator* held : unit.GetMutators())
            if (matches(held->mutator->id)) held->removeAt = held->totalDuration;
        unit.ResetMutatorChargeCount(id);
    };
    for (Text id : Definition().mutatorIds) refresh(id, [&](Text held) { return held == id; });
    for (Text key : Definition().mutatorKeys) refresh(key, [&](Text held) { return held.Contains(key); });
}

void RemoveMutatorsFromQuorb::Collide(Quorb& unit) {
    // The key and the list are independent; a definition with both removes by both.
    if (!Definition().key.IsNullOrEmpty()) unit.RemoveMutatorsByKey(Definition().key);
    if (!Definition().mutatorIds.IsNullOrEmpty()) unit.RemoveMutatorsByKeys(Definition().mutatorIdList);
}

void BigSqueezeFortifiedEffect::Collide(Quorb& unit) {
    if (isDone_ || !unit.quorbModel->isFortified) return;
    // Set before the check for an effect, so the first fortified unit uses up the shot's one
    // chance even if there is nothing to show.
    isDone_ = true;
    if (!Definition().effectModel) return;
    const Quorb* target = projectile->GetTarget().quorb.Get();
    EffectRequest effect = EffectOn(*Definition().effectModel, unit, Vector3::zero);
    // Without a live target unit, the effect keeps the position that EffectOn gave it.
    if (target) effect.position = target->Position();  // whatever place its definition asks for
    // Scales the random number to a full turn: 0.25 becomes 90 degrees.
    if (Definition().randomRotation) effect.rotation = static_cast<float>(Sim().random.NextDouble()) * 360;
    Sim().SpawnEffect(effect);
}

void BigSqueezeFortifiedEffect::State(MatchState& state) { state.Add("isDone", isDone_); }

// The lifespan is kept twice, here for Process and on the shot itself. The two have to be changed
// together, as is done when the pool forms.
void AcidPool::OnInitialise() { lifespanFrames_ = projectile->lifespan = Definition().lifespanFrames; }

void AcidPool::Process(int elapsed) {
    if (elapsed - projectile->createdAt < lifespanFrames_) return;
    const AcidPoolModel& definition = Definition();
    // Three reasons to end: the shot has hit something, the pool has already had its time, or the
    // definition grants no time after a miss.
    if (!projectile->collidedWith.IsEmpty() || createdAcidPool_ || definition.lifespanFramesIfMisses < 1)
        return projectile->Expire();
    createdAcidPool_ = true;
    lifespanFrames_ = projectile->lifespan = definition.lifespanFramesIfMisses;
    // The age has to start again with the new lifespan. A shot made at tick 100 with 20 frames
    // that missed becomes a pool at 120; with 300 frames more it ends at 420. Without the reset it
    // would end at 400.
    projectile->createdAt = elapsed;
    projectile->pierce = definition.pierce;
    projectile->SetRadius(definition.radiusIfMisses);
}

void AcidPool::State(MatchState& state) {
    state.Add("lifespanFrames", lifespanFrames_);
    state.Add("createdAcidPool", createdAcidPool_);
}

}  // namespace simulation
