/*
 * Answers events in a tower's life with an effect, a last volley of projectiles or an animation.
 * Effects go to Sim().SpawnEffect as a request, either from EffectOnTower or filled in on the spot
 * with the tower's position. What has to wait is kept in a member and carried out in a later
 * Process, as with the timed effect and the upgrade animation. The placement effect keeps a handle
 * to what it showed, since that must go before the next one comes.
 */
#include "simulation/behaviors/TowerEffects.h"

#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/Effects.h"
#include "simulation/space/Attachments.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/weapons/Emission.h"

namespace simulation {

SIMULATION_CLASS(CreateEffectOnTowerExpire)
SIMULATION_CLASS(CreateEffectOnSell)
SIMULATION_CLASS(CreateEffectOnPlace)
SIMULATION_CLASS(CreateProjectileOnTowerDestroy)

EffectRequest EffectOnTower(Tower& tower, const EffectModel& effect) {
    EffectRequest request = EffectOn(effect, tower, tower.Position());
    // The position and both flags are set after EffectOn, so they win over whatever it filled in.
    // CreateEffectOnTowerExpire overrules useRoundTime once more, with the definition's own value.
    request.position = tower.Position();
    request.alwaysUseAge = request.useRoundTime = false;
    return request;
}

// ---- effects --------------------------------------------------------------------------------------------------------

class CreateEffectAfterTime final : public TowerBehavior {
public:
    RUNS(CreateEffectAfterTime, TowerBehavior, CreateEffectAfterTimeModel)

    void OnInitialise() {
        ticksLeft_ = Definition().lifespanFrames;
        lastRoundTime_ = Sim().roundTime.elapsed;
    }
    void Process(int) {
        const int roundTime = Sim().roundTime.elapsed;
        // Round time that has not moved since the last tick means that no round is running.
        const bool isBetweenRounds = std::exchange(lastRoundTime_, roundTime) == roundTime;
        // The countdown stands last, so a tick between rounds is not counted when the definition
        // goes by round time. With lifespanFrames 3 the counter goes 2, 1, 0 and the effect comes
        // in the third tick that counts; with 0 it comes in the first.
        if (spawnedEffect_ || (Definition().useRoundTime && isBetweenRounds) || --ticksLeft_ > 0) return;
        spawnedEffect_ = true;
        if (const EffectModel* effect = Definition().effectModel.Get())
            Sim().SpawnEffect(EffectOnTower(*tower, *effect));
    }
    void State(MatchState& state) {
        state.Add("ticksLeft", ticksLeft_);
        state.Add("spawnedEffect", spawnedEffect_);
    }

private:
    int ticksLeft_ = 0;
    int lastRoundTime_ = 0;
    bool spawnedEffect_ = false;
};
SIMULATION_CLASS(CreateEffectAfterTime)

void CreateEffectOnTowerExpire::OnExpire() {
    const EffectModel* effect = Definition().effectModel.Get();
    if (!effect) return;
    EffectRequest request = EffectOnTower(*tower, *effect);
    if (scaleOverride != kNoScale) request.scale = scaleOverride;
    request.useRoundTime = effect->useRoundTime;
    Sim().SpawnEffect(request);
}

void CreateEffectOnSell::OnSold(float) {
    const EffectModel* effect = Definition().effectModel.Get();
    if (!effect) return;
    Sim().SpawnEffect({.asset = effect->assetId,
                       .position = tower->Position(),
                       .lifespan = effect->lifespan,
                       .scale = scaleOverride != kNoScale ? scaleOverride : effect->scale});
}

// Before the new definition is in force, so this is the effect of the old one.
class CreateEffectOnUpgrade final : public TowerBehavior {
public:
    RUNS(CreateEffectOnUpgrade, TowerBehavior, CreateEffectOnUpgradeModel)

    void OnUpgrade() override {
        Sim().SpawnEffect({.asset = Definition().assetId,
                           .position = tower->Position(),
                           .lifespan = Definition().lifespan,
                           .isFullscreen = Definition().fullscreen});
    }
};
SIMULATION_CLASS(CreateEffectOnUpgrade)

void CreateEffectOnPlace::PlaceEffect(const EffectModel* effect) {
    RemoveEffect();  // a tower is also placed again, when it was moved
    if (!effect) return;
    effect_ = Sim().SpawnEffect(EffectOnTower(*tower, *effect));
    if (effect_) effect_->AddBehavior<DestroyOnTowerSold>().Watch(*tower);
}

void CreateEffectOnPlace::RespawnEffect() {
    const CreateEffectOnPlaceModel& definition = Definition();
    // The placement effect has precedence and the general one is the fallback. OnUpgraded skips
    // this choice and takes effectModel, so a tower can show one effect when placed and another
    // after an upgrade.
    PlaceEffect(definition.placementEffectModel ? definition.placementEffectModel.Get() : definition.effectModel.Get());
}

void CreateEffectOnPlace::RemoveEffect() {
    if (Entity* effect = effect_.Get()) effect->Destroy();
    effect_ = nullptr;
}

// ---- what is left behind --------------------------------------------------------------------------------------------

void CreateProjectileOnTowerDestroy::OnInitialise() {
    // The emission is made at the start and tied to this behaviour as a dependant. If the cast
    // fails, emission_ stays null and CreateProjectiles does nothing.
    emission_ = As<Emission>(entity->AddBehaviorFromModel(*Definition().emissionModel));
    if (emission_) AddDependant(*emission_);
    emitPosition_ = tower->Position();
}

void CreateProjectileOnTowerDestroy::CreateProjectiles() {
    if (!emission_) return;
    // A tower with a parent shoots in the parent's name, found by its id; one without is the
    // shooter itself.
    const auto* tie = tower->entity->GetBehavior<ParentTower>();
    const ScratchList<Projectile*> created;
    emission_->Emit(
        {.def = Definition().projectileModel.Get(),
         .ejectPoint = emitPosition_,
         .elapsed = Sim().time.elapsed,
         .owner = tie && tie->HasParent() ? Sim().towerManager->ShooterOf(tie->parentTowerId) : Shooter(tower),
         .created = &*created});
    // The projectiles can be turned only after Emit has made them, which is why it writes them
    // into a list.
    if (!Definition().useTowerRotation) return;
    for (Projectile* shot : *created) shot->SetRotation(tower->Rotation());
}

void CreateProjectileOnTowerDestroy::State(MatchState& state) { state.Add("emitPosition", emitPosition_); }

// ---- animations -----------------------------------------------------------------------------------------------------

// In the next tick: what the new definition shows is there by then.
class PlayAnimationOnUpgrade final : public TowerBehavior {
public:
    RUNS(PlayAnimationOnUpgrade, TowerBehavior, PlayAnimationOnUpgradeModel)

    void OnPlace() override { animationToSet_ = Definition().placeAnimation; }
    void OnUpgraded() override {
        // An upgradeAnimation of 0 means that none is given, so the one for placing is played
        // again. A value that still waits for Process is replaced, so only the latest is played.
        animationToSet_ =
            Definition().upgradeAnimation != 0 ? Definition().upgradeAnimation : Definition().placeAnimation;
    }
    void Process(int) {
        if (animationToSet_ == kNone) return;
        tower->entity->ForEachBehaviorInDependants<DisplayBehavior>(
            [&](DisplayBehavior& shown) { shown.node.SetAnimationState(animationToSet_); });
        animationToSet_ = kNone;
    }

private:
    static constexpr int kNone = -1;
    int animationToSet_ = kNone;
};
SIMULATION_CLASS(PlayAnimationOnUpgrade)

}  // namespace simulation
