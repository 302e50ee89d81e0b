/*
 * Gives units their sights and sounds: effects that repeat while a status lasts, sounds and
 * numbers for damage, bursts for pops, and the hiding of displays. The behaviors react to calls
 * about damage, pops, attachment and destruction, and pass what they show to the simulation or the
 * audio limiter. Some random choices come from the match's own generator and others from the
 * unsynced one, which is used where the local host or mere looks decide whether and how something
 * is shown.
 */
#include "simulation/units/ShowBehaviors.h"

#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/Effects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"
#include "util/Scope.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(CreateEffectOnQuorbOverTime)
SIMULATION_CLASS(CreateSoundOnQuorbDegrade)
SIMULATION_CLASS(CreateSoundOnDamageQuorb)
SIMULATION_CLASS(EffectOnPop)
SIMULATION_CLASS(PopEffect)
SIMULATION_CLASS(ShowDamageText)
SIMULATION_CLASS(DisableDisplaysOnQuorb)

// ---- as long as a status lasts --------------------------------------------------------------------------------------

void CreateEffectOnQuorbOverTime::OnInitialise() {
    const CreateEffectOnQuorbOverTimeModel& effect = Definition();
    // Without the immediate trigger the first effect waits for the delay and a whole interval: at
    // frame 100, with a delay of 10 and an interval of 30, it comes at 140.
    lastTick = effect.triggerImmediate ? kAtOnce : Sim().roundTime.elapsed + effect.initialDelayFrames;
    soundGroup_ = DamageSoundGroup(effect.tower);
}

void CreateEffectOnQuorbOverTime::CheckTick() {
    const CreateEffectOnQuorbOverTimeModel& effect = Definition();
    const int now = Sim().roundTime.elapsed;
    if (!quorb || quorb->IsDestroyed() || now - lastTick < effect.intervalFrames) return;
    // Counts on from now, not from when the tick was due, so a late check does not lead to a burst
    // of effects.
    lastTick = now;
    Entity* shown = ShowEffect(effect.displayPath, effect.displayLifetime, Here(effect.rotateEffectWithQuorb));
    PlayOneOf({effect.sound1, effect.sound2, effect.sound3, effect.sound4, effect.sound5}, Sim().random, soundGroup_, 2,
              soundGroup_, 5);
    // Kept so that effects still running can be ended together with the status.
    if (shown) effects_.Add(shown);
}

void CreateEffectOnQuorbOverTime::RemoveEffects() {
    for (const Handle<Entity>& effect : effects_)
        if (Entity* running = effect.Get()) running->Destroy();
    effects_.Clear();
}

void CreateEffectOnQuorbOverTime::PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool) {
    HandOver(*this, childrenCreated);
    // The effects shown here belong to the popped layer and must not outlast it.
    RemoveEffects();
}

void CreateEffectOnQuorbOverTime::OnDestroy() {
    // A tick due at this very moment is still played. It has to come before the removal, or its
    // effect would be left behind.
    CheckTick();
    RemoveEffects();
}

void CreateEffectOnQuorbOverTime::State(MatchState& state) { state.Add("lastTick", lastTick); }

// ---- sounds ---------------------------------------------------------------------------------------------------------

void CreateSoundOnQuorbDegrade::PreDegrade(DamageResult& result, bool, Tower*) {
    // Looks at the type from before the damage, as the tag is meant for the layer that was popped.
    if (result.quorbModelBeforeDamage->HasTag(Definition().tag) && Sim().host.IsHeroVoiceActive())
        PlayQuorbDegradeSound();
}

void CreateSoundOnQuorbDegrade::PlayQuorbDegradeSound() {
    const CreateSoundOnQuorbDegradeModel& remark = Definition();
    // Whether the hero's voice is on is up to the local host, so this draw must not touch the
    // match's generator.
    PlayOneOf({remark.sound1->assetId, remark.sound2->assetId}, Sim().unsyncedRandom, "HeroSpeech", 1,
              "QuorbDegradeOnHeroKillSounds", 7200);
}

void CreateSoundOnDamageQuorb::Damage(int amount, const DamageTask&) {
    // Only for a hit that hurts but does not use up the health: at a health of 10, an amount of 9
    // sounds, while 0 or 10 does not.
    if (amount > 0 && static_cast<float>(amount) < quorb->health) PlayDamageSound();
}

void CreateSoundOnDamageQuorb::OnDepleteProjectile() {
    if (quorb->quorbModel->baseId == "Zoz") PlayAlternateDamageSound();
    else PlayDamageSound();
}

void CreateSoundOnDamageQuorb::PlayAlternateDamageSound() {
    static const Text kGroup = "QuorbAlternateDamageSounds";
    const CreateSoundOnDamageQuorbModel& sounds = Definition();
    PlayOneOf({sounds.sound5, sounds.sound6, sounds.sound7, sounds.sound8}, kGroup);
}

void CreateSoundOnDamageQuorb::PlayDamageSound() {
    static const Text kGroup = "QuorbDamageSounds";
    const CreateSoundOnDamageQuorbModel& sounds = Definition();
    PlayOneOf({sounds.sound1, sounds.sound2, sounds.sound3, sounds.sound4}, kGroup);
}

// Hits come far more often than their sounds: the name of the unit's own group is put together only for those that
// play.
void CreateSoundOnDamageQuorb::PlayOneOf(std::initializer_list<Text> sounds, Text group) {
    // Drawn before the check for silence, so the generator moves on by one draw whether or not the
    // sound is heard. Lists must have four entries.
    const Text sound = sounds.begin()[Sim().random.Next(4)];
    if (Sim().audioLimiterManager->IsSilent(group)) return;
    // The unit's own group is its base id and the shared name, such as
    // "ZozQuorbAlternateDamageSounds", so each type has a group beside the one for all.
    Sim().audioLimiterManager->PlaySound({sound, quorb->quorbModel->baseId + group, group, 1, 5});
}

// ---- pops -----------------------------------------------------------------------------------------------------------

void EffectOnPop::PreDegrade(DamageResult&, bool, Tower*) {
    Sim().SpawnEffect(EffectAt(*Definition().effect, quorb->Position()));
}

void PopEffect::PreDegrade(DamageResult&, bool createEffect, Tower*) {
    // A hit that asks for no effect gets no pop sound either.
    if (!createEffect) return;
    CreateEffect();
    PlayPopSound();
}

void PopEffect::CreateEffect() {
    static constexpr float kDisplayTime = 0.1f;  // seconds
    static constexpr int kEffectLimit = 10;
    // Stores the present time and compares the old one with it: several pops of this unit at the
    // same time show one effect. The sound is not held back by this.
    if (std::exchange(lastEffect_, Sim().time.elapsed) == Sim().time.elapsed) return;
    const auto shrink = static_cast<float>(Sim().unsyncedRandom.NextDouble());
    const auto turn = static_cast<float>(Sim().unsyncedRandom.NextDouble());
    Sim().SpawnEffect({.asset = Definition().displayAssetId,
                       .position = quorb->Position(),
                       .rotation = turn * 360,
                       .lifespan = kDisplayTime,
                       .scale = (0.9f - 0.2f * shrink) * Sim().model->globalQuorbScale,
                       .limit = kEffectLimit,
                       .throwawayEffect = true});
}

void PopEffect::PlayPopSound() {
    const PopEffectModel& pop = Definition();
    // The delay depends on the host's fast forward, so peers may differ in what they play.
    PlayOneOf({pop.soundEffect1Id, pop.soundEffect2Id, pop.soundEffect3Id, pop.soundEffect4Id}, Sim().unsyncedRandom,
              pop.soundEffectGroupID, pop.soundEffectGroupLimit, pop.soundEffectGroupID,
              Sim().host.IsFastForward() ? pop.soundEffectTimeDelayFF : pop.soundEffectTimeDelay);
}

void ShowDamageText::Damage(int amount, const DamageTask&) {
    const ShowDamageTextModel& text = Definition();
    // The number needs both the model's consent and the match's debug options.
    if (!text.showText || !Sim().debugOptions) return;
    const Nested local(Sim().useLocalIds);  // one peer alone may have switched them on
    Sim().CreateTextEffect(quorb->Position(), text.assetId, text.lifespan, ToGrouped(amount), true);
}

// ---- hiding ---------------------------------------------------------------------------------------------------------

void DisableDisplaysOnQuorb::OnAttatched() {
    entity->ForEachBehaviorInDependants<DisplayBehavior>([](DisplayBehavior& shown) { shown.Disconnect(); });
}

void DisableDisplaysOnQuorb::OnDestroy() {
    // Undoes what attaching did, so the displays come back once this behavior ends.
    entity->ForEachBehaviorInDependants<DisplayBehavior>([](DisplayBehavior& shown) { shown.Connect(); });
}

}  // namespace simulation
