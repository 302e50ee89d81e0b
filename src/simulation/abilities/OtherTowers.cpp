/*
 * Finds towers on the map, filters them and gives them mutators that last for a number of round
 * ticks. ArtilleryCommand goes through all towers and also clears cooldowns, Biohack takes the
 * closest that pass its filter, and MorphTower turns towers into another form. The first two are
 * done when Activate returns. MorphTower keeps the towers it changed and steps on, to show the
 * effects of turning back or to undo the change on the defeat screen.
 */
#include "simulation/abilities/OtherTowers.h"

#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/TowerManager.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(ArtilleryCommand)
SIMULATION_CLASS(Biohack)
SIMULATION_CLASS(MorphTower)

// ---- artillery ------------------------------------------------------------------------------------------------------

static bool IsArtillery(const Tower& tower) {
    static const Array<Text> towerFilterList{"BombShooter", "MortarVezado"};
    return towerFilterList.Contains(tower.Definition().baseId);
}

// Builds a buff that doubles one field, named by a pointer to member, in every part of that type
// within the tower's model. With &ProjectileModel::pierce, a projectile with pierce 30 gets 60,
// and one with 0 stays at 0. Both template arguments follow from the pointer.
template <class Definition, class Number>
static Ref<BehaviorMutator> Doubled(Text id, Number Definition::* value, BuffIndicatorModel* indicator = nullptr) {
    return MakeBuff({.id = id, .indicator = indicator}, [value](const Model&, Model& tower) {
        for (Definition& part : tower.GetDescendants<Definition>()) part.*value *= 2;
        return true;
    });
}

static Ref<BehaviorMutator> ArtilleryCommandPierceMutator() {
    return Doubled("ArtilleryCommandPierce", &ProjectileModel::pierce);
}

// Of the four mutators only this one has an icon.
static Ref<BehaviorMutator> ArtilleryCommandDamageMutator() {
    const auto icon = BuffIndicatorModel::Of("BuffIconBlastorvale", "ArtilleryCommanderAbilityBuff", true);
    return Doubled("BuffIconBlastorvale-ArtilleryCommandDamage", &DamageModel::damage, icon.Get());
}

static Ref<BehaviorMutator> ArtilleryCommandDamageModifierMutator() {
    return Doubled("ArtilleryCommandDamageModifierMutator", &DamageModifierForTagModel::damageAddative);
}

static Ref<BehaviorMutator> ArtilleryCommandDamageOverTimeMutator() {
    return Doubled("ArtilleryCommandDamageOverTime", &DamageOverTimeModel::damage);
}

void ArtilleryCommand::AddEffectToTower(const Tower& other) {
    if (const EffectModel* effect = Definition().otherTowerEffectModel.Get())
        Sim().SpawnEffect(EffectAt(*effect, other.Position()));
}

// With givesBuff one artillery tower is enough. Without it, some ability of such a tower must be
// cooling, or the activation would change nothing. The tower with this ability is not left out,
// here or in Activate.
bool ArtilleryCommand::CanUseAbility() const {
    const auto isCooling = [](Ability& other) { return !other.IsReady(false); };
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (IsArtillery(other) &&
            (Definition().givesBuff || other.entity->ForEachBehaviorInDependants<Ability>(isCooling)))
            return true;
    }
    return false;
}

void ArtilleryCommand::Activate() {
    // Holds on to the model for the whole loop, since the own tower may be among those buffed and
    // its definition may change by that.
    const Ref<ArtilleryCommandModel> m = &Definition();
    const Ref<BehaviorMutator> buffs[] = {ArtilleryCommandPierceMutator(), ArtilleryCommandDamageMutator(),
                                          ArtilleryCommandDamageModifierMutator(),
                                          ArtilleryCommandDamageOverTimeMutator()};
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (!IsArtillery(other)) continue;
        bool wasCooling = false;
        // The |= calls ClearCooldown for every ability, also after one has returned true; a
        // short-circuiting || would leave the later ones cooling.
        other.entity->ForEachBehaviorInDependants<Ability>(
            [&](Ability& ability) { wasCooling |= ability.ClearCooldown(); });
        if (m->givesBuff) {
            for (const Ref<BehaviorMutator>& buff : buffs)
                other.AddMutatorIncludeSubTowers(*buff, {.time = m->buffFrames, .useRoundTime = true});
        }
        // Without the buff, only towers that got an ability back show the effect.
        if (m->givesBuff || wasCooling) AddEffectToTower(other);
    }
}

// ---- biohack --------------------------------------------------------------------------------------------------------

bool Biohack::FilterTower(const Tower& other) const {
    // A baseId in filterTowers is refused, except for a village whose first path is above tier 4:
    // at 5 it passes, at 4 it does not. Sub-towers are refused because they get the mutators
    // through AddMutatorIncludeSubTowers and would otherwise use up places of affectedCount.
    static const Text village = "VezadoVillage";
    const TowerModel& definition = other.Definition();
    if (&other == tower || definition.isSubTower) return false;
    return !Definition().filterTowers.Contains(definition.baseId) ||
           (definition.baseId == village && TierOf(definition, 0) > 4);
}

void Biohack::Activate() {
    const Ref<BiohackModel> m = &Definition();
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetClosestTowers(
        tower->Position().ToVector2(), m->affectedCount, [this](Tower& other) { return FilterTower(other); }, *towers);
    for (Tower* other : *towers) {
        // The damage buff lasts lifespanFrames and the behaviours twice that: with 300 frames, 300
        // and 600 ticks of rounds.
        other->AddMutatorIncludeSubTowers(m->GetDamageMutator(), {.time = m->lifespanFrames, .useRoundTime = true});
        if (m->behaviors.Length() > 0) {
            other->AddMutatorIncludeSubTowers(m->GetBehaviorMutator(),
                                              {.time = 2 * m->lifespanFrames, .useRoundTime = true});
        }
        if (m->effectModel) Sim().SpawnEffect(EffectOn(*m->effectModel, *other, other->Position()));
    }
}

// ---- morphing -------------------------------------------------------------------------------------------------------

// The effect ends with the tower.
void MorphTower::SpawnEffectOnTower(const EffectModel& effect, Tower& on, RootBehavior& thing, Vector3 position) {
    // The effect is shown on thing but depends on the tower, and these differ when thing is the
    // tower's air unit.
    EffectRequest request = EffectOn(effect, thing, position);
    request.alwaysUseAge = false;
    if (Entity* shown = Sim().SpawnEffect(request)) on.AddDependant(*shown);
}

// The own tower is left to mutateSelf. Both limits are inclusive, so a tower at exactly maxTier
// and maxCost still passes. In the end its baseId has to be named in the comma-separated
// affectList.
bool MorphTower::FilterTower(Tower& other) const {
    const MorphTowerModel& m = Definition();
    if (&other == tower || other.CheckIfModelBehaviorExists<Hero>()) return false;
    if (other.Definition().tier > m.maxTier || other.worth > m.maxCost) return false;
    for (Text id : m.ignoreWithMutatorsList)
        if (other.IsMutatedBy(id)) return false;
    for (Text baseId : CommaSeperatedListToStringArray(m.affectList.View()))
        if (baseId == other.Definition().baseId) return true;
    return false;
}

// The ability as it is without the giver's buffs. These have changed the form inside it too, and the tower that takes
// on the form has buffs of its own.
static const MorphTowerModel& Unbuffed(const MorphTowerModel& ability, const Tower& giver) {
    // Looks in the giver's rootModel for the ability of the same name. If there is none, as may be
    // when the ability came by a mutator, the given one serves as it is.
    for (const MorphTowerModel& own : giver.rootModel->GetDescendants<MorphTowerModel>())
        if (own.name == ability.name) return own;
    return ability;
}

// Goes through the towers in the order that GetClosestTowers gives and stops at maxTowers. A
// refused tower takes no place: with maxTowers 2 and a hero first in the list, the second and
// third can still be morphed.
void MorphTower::MorphOthers() {
    const MorphTowerModel& m = Definition();
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetClosestTowers(tower->Position().ToVector2(), 0, [](Tower&) { return true; }, *towers);
    for (Tower* other : *towers) {
        if (morphedTowers_.Count() >= m.maxTowers) return;
        if (!FilterTower(*other)) continue;
        if (m.effectModel) {
            EffectRequest request = EffectOn(*m.effectModel, *other, other->Position());
            request.alwaysUseAge = false;
            Sim().SpawnEffect(request);
        }
        other->AddMutator(*Unbuffed(m, *tower).morthTowerNotSelf, {.time = m.lifespanFrames, .useRoundTime = true});
        morphedTowers_.Add(other);
    }
}

void MorphTower::Activate() {
    const Ref<MorphTowerModel> m = &Definition();  // its own tower may lose the ability by this
    frameStartedAt_ = Sim().roundTime.elapsed;
    effectPlayed_ = false;
    // Towers from an earlier activation are forgotten, so the effect of turning back comes for
    // those of the latest one.
    morphedTowers_.Clear();
    StartSteps();
    // The others come first, because MorphOthers reads Definition(), which the mutator on the own
    // tower may change.
    if (m->mutateAll) MorphOthers();
    if (m->mutateSelf) {
        tower->AddMutator(*Unbuffed(*m, *tower).morthTowerSelf, {.time = m->lifespanFrames, .useRoundTime = true});
        // Taken after the mutator, so that it is the air unit of the new form.
        airUnit_ = AirUnit::Of(*tower);
    }
    Sim().TowerTransformed();
}

void MorphTower::Step(int) {
    const MorphTowerModel& m = Definition();
    const EffectModel* effect = m.effectOnTransitionBackModel.Get();
    const int ticksLeft = frameStartedAt_ + m.lifespanFrames - Sim().roundTime.elapsed;
    AirUnit* airUnit = airUnit_.Get();  // which goes with the form
    // The air unit vanishes with the form, so its effect comes a tick early. Started at 100 with
    // 600 frames, it plays at 699, the others at 700. The flag is set last in the chain, once the
    // other conditions hold, and keeps the effect from playing again at 700.
    if (effect && airUnit && ticksLeft <= 1 && !std::exchange(effectPlayed_, true))
        SpawnEffectOnTower(*effect, *tower, *airUnit, airUnit->Position());
    if (ticksLeft > 0) return;

    // The forms are not taken off here; the mutators run out by their own time. What remains is to
    // show the effects and forget the towers.
    StopSteps();
    if (effect) {
        if (m.mutateSelf) SpawnEffectOnTower(*effect, *tower, *tower, tower->Position());
        for (const Handle<Tower>& morphed : morphedTowers_)
            if (morphed) SpawnEffectOnTower(*effect, *morphed.Get(), *morphed.Get(), morphed->Position());
    }
    morphedTowers_.Clear();
}

// Takes the forms off before their time. Steps are stopped first, so no effect of turning back
// follows. The Ref keeps mutatorId readable while the own tower changes.
void MorphTower::OnDefeatScreen() {
    const Ref<MorphTowerModel> m = &Definition();
    if (!m->resetOnDefeatScreen) return;
    StopSteps();
    for (const Handle<Tower>& morphed : morphedTowers_)
        if (morphed) morphed->RemoveMutatorsById(m->mutatorId);
    morphedTowers_.Clear();
    if (m->mutateSelf) tower->RemoveMutatorsById(m->mutatorId);
}

void MorphTower::State(MatchState& state) {
    state.Add("frameStartedAt", frameStartedAt_);
    state.Add("effectPlayed", effectPlayed_);
    for (const Handle<Tower>& morphed : morphedTowers_) state.Add("morphed", morphed);
}

}  // namespace simulation
