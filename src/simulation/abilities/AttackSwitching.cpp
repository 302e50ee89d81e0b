/*
 * Holds attacks of a tower back and lets them go for the time of an ability. AttackPhase runs such
 * a time: Activate silences other attacks and starts the steps, which silence newcomers and call
 * End when the time or the round is over; its subclasses supply the rules and can act in Began and
 * Ended. The idle holds of an ability's own attacks are separate from the holds of phases, so both
 * must go before an attack is free. The remaining behaviours switch between two attacks, delay the
 * end of a round, or put a mutator on large units.
 */
#include "simulation/abilities/AttackSwitching.h"

#include "models/attacks/AttackModels.h"
#include "models/towers/KnownNames.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/Attack.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(AttackPhase)
SIMULATION_CLASS(ActivateAttack)
SIMULATION_CLASS(PauseAllOtherAttacks)
SIMULATION_CLASS(ActivateAttackSwitch)
SIMULATION_CLASS(PauseEndOfRound)
SIMULATION_CLASS(RozuBarrage)

// ---- holding back ---------------------------------------------------------------------------------------------------

void HeldAttacks::Add(Attack& attack) {
    // A released entry stays in the list, and this check finds it. Otherwise SilenceOthers, which
    // runs again with the steps, would hold a freed attack anew.
    for (const Held& held : held_)
        if (held.attack == &attack) return;
    held_.push_back({&attack, PauseHold(attack)});
}

void HeldAttacks::LetGo(Attack& attack) {
    for (Held& held : held_)
        if (held.attack == &attack) held.hold.Release();
}

// ---- a time of other attacks ----------------------------------------------------------------------------------------

bool AttackPhase::IsActive() const {
    // Begun at tick 100 with a lifespan of 60, it is active up to 159 and no longer at 160.
    return createdAt_ >= 0 && Sim().roundTime.elapsed - createdAt_ < GetRules().lifespanFrames;
}

void AttackPhase::Activate() {
    if (IsActive()) return;
    // The time may have run out with the next Step still to come. End then clears the old entries,
    // freed ones too, before new holds are taken.
    End();
    createdAt_ = Sim().roundTime.elapsed;
    activatedAttackProcessAdded_ = true;
    SilenceOthers();
    Began();
    StartSteps();
}

void AttackPhase::End() {
    // Several paths lead here, and the flag lets just the first one through. createdAt_ stays, so
    // IsActive goes on until the lifespan is over.
    if (!std::exchange(activatedAttackProcessAdded_, false)) return;
    pausedAttacks_.LetGo();
    StopSteps();
    Ended();
}

// Upgrades may bring new ones at any time.
void AttackPhase::SilenceOthers() {
    if (!GetRules().silencesOthers) return;
    tower->entity->ForEachBehaviorInDependants<Attack>([this](Attack& attack) {
        // Attacks under the same ability stay free, also those that another of its behaviours
        // brought.
        if (attack.entity->GetBehaviorInParent<Ability>() != ability) pausedAttacks_.Add(attack);
    });
}

// Phases that are already running lose their hold on this attack for the rest of their time. One
// activated later takes a hold of its own, so the latest wins.
void AttackPhase::ReleaseFromOthers(Attack& attack) {
    tower->entity->ForEachBehaviorInDependants<AttackPhase>(
        [&](AttackPhase& other) { other.pausedAttacks_.LetGo(attack); });
}

void AttackPhase::Step(int) {
    const Rules rules = GetRules();
    if (!IsActive() || (rules.endOnRoundEnd && !Sim().AreRoundsActive())) End();
    else SilenceOthers();
}

void AttackPhase::OnDefeatScreen() {
    if (!GetRules().endOnDefeatScreen) return;
    End();
    // Unlike a stop at the end of a round, this also makes IsActive false at once.
    createdAt_ = -1;
}

void AttackPhase::State(MatchState& state) {
    state.Add("createdAt", createdAt_);
    state.Add("activatedAttackProcessAdded", activatedAttackProcessAdded_);
}

AttackPhase::Rules PauseAllOtherAttacks::GetRules() const {
    const PauseAllOtherAttacksModel& m = Definition();
    // Without an attack of its own the ability silences nothing.
    const bool hasOwnAttack = entity->GetBehaviorInDependants<Attack>();
    return {m.lifespanFrames, hasOwnAttack, m.endOnRoundEnd, m.endOnDefeatScreen};
}

// ---- attacks of the ability -----------------------------------------------------------------------------------------

// So that they don't have to wait for their turn.
static void FireAtOnce(Entity& ability) {
    const int now = ability.Sim().time.elapsed;
    ability.ForEachBehaviorInDependants<Weapon>([=](Weapon& weapon) { weapon.Process(now); });
}

AttackPhase::Rules ActivateAttack::GetRules() const {
    const ActivateAttackModel& m = Definition();
    return {m.lifespanFrames, m.turnOffExisting, m.endOnRoundEnd, m.endOnDefeatScreen};
}

void ActivateAttack::OnInitialise() {
    entity->AddBehaviorFromModels(AsModels(Definition().attacks), &attacks_);
    HoldBack();
    Sim().map->spawner->OnRoundEnd.Add<&ActivateAttack::RoundEnd>(this);
}

void ActivateAttack::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(attacks_, AsModels(Definition().attacks));
    // The update may have created attacks that nobody holds yet, so they are put to sleep unless
    // the phase is running.
    if (!IsRunning()) HoldBack();
}

void ActivateAttack::OnDestroy() {
    Sim().map->spawner->OnRoundEnd.Remove<&ActivateAttack::RoundEnd>(this);
    for (RootBehavior* attack : attacks_) attack->Destroy();  // the ability may live on without this
}

void ActivateAttack::HoldBack() {
    // Starting from nothing keeps an attack from being held twice by repeated calls.
    idle_.Release();
    for (RootBehavior* attack : attacks_) idle_.Add(*attack);
}

void ActivateAttack::Began() {
    idle_.Release();
    for (RootBehavior* attack : attacks_) ReleaseFromOthers(static_cast<Attack&>(*attack));
}

void ActivateAttack::Activate() {
    // Checked here as well as in the base, or FireAtOnce would run for an activation that the base
    // ignores. Firing comes last because Began must free the attacks first.
    if (IsActive()) return;
    AttackPhase::Activate();
    if (Definition().processOnActivate) FireAtOnce(*entity);
}

bool ActivateAttack::CanUseAbility() const {
    if (IsActive()) return false;
    const auto firesBetweenRounds = [](Weapon& weapon) { return weapon.Definition().fireBetweenRounds; };
    if (!Sim().AreRoundsActive() && !entity->ForEachBehaviorInDependants<Weapon>(firesBetweenRounds)) return false;
    // One attack that needs no target, or can have one, is enough.
    return !Definition().cancelIfNoTargets || entity->ForEachBehaviorInDependants<Attack>([](Attack& attack) {
        return attack.Definition().fireWithoutTarget || attack.CanHaveTarget();
    });
}

// ---- two attacks in turn --------------------------------------------------------------------------------------------

static Array<Model> BothAttacks(const ActivateAttackSwitchModel& m) {
    return {Ref<Model>(m.firstAttack), Ref<Model>(m.secondAttack)};
}

void ActivateAttackSwitch::OnInitialise() {
    entity->AddBehaviorFromModels(BothAttacks(Definition()), &attacks_);
    HoldBack();
}

void ActivateAttackSwitch::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(attacks_, BothAttacks(Definition()));
    HoldBack();
}

void ActivateAttackSwitch::OnDestroy() {
    for (RootBehavior* attack : attacks_) attack->Destroy();
}

void ActivateAttackSwitch::HoldBack() {
    // Activate flips the index before it calls this, so from 0 the first activation wakes
    // firstAttack and the next one secondAttack. The match is by name, so the models must bear
    // these names.
    const Text awake = lifespan_ <= 0 ? "" : nextAttackIndex_ == 1 ? "firstAttack" : "secondAttack";
    idle_.Release();
    for (RootBehavior* attack : attacks_)
        if (attack->model->name != awake) idle_.Add(*attack);
}

void ActivateAttackSwitch::Activate() {
    if (IsActive()) return;
    lifespan_ = Definition().lifespanFrames;
    StartSteps();
    if (Definition().processOnActivate)
        FireAtOnce(*entity);  // not the two attacks of this one, which are still held back
    nextAttackIndex_ = 1 - nextAttackIndex_;
    HoldBack();
}

void ActivateAttackSwitch::Step(int) {
    // A lifespan of 3 ends on the third step. It has reached 0 by then, which makes HoldBack put
    // both attacks to sleep.
    if (--lifespan_ > 0) return;
    HoldBack();
    StopSteps();
}

void ActivateAttackSwitch::State(MatchState& state) {
    state.Add("lifespan", lifespan_);
    state.Add("nextAttackIndex", nextAttackIndex_);
}

// ---- a longer round -------------------------------------------------------------------------------------------------

void PauseEndOfRound::PauseRoundTimer() {
    // A second activation meanwhile neither adds to the count nor prolongs the pause. The count
    // belongs to the simulation, so this behaviour takes back exactly the one that it added.
    if (std::exchange(roundTimerPaused_, true)) return;
    ++Sim().roundEndPauseCount;
    createdAt_ = Sim().roundTime.elapsed;
    StartSteps();
}

void PauseEndOfRound::Step(int) {
    if (Sim().roundTime.elapsed - createdAt_ >= Definition().lifespanFrames) UnpauseRoundTimer();
}

void PauseEndOfRound::UnpauseRoundTimer() {
    if (!std::exchange(roundTimerPaused_, false)) return;
    --Sim().roundEndPauseCount;
    StopSteps();
}

void PauseEndOfRound::State(MatchState& state) {
    state.Add("createdAt", createdAt_);
    state.Add("roundTimerPaused", roundTimerPaused_);
}

// ---- large units ----------------------------------------------------------------------------------------------------

template <class Callback>
void RozuBarrage::ForEachTarget(Callback&& callback) const {
    static const Text rozus = "Rozus";
    const TargetQuery query{
        .position = tower->Position(),
        .range = 99999,
        .targetType = TargetType::strong,
        .filter = [](Quorb& quorb) { return !quorb.IsDestroyed() && !quorb.Invulnerable() && quorb.HasTag(rozus); },
        .onlyTargetsRozu = true,
    };
    // The walk ends as soon as the callback returns true.
    Sim().quorbManager->GetTargets(query, 999999999, callback);
}

bool RozuBarrage::CanUseAbility() const {
    bool any = false;
    ForEachTarget([&](Quorb&) { return any = true; });
    return any;
}

void RozuBarrage::Activate() {
    static const Text mainAttack = known::kMainAttack;
    DisplayBehavior* shown = nullptr;
    tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        if (attack.Definition().name != mainAttack) return;
        if (DisplayBehavior* own = attack.entity->GetBehaviorInDependants<DisplayBehavior>()) shown = own;
    });
    if (shown) shown->node.SetAnimationState(ability->Definition().animation);

    const Ref<BehaviorMutator> damage = Definition().GetMutatorForTower(tower->Id);
    const ScratchList<Quorb*> targets;
    ForEachTarget([&](Quorb& quorb) {
        // With 3 targets wanted, A, A, B, C gives A, B and C: the repeat does not use up a place.
        // The mutators are added after the walk.
        if (!targets->Contains(&quorb)) targets->Add(&quorb);  // the best one comes twice
        return targets->Count() >= Definition().targets;
    });
    for (Quorb* quorb : *targets) quorb->AddMutatorForNumLayers(*damage, Definition().durationFrames, 1);
}

}  // namespace simulation
