/*
 * Shows an effect, plays a sound or raises the match's immunity count when an ability is
 * activated. Activate does what is due at once. Where something has to happen later, it notes a
 * start tick and calls StartSteps, and Step compares the clock with the model's lifespanFrames
 * until it can call StopSteps. The end effect counts ticks of rounds, while Immunity counts ticks
 * of Sim().time. An effect that should go with its ability carries DestroyOnAbilityEnd, which asks
 * the ability in Process.
 */
#include "simulation/show/Effects.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/Attack.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/TowerSounds.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/AudioManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"

// What is seen and heard of an ability, and protection for the player's lives.
namespace simulation {

// ---- effects --------------------------------------------------------------------------------------------------------

// Ends its entity when the ability has no lasting effect any more.
class DestroyOnAbilityEnd final : public RootBehavior {
public:
    RUNS(DestroyOnAbilityEnd, RootBehavior, DestroyOnAbilityEndModel)

    void Watch(Ability& ability) { ability_ = &ability; }

    // With a model the ability comes from there; a behaviour added in code gets it through Watch
    // instead.
    void OnInitialise() {
        if (model) ability_ = Live<Ability>(Definition().ability);
    }
    void Process(int) {
        if (!ability_ || !ability_->IsActive()) Destroy();
    }
    void OnDestroy() { entity->Destroy(); }

private:
    Handle<Ability> ability_;
};
SIMULATION_CLASS(DestroyOnAbilityEnd)

class CreateEffectOnAbility final : public AbilityBehavior {
public:
    RUNS(CreateEffectOnAbility, AbilityBehavior, CreateEffectOnAbilityModel)

    void Activate() override {
        const CreateEffectOnAbilityModel& m = Definition();
        if (!m.effectModel) return;
        // The attack serves only as the thing the effect is put on; the position is the tower's in
        // both cases. A tower without an attack stands in for it itself.
        Attack* attack = m.useAttackTransform ? tower->entity->GetBehaviorInDependants<Attack>() : nullptr;
        EffectRequest request =
            EffectOn(*m.effectModel, attack ? static_cast<RootBehavior&>(*attack) : *tower, tower->Position());
        if (m.randomRotation) request.rotation = 360 * static_cast<float>(Sim().random.NextDouble());
        Entity* shown = Sim().SpawnEffect(request);
        // The ability has to report IsActive by the next Process, or the effect is gone again at
        // once.
        if (shown && m.destroyOnEnd) shown->AddBehavior<DestroyOnAbilityEnd>().Watch(*ability);
    }
};
SIMULATION_CLASS(CreateEffectOnAbility)

class CreateEffectOnAbilityEnd final : public AbilityBehavior {
public:
    RUNS(CreateEffectOnAbilityEnd, AbilityBehavior, CreateEffectOnAbilityEndModel)

    void Activate() override {
        // A second activation moves the start for those already waiting. With 60 lifespanFrames
        // and activations at 100 and 130, nothing shows at 159, and both effects come at 189.
        startedAt_ = Sim().roundTime.elapsed;
        ++waiting_;
        StartSteps();
    }
    void State(MatchState& state) {
        state.Add("startedAt", startedAt_);
        state.Add("waiting", waiting_);
    }

private:
    void Step(int) override {
        // The tick of the activation counts as the first, so a start at 100 with 60 frames is due
        // at 159.
        if (Sim().roundTime.elapsed - startedAt_ + 1 < Definition().lifespanFrames) return;
        StopSteps();
        for (int count = std::exchange(waiting_, 0); count > 0; --count) TriggerEffect();
    }
    void TriggerEffect() {
        if (!Definition().effectModel) return;
        EffectRequest request = EffectOn(*Definition().effectModel, *tower, tower->Position());
        request.alwaysUseAge = false;
        Sim().SpawnEffect(request);
    }
    int startedAt_ = -1;  // ticks of rounds; the last activation decides for all
    int waiting_ = 0;     // effects
};
SIMULATION_CLASS(CreateEffectOnAbilityEnd)

// ---- sounds ---------------------------------------------------------------------------------------------------------

class CreateSoundOnAbility final : public AbilityBehavior {
public:
    RUNS(CreateSoundOnAbility, AbilityBehavior, CreateSoundOnAbilityModel)

    void Activate() override {
        // A hero that may speak but has no heroSound stays silent; the tower sound does not step
        // in.
        if (tower->CheckIfModelBehaviorExists<Hero>() && Sim().host.IsHeroVoiceActive()) PlayActivateHeroSound();
        else PlayTowerSound(Sim(), Definition().sound.Get(), "TowerAbilitySounds");
    }

private:
    void PlayActivateHeroSound() {
        const SoundModel* line = Definition().heroSound.Get();
        if (!line) return;
        Sim().audioManager->PlaySound(
            {.assetId = line->assetId, .uniqueId = "HeroAbilitySound", .groupId = "HeroSpeech", .groupLimit = 1});
    }
};
SIMULATION_CLASS(CreateSoundOnAbility)

// ---- lives ----------------------------------------------------------------------------------------------------------

class Immunity final : public AbilityBehavior {
public:
    RUNS(Immunity, AbilityBehavior, ImmunityModel)

    // Anew before its end, it lasts longer.
    void Activate() override {
        // Sim().immunity is a count shared by whoever grants it, so this behaviour adds one at
        // most, however often it is activated. With two such towers it is 2, and the end of one
        // leaves 1.
        if (!std::exchange(isActive_, true)) ++Sim().immunity;
        startedAt_ = Sim().time.elapsed;
        StartSteps();
        if (!Definition().effectModel) return;
        for (const Vector3& end : Sim().map->GetTrackEndPoints(0)) {
            EffectRequest request = EffectOn(*Definition().effectModel, *tower, end);
            request.alwaysUseAge = request.useRoundTime = false;
            Sim().SpawnEffect(request);
        }
    }
    bool IsActive() const override { return isActive_; }

    void OnDestroy() { RemoveImmunity(); }
    void State(MatchState& state) {
        state.Add("isActive", isActive_);
        state.Add("startedAt", startedAt_);
    }

private:
    void Step(int elapsed) override {
        if (elapsed - startedAt_ >= Definition().lifespanFrames) RemoveImmunity();
    }
    // Runs both when the time is over and when the behaviour is destroyed. The flag lets the count
    // go down once for the one time it went up.
    void RemoveImmunity() {
        if (!std::exchange(isActive_, false)) return;
        --Sim().immunity;
        StopSteps();
    }
    bool isActive_ = false;
    int startedAt_ = 0;  // tick
};
SIMULATION_CLASS(Immunity)

}  // namespace simulation
