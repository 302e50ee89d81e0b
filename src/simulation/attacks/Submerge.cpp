/*
 * Lets a tower fight either under water or above it, depending on the chosen target type. A change
 * of target type reaches Submerge, which flips its flag and from that flag works out again which
 * attacks are held, which supports the tower has and what is heard and shown. Process only moves
 * the displayed depth towards the matching end, so attacks switch at once while the picture
 * follows gradually. SubmergeEffect reads the same target type by itself and shares no state with
 * Submerge.
 */
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/KnownNames.h"
#include "models/towers/SupportModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/AttackRotation.h"
#include "simulation/behaviors/TowerSounds.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "util/Numbers.h"

// Towers that dive.
namespace simulation {

static bool IsUnderWater(const TargetType& type) {
    static const Text submerge = "Submerge";
    return type.id == submerge;
}

// Gives a tower under water more range and two supports.
class SubmergeMutator final : public BehaviorMutator {
public:
    DEFINITION(SubmergeMutator, BehaviorMutator)
    Array<TowerBehaviorModel> behaviorModels;
    float rangeIncrease;

    // The cast is unchecked, so this mutator may only be put on tower models. The changes go into
    // the model passed second; the first is not used.
    bool Mutate(const Model&, Model& model) override {
        auto& tower = static_cast<TowerModel&>(model);
        tower.Append(tower.behaviors, behaviorModels);
        tower.range += rangeIncrease;
        return true;
    }
};
DEFINE_MODEL(SubmergeMutator, "Assets.Scripts.Simulation.Towers.Behaviors") { FIELDS(behaviorModels, rangeIncrease); }

// Under water one attack works, above it the others.
class Submerge final : public TowerBehavior {
public:
    RUNS(Submerge, TowerBehavior, SubmergeModel)

    void OnChangeTargetPriority(const TargetType& type) override;
    // The mutator carries values read from the definition when it was made, so an upgrade under
    // water has to replace it. Above water this adds nothing.
    void OnUpgraded() override { UpdateSupports(); }
    void OnRangeChanged() override { HoldBackAttacks(); }  // any new definition may bring attacks

    // Starts the clock at the present match time; from 0, the first step of a tower placed late
    // would cover the whole match so far.
    void OnInitialise() { elapsedLast_ = Sim().time.elapsed; }
    void OnAttatched();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state) {
        state.Add("isSubmerged", isSubmerged_);
        state.Add("elapsedLast", elapsedLast_);
        state.Add("currZ", currZ_);
    }

private:
    static constexpr const char* kSounds = "SubmergeSounds";

    void HoldBackAttacks();
    void UpdateSupports();
    void SwitchToSubmergeAttacks();
    void SwitchToSurfaceAttacks();
    void PlaySubmergeSound() { PlayTowerSound(Sim(), Definition().submergeSound.Get(), kSounds); }
    void PlayEmergeSound() { PlayTowerSound(Sim(), Definition().emergeSound.Get(), kSounds); }

    bool isSubmerged_ = false;
    // Refilled as a whole by HoldBackAttacks, never added to piece by piece.
    PauseHolds heldBack_;
    // Null above water. Kept because removal needs the very object that was added.
    Ref<BehaviorMutator> submergeMutator_;
    Handle<Entity> diveEffect_;  // has no time of its own, so it ends with the dive
    int elapsedLast_ = 0;
    float currZ_ = 0;  // how deep the tower is shown
};
SIMULATION_CLASS(Submerge)

// A tower that can dive begins under water.
void Submerge::OnAttatched() {
    // Runs while isSubmerged_ is still false, so the diving attacks are held even if no target
    // type below matches and the tower stays on the surface.
    HoldBackAttacks();
    for (const TargetType& type : tower->Definition().TargetTypes())
        if (IsUnderWater(type)) tower->SetTargetType(type);
}

void Submerge::OnDestroy() {
    heldBack_.Release();
    if (Entity* effect = diveEffect_.Get()) effect->Destroy();
    if (submergeMutator_) tower->RemoveMutatorIncludeSubTowers(*submergeMutator_);
}

void Submerge::OnChangeTargetPriority(const TargetType& type) {
    // Going from one surface mode to another compares false with false and stops here, so no sound
    // is repeated and no mutator is rebuilt.
    if (IsUnderWater(type) == isSubmerged_) return;
    if (isSubmerged_) SwitchToSurfaceAttacks();
    else SwitchToSubmergeAttacks();
}

void Submerge::SwitchToSubmergeAttacks() {
    // Set before the calls below, because both decide by this flag.
    isSubmerged_ = true;
    HoldBackAttacks();
    UpdateSupports();
    // During a restore no new effect is spawned, so the handle may be empty when the tower comes
    // up; SwitchToSurfaceAttacks and OnDestroy therefore test it.
    if (!Sim().isRestoring) {
        diveEffect_ =
            Sim().SpawnEffect({.asset = Definition().attackDisplayPath, .position = tower->Position(), .lifespan = -1});
    }
    PlaySubmergeSound();
}

void Submerge::SwitchToSurfaceAttacks() {
    isSubmerged_ = false;
    HoldBackAttacks();
    UpdateSupports();
    if (Entity* effect = diveEffect_.Get()) effect->Destroy();
    PlayEmergeSound();
}

void Submerge::HoldBackAttacks() {
    // Lets go of everything first, so that the choice starts afresh; otherwise attacks held for
    // the former state would stay held after the switch.
    heldBack_.Release();
    tower->entity->ForEachBehaviorInDependants<Attack>([this](Attack& attack) {
        if (attack.entity->GetBehaviorInParent<Ability>()) return;  // which wakes its attacks in any depth
        const bool isForUnderWater = attack.Definition().name.Contains(known::kDivingAttack);
        // Example: on the surface a diving attack gives true against false and is held, while a
        // normal one gives false against false and runs. Under water both results turn round.
        if (isForUnderWater != isSubmerged_) heldBack_.Add(attack);
    });
    // Turning is held only under water, and without the ability test above, so it also covers
    // turning that belongs to an ability.
    if (isSubmerged_)
        tower->entity->ForEachBehaviorInDependants<RotateToTarget>(
            [this](RotateToTarget& turn) { heldBack_.Add(turn); });
}

void Submerge::UpdateSupports() {
    // The member is emptied before the removal runs, while the temporary keeps the mutator alive
    // until the call ends. Removing first also means that a second call under water replaces the
    // supports instead of stacking them.
    if (submergeMutator_) tower->RemoveMutatorIncludeSubTowers(*std::exchange(submergeMutator_, nullptr));
    if (!isSubmerged_) return;
    const SubmergeModel& m = Definition();
    const auto cooldowns = Make<AbilityCooldownScaleSupportModel>(
        "SubmergeAbilityCooldownScale", [&](AbilityCooldownScaleSupportModel& s) {
            s.filters = Array<TowerFilterModel>(0);
            s.isUnique = s.affectsOnlyWater = s.onlyShowBuffIfMutated = true;
            s.abilityCooldownSpeedScale = m.abilityCooldownSpeedScale;
            s.buffLocsName = m.buffLocsName;
            s.buffIconName = m.buffIconName;
        });
    const auto experience = Make<HeroXpScaleSupportModel>("SubmergeHeroXpScale", [&](HeroXpScaleSupportModel& s) {
        s.filters = Array<TowerFilterModel>(0);
        s.isUnique = true;
        s.heroXpScale = m.heroXpScale;
    });
    submergeMutator_ = MakeMutator<SubmergeMutator>([&](SubmergeMutator& mutator) {
        mutator.Initialise("SubmergeMutator", true, 1);
        // Mutate appends both supports to the tower's own behaviours, so they come and go with
        // this one mutator.
        mutator.behaviorModels = {Ref<TowerBehaviorModel>(cooldowns), Ref<TowerBehaviorModel>(experience)};
        mutator.rangeIncrease = m.submergeRangeIncrease;
    });
    tower->AddMutatorIncludeSubTowers(*submergeMutator_, {.useRoundTime = true});
}

void Submerge::Process(int elapsed) {
    // Scaled by the time since the last call: if elapsed goes from 100 to 103, the step is three
    // fixed updates long.
    const float step = static_cast<float>(elapsed - elapsedLast_) * kFixedUpdateTime * Definition().submergeSpeed;
    elapsedLast_ = elapsed;
    // Clamped at both ends. With a depth of 10, a tower at -9 and a step of 2 stops at -10, not
    // -11. A switch halfway goes on from the present depth without a jump.
    currZ_ = isSubmerged_ ? Max(currZ_ - step, -Definition().submergeDepth) : Min(currZ_ + step, 0.0f);
    if (tower->display) tower->display->SetPositionOffset({0, 0, currZ_});
}

// Shows how far a tower under water reaches.
class SubmergeEffect final : public TowerBehavior {
public:
    RUNS(SubmergeEffect, TowerBehavior, SubmergeEffectModel)

    void OnChangeTargetPriority(const TargetType& type) override { Show(IsUnderWater(type)); }

    void OnInitialise() { Show(IsUnderWater(tower->targetType)); }
    void OnUpdatedModel() {
        // Read before Show(false) clears the handle. The effect has to be made anew because its
        // scale is worked out only at creation, from a range that the new definition may have
        // changed.
        const bool isShown = effectEntity_.WasSet();
        Show(false);
        Show(isShown);
    }
    void OnDestroy() { Show(false); }

private:
    void Show(bool isShown) {
        // Nothing happens when the wanted state is already there, so repeated calls never leave
        // two effects behind.
        if (isShown == effectEntity_.WasSet()) return;
        if (Entity* effect = effectEntity_.Get()) effect->Destroy();
        effectEntity_ = isShown ? CreateEffect() : nullptr;
    }
    Entity* CreateEffect() {
        const EffectModel& effect = *Definition().effectModel;
        // The scale fits the picture to the range: a range of 60 with a display radius of 40 and
        // an effect scale of 1 gives 1.5.
        return Sim().SpawnEffect({.asset = effect.assetId,
                                  .position = tower->Position(),
                                  .lifespan = effect.lifespan,
                                  .scale = tower->Definition().range / Definition().displayRadius * effect.scale,
                                  .isFullscreen = effect.fullscreen,
                                  .transform = tower,
                                  .followTransformPosition = true,
                                  .followTransformRotation = effect.useTransfromRotation,
                                  .destroyOnTransformDestroy = true,
                                  .useRoundTime = effect.useRoundTime});
    }
    Handle<Entity> effectEntity_;
};
SIMULATION_CLASS(SubmergeEffect)

}  // namespace simulation
