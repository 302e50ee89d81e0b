/*
 * Lets a shot on the track swallow units and turn their cash into drops. A hit goes through Take,
 * which kills the unit with all its layers and diverts the cash into the trap's own sum, while the
 * subclass adds up the health swallowed. Once that reaches the capacity, EmitCash spawns the drops
 * through PayOut and ends the shot. One kind also opens and closes visibly; the other lets large
 * units pass when they do not fit.
 */
#include "simulation/projectiles/Traps.h"

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/projectiles/SavedNumbers.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/Effects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/RewardBehaviors.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(Trap)
SIMULATION_CLASS(EatQuorb)
SIMULATION_CLASS(WallOfTrees)

void Trap::SetDataToSave(MetaData& data) {
    if (projectile->display) data["ProjectileDisplay"] = std::string(projectile->display->node.ObjectId().View());
    data["Collected"] = ToGeneral(collected);
    data["CashCollected"] = ToGeneral(cashCollected);
}

void Trap::SetInfoFromData(const MetaData& data) {
    if (const std::string* shown = data.Find("ProjectileDisplay"); shown && projectile->display)
        projectile->display->node.SetObjectId(*shown);
    ReadNumber(data, "Collected", collected);
    ReadNumber(data, "CashCollected", cashCollected);
}

void Trap::State(MatchState& state) {
    state.Add("collected", collected);
    state.Add("cashCollected", cashCollected);
}

// The damage is far above any normal health and overrides the distribute blocker, so that the
// children go with the unit. While the flag is set, the cash is worked out but not awarded, and
// the result is added to the trap's sum. The flag has to come off again on failure too, or a unit
// that survives would lose its later pay.
bool Trap::Take(Quorb& unit) {
    const Handle<DistributeCash> cash = unit.entity->GetBehavior<DistributeCash>();
    if (cash) cash->calculateButDontAwardCashThisFrame = true;
    const bool isTaken = unit.Damage({.totalAmount = 1e9f,
                                      .types = Quorb::DamageListNormal(),
                                      .projectile = projectile,
                                      .overrideDistributeBlocker = true,
                                      .createEffect = false,
                                      .tower = projectile->EmittedBy()});
    if (cash) cash->calculateButDontAwardCashThisFrame = false;  // it is still there, and its real pop pays
    if (isTaken) cashCollected += unit.damageResult.cash;
    return isTaken;
}

// The drops are emitted first, because the share may depend on how many came out.
void Trap::PayOut(ProjectileModel& drop, FunctionRef<float(int drops)> share) {
    const ScratchList<Projectile*> created;
    Emit(drop, projectile->Position(), {}, &*created);
    for (Projectile* shot : *created) {
        shot->SetRotation(projectile->Rotation());

        const float amount = share(created->Count());
        // Lowest and highest are the same, so the drop is worth exactly this amount.
        if (auto* cash = shot->entity->GetBehavior<Cash>()) cash->SetOwnRange(amount, amount);
    }
}

void EatQuorb::Collide(Quorb& unit) {
    const EatQuorbModel& definition = Definition();
    // Has to be read before Take, which leaves nothing of the unit to measure.
    const int health = unit.GetModifiedTotalLeakDamage();
    if (!Take(unit) || IsDestroyed()) return;
    timeOfLastEat_ = Sim().time.elapsed;
    collected += static_cast<float>(health);
    // The last unit may overshoot: with a capacity of 100 and 90 collected, a unit of 20 is still
    // taken whole, and the trap closes at 110.
    if (collected >= definition.zurCapacity) {
        Show(0);
        PlaySound(definition.quorbTrapCloseSound.Get(), true);
        return EmitCash();
    }
    if (currentAnimationState_ != definition.animationStateOpen)
        Show(currentAnimationState_ = definition.animationStateOpen);
    // While the effect of an earlier bite is still there, neither a second effect nor the opening
    // sound is started.
    if (eatQuorbEffect_) return;
    if (definition.effectOnEatModel) {
        EffectRequest effect = EffectOn(*definition.effectOnEatModel, *projectile, projectile->Position());
        effect.position = projectile->Position();
        eatQuorbEffect_ = Sim().SpawnEffect(effect);
    }
    if (trapShut_) PlaySound(definition.quorbTrapOpenSound.Get(), false);
}

void EatQuorb::EmitCash() {
    const EatQuorbModel& definition = Definition();
    PayOut(*definition.projectile, [&](int) { return cashCollected * definition.zurCashMultiplier; });
    projectile->Expire();
}

void EatQuorb::Process(int elapsed) {
    const EatQuorbModel& definition = Definition();
    // The wait starts anew with every unit eaten. With 60 frames and a bite at tick 100, the trap
    // is still open at 160 and closes at 161.
    if (currentAnimationState_ != definition.animationStateOpen ||
        elapsed - timeOfLastEat_ <= definition.timeUntilCloseFrames)
        return;
    Show(currentAnimationState_ = definition.animationStateClosed);
    if (!trapShut_) PlaySound(definition.quorbTrapCloseSound.Get(), true);
}

void EatQuorb::Show(int state) {
    if (projectile->display) projectile->display->node.SetAnimationState(state);
}

void EatQuorb::PlaySound(const SoundModel* sound, bool shut) {
    // Noted before the check for a sound, so that open and shut stay right for a definition
    // without one.
    trapShut_ = shut;
    if (!sound) return;
    const Text group = Text("QuorbTrapSound_") + sound->assetId;
    Sim().audioLimiterManager->PlaySound({sound->assetId, group, group, 1, 5});
}

void EatQuorb::State(MatchState& state) {
    state.Add("timeOfLastEat", timeOfLastEat_);
    state.Add("animationState", currentAnimationState_);
    state.Add("trapShut", trapShut_);
}

// Only large units pass by when there is no room for them.
void WallOfTrees::Collide(Quorb& unit) {
    // Both conditions are needed to pass. With a capacity of 3000 and 2900 collected, a tagged
    // unit of 200 walks on and one of 100 fits exactly, while an untagged unit of 200 is taken
    // beyond the limit.
    const WallOfTreesModel& definition = Definition();
    if (collected + static_cast<float>(unit.GetModifiedTotalLeakDamage()) > definition.zurCapacity &&
        unit.HasTag("Rozus")) {
        if (auto* effect = entity->GetBehaviorInDependants<CreateEffectOnContact>())
            effect->pauseEffectThisFrame = true;
        return;
    }
    // The mutator has to be on the unit before Take deals the damage. If the unit cannot be hurt
    // it walks on, so the mutator is taken off again.
    unit.AddMutator(Definition().Mutator(), {.useRoundTime = true});
    if (!Take(unit)) return unit.RemoveMutator(Definition().Mutator());
    collected += static_cast<float>(unit.damageResult.effectiveDamage);
    if (!IsDestroyed() && collected >= definition.zurCapacity) EmitCash();
}

void WallOfTrees::EmitCash() {
    // Less than this brings no drop at all, but the shot ends just the same. From there on the sum
    // is split evenly: 60 cash in 3 drops makes 20 each.
    static constexpr float kLeastCash = 10;
    if (cashCollected >= kLeastCash)
        PayOut(*Definition().projectile, [&](int count) { return cashCollected / static_cast<float>(count); });
    projectile->Expire();
}

void WallOfTrees::PostAttached() {
    if (projectile->display) projectile->display->node.SetAnimationState(Definition().animationStateSpawnIn);
}

}  // namespace simulation
