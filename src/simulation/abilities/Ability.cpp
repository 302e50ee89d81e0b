/*
 * Decides when a tower's ability may go off and hands the work to the behaviours on the ability's
 * entity. An activation passes IsReady, then the sounds of Pressed, then the behaviours' own veto;
 * after that it pays lives, runs the behaviours, starts the cooldown and counts the use. The
 * cooldown is a float of ticks that runs down in Process during rounds, shifts when the model
 * changes, and can be shared with abilities of the same display name on other towers.
 */
#include "simulation/abilities/Ability.h"

#include "simulation/attacks/Attack.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "simulation/weapons/Weapon.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(AbilityBehavior)
SIMULATION_CLASS(Ability)

// ---- behaviours -----------------------------------------------------------------------------------------------------

void AbilityBehavior::OnInitialise() {
    ability = entity->GetBehavior<Ability>();
    tower = ability->tower;
}

void AbilityBehavior::OnDestroy() {
    if (listensToOwner_ && Sim().InputExists(tower->owner))
        Sim().GetInputManager(tower->owner).OnTowerOwnerReassigned.Remove<&AbilityBehavior::OwnerReassigned>(this);
}

void AbilityBehavior::ListenToOwner() {
    if (listensToOwner_ || !Sim().InputExists(tower->owner)) return;
    listensToOwner_ = true;
    Sim().GetInputManager(tower->owner).OnTowerOwnerReassigned.Add<&AbilityBehavior::OwnerReassigned>(this);
}

// The flag must fall first, or ListenToOwner would return at once and the next change of owner
// would go unheard. The hook runs last and finds the new owner in tower->owner.
void AbilityBehavior::OwnerReassigned() {
    listensToOwner_ = false;  // the event went with the player
    ListenToOwner();
    OnTowerOwnerReassigned();
}

void AbilityBehavior::StartSteps() {
    if (std::exchange(hasSteps_, true)) return;
    AddProcess(Bind<&AbilityBehavior::Step>(this));
}

void AbilityBehavior::StopSteps() {
    if (std::exchange(hasSteps_, false)) RemoveProcess(Bind<&AbilityBehavior::Step>(this));
}

// ---- life -----------------------------------------------------------------------------------------------------------

static constexpr float kStartCooldownFraction = 0.33f;

void Ability::OnInitialise() {
    const AbilityModel& definition = Definition();
    cooldownFrames_ = definition.cooldownFrames;
    // An ability that waits for leaks starts ready. Others begin with about a third of the
    // cooldown, 297 of 900 ticks, or with all of it if a new tier would restart it too.
    if (!definition.activateOnLeak && !definition.activateOnPreLeak) {
        const auto full = static_cast<float>(cooldownFrames_);
        cooldownTimeRemaining_ = definition.resetCooldownOnTierUpgrade ? full : full * kStartCooldownFraction;
    }
    entity->AddBehaviorFromModels(definition.behaviors, &createdBehaviors_);
    Sim().map->spawner->OnRoundStart.Add<&Ability::RoundStart>(this);
    Sim().OnDefeatScreen.Add<&Ability::DefeatScreen>(this);
    previousTier_ = tower->Definition().tier;
    frameAdded = Sim().time.elapsed;

    // Selling and buying anew is no way around it.
    if (!definition.sharedCooldown) return;
    // Takes over the longest cooldown among its namesakes on other towers. Under instant cooldowns
    // CooldownRemaining gives 0, so nothing is taken over.
    ForEachSharingCooldown([this](Ability& other) {
        if (other.CooldownRemaining() > cooldownTimeRemaining_) cooldownTimeRemaining_ = other.cooldownTimeRemaining_;
    });
}

void Ability::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_, Definition().behaviors);
    // The time already waited is kept: with 500 of 900 ticks left, a new cooldown of 600 leaves
    // 500 - 300 = 200. A result below zero counts as ready. cooldownFrames_ is replaced even if
    // the tier restarts the cooldown, so that the next change is measured from the right length.
    const int before = std::exchange(cooldownFrames_, Definition().cooldownFrames);
    if (!RestartCooldownIfTierRose()) cooldownTimeRemaining_ -= static_cast<float>(before - cooldownFrames_);
}

// previousTier_ moves up with the restart, so a second call for the same tier does nothing. A fall
// in tier leaves it alone: going from 4 to 3 and back to 4 restarts nothing.
bool Ability::RestartCooldownIfTierRose() {
    const int tier = tower->Definition().tier;
    if (!Definition().resetCooldownOnTierUpgrade || previousTier_ >= tier) return false;
    previousTier_ = tier;
    cooldownTimeRemaining_ = static_cast<float>(Definition().cooldownFrames);
    return true;
}

void Ability::OnDestroy() {
    entity->Destroy();
    Sim().map->spawner->OnRoundStart.Remove<&Ability::RoundStart>(this);
    Sim().OnDefeatScreen.Remove<&Ability::DefeatScreen>(this);
}

void Ability::State(MatchState& state) {
    state.Add("cooldownTimeRemaining", cooldownTimeRemaining_);
    state.Add("lastActivatedAt", lastActivatedAt);
    state.Add("activationsThisRound", activationsThisRound_);
    state.Add("previousTier", previousTier_);
    state.Add("hideAbility", hideAbility);
    state.Add("frameAdded", frameAdded);
    state.Add("cooldownFrames", cooldownFrames_);
}

// ---- what its behaviours say ----------------------------------------------------------------------------------------

template <class Call>
static bool Any(Entity& entity, Call&& call) {
    // A callback that returns true ends the walk, so the result is that of the last behaviour
    // asked. Without behaviours it stays false, which lets CanUseAbility agree.
    bool any = false;
    entity.ForEachBehavior<AbilityBehavior>([&](AbilityBehavior& behavior) { return any = call(behavior); });
    return any;
}

bool Ability::CanUseAbility() const {
    return !IsPaused() && !Any(*entity, [](const AbilityBehavior& behavior) { return !behavior.CanUseAbility(); });
}

bool Ability::IsActive() const {
    return Any(*entity, [](const AbilityBehavior& behavior) { return behavior.IsActive(); });
}

bool Ability::ShowInAbilityMenu() const {
    return !hideAbility && !Any(*entity, [](const AbilityBehavior& behavior) { return !behavior.ShowInAbilityMenu(); });
}

CustomUIData Ability::GetCustomUIData() const {
    CustomUIData data;
    // Index 0 of the variant means no data. A behaviour without data leaves that empty value and
    // the walk goes on, so the first real answer is what remains.
    Any(*entity, [&](const AbilityBehavior& behavior) { return (data = behavior.GetCustomUIData()).index() != 0; });
    return data;
}

Text Ability::GetCustomInputClass() const {
    Text name;
    Any(*entity, [&](const AbilityBehavior& behavior) { return bool(name = behavior.GetCustomInputClass()); });
    return name;
}

AbilityInputData Ability::GetCustomInputData() const {
    AbilityInputData data;
    Any(*entity, [&](const AbilityBehavior& behavior) { return (data = behavior.GetCustomInputData()).index() != 0; });
    return data;
}

void Ability::Pressed() {
    entity->ForEachBehavior<AbilityBehavior>([](AbilityBehavior& behavior) { behavior.Pressed(); });
}

void Ability::PerformCustomUIAction() {
    entity->ForEachBehavior<AbilityBehavior>([](AbilityBehavior& behavior) { behavior.PerformCustomUIAction(); });
}

void Ability::ApplyCustomInputData(const CustomInputAnswer& data) {
    entity->ForEachBehavior<AbilityBehavior>([&](AbilityBehavior& behavior) { behavior.ApplyCustomInputData(data); });
}

void Ability::OnPlace() {
    entity->ForEachBehaviorInDependants<AbilityBehavior>([](AbilityBehavior& behavior) { behavior.OnPlace(); });
}

void Ability::DefeatScreen() {
    entity->ForEachBehavior<AbilityBehavior>([](AbilityBehavior& behavior) { behavior.OnDefeatScreen(); });
}

// ---- activation -----------------------------------------------------------------------------------------------------

template <class Callback>
void Ability::ForEachSharingCooldown(Callback&& callback) {
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (&other == tower) continue;
        other.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
            if (ability.Definition().displayName == Definition().displayName) callback(ability);
        });
    }
}

bool Ability::IsReady(bool ignoreCooldown) const {
    // Lives must exceed the price: with 5 left, a cost of 5 is refused, since it would leave none.
    // A maximum below 1 means no limit per round.
    const AbilityModel& definition = Definition();
    return !Any(*entity, [](const AbilityBehavior& behavior) { return behavior.IsDisabled(); }) &&
           (ignoreCooldown || CooldownRemaining() <= 0) && Sim().Health() > static_cast<float>(definition.livesCost) &&
           (definition.maxActivationsPerRound < 1 || activationsThisRound_ < definition.maxActivationsPerRound) &&
           !definition.disabledByAnotherTower && (definition.canActivateBetweenRounds || Sim().AreRoundsActive());
}

void Ability::Activate(bool ignoreCooldown) {
    // The lives that it costs may set off abilities, this one too.
    if (isActivating_ || !IsReady(ignoreCooldown)) return;
    // Sounds come before the veto, so a press that a behaviour refuses is still heard.
    Pressed();
    if (!CanUseAbility()) return;
    const ScopedValue activating(isActivating_, true);
    // Held for the whole activation, so that all steps use one definition even if a hook below
    // changes the model.
    const Ref<AbilityModel> definition = &Definition();

    if (definition->livesCost >= 1) {
        const Living<Tower> towers = Factory().GetUncast<Tower>();
        // The towers hear of the loss before it happens, and again when the lives are gone. The
        // false says that it is no leak, so abilities with activateOnLivesLost can answer, but
        // those that wait for leaks do not.
        for (Tower& other : towers) other.OnPreLivesLost(false);
        Sim().SetHealth(Sim().Health() - static_cast<float>(definition->livesCost));
        for (Tower& other : towers) other.OnLivesLost(false);
    }
    entity->ForEachBehavior<AbilityBehavior>([](AbilityBehavior& behavior) { behavior.Activate(); });

    // Set after the behaviours have run, so it overrides what they did to the cooldown. With
    // ignoreCooldown the old rest stays, and that is what the namesakes get below.
    if (!ignoreCooldown) cooldownTimeRemaining_ = static_cast<float>(definition->cooldownFrames);
    if (definition->sharedCooldown)
        ForEachSharingCooldown([this](Ability& other) { other.SetCooldownRemaining(cooldownTimeRemaining_); });
    lastActivatedAt = static_cast<float>(Sim().roundTime.elapsed);
    if (definition->activationSoundId) Sim().audioManager->PlaySound({.assetId = definition->activationSoundId});
    Sim()
        .analyticsTrackerSimManager->AnalyticsTrackerById(tower->owner)
        .OnAbilityActivated(*tower, *definition, definition->livesCost, ignoreCooldown);
    ShowActivation();
    // In the sandbox the count stays at 1, so a limit of 2 or more is never reached there, while a
    // limit of 1 holds until the next round starts.
    activationsThisRound_ = Sim().sandbox ? 1 : activationsThisRound_ + 1;
}

// Attacks show their own animations.
void Ability::ShowActivation() {
    const int animation = Definition().animation;
    if (animation < 1 || animationStartedAt_ > 0 || !tower->display || entity->GetBehaviorInDependants<Attack>())
        return;
    tower->display->node.SetAnimationState(animation);
    animationStartedAt_ = Sim().time.elapsed;
}

void Ability::OnPreLivesLost(bool fromLeak) {
    if (fromLeak && Definition().activateOnPreLeak && !IsActive()) Activate(false);
}

void Ability::OnLivesLost(bool fromLeak) {
    if (((fromLeak && Definition().activateOnLeak) || Definition().activateOnLivesLost) && !IsActive()) Activate(false);
}

// ---- cooldown -------------------------------------------------------------------------------------------------------

void Ability::Process(int elapsed) {
    // Started at tick 100 with an offset of 30, the animation counts as over at tick 130, and
    // ShowActivation may then start another.
    if (animationStartedAt_ >= 0 && animationStartedAt_ + Definition().animationOffsetFrames <= elapsed)
        animationStartedAt_ = -1;
    // The scale speeds up the countdown: 0 takes off 1 per tick, 0.5 takes off 1 / (1 - 0.5) = 2,
    // so 600 are gone after 300 ticks. Between rounds it stands still.
    if (Sim().AreRoundsActive())
        cooldownTimeRemaining_ = Max(cooldownTimeRemaining_ - 1 / (1 - Definition().cooldownSpeedScale), 0.0f);
}

float Ability::CooldownRemaining() const { return Sim().instantCooldowns ? 0 : cooldownTimeRemaining_; }

// Capped at its own cooldown: a namesake that shares 900 ticks leaves 600 on an ability whose
// cooldown is 600.
void Ability::SetCooldownRemaining(float ticks) {
    cooldownTimeRemaining_ = Min(ticks, static_cast<float>(Definition().cooldownFrames));
}

bool Ability::ClearCooldown() {
    const bool wasCooling = cooldownTimeRemaining_ > 0;
    cooldownTimeRemaining_ = 0;
    entity->ForEachBehaviorInDependants<Weapon>([](Weapon& weapon) {
        weapon.lastEmission = Weapon::kReadyAtOnce;
        weapon.hasFiredThisFrame = false;
    });
    return wasCooling;
}

}  // namespace simulation
