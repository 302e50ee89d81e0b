/*
 * Turns clicks, drags, toggles and events of the game into sounds, nearly all of them by way of
 * AudioFactory. The clips come from documents through FIELDS, and a document can call the methods
 * that are listed as ACTION. Components on the controls react by themselves, while code goes
 * through the instance of EventSounds or GenericUIButtonClickSounds. Both kinds of button click
 * end in the same static Play, so a change there concerns both.
 */
#include "widgets/sound/Sounds.h"

#include <fmt/format.h>

#include <utility>

#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/world/AudioSource.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/sound/AudioFactory.h"

namespace widgets {
namespace {

using engine::AudioClip;
using engine::PointerEvent;

// On a control or below it: a click sounds, and so does one that is refused.
class ClickSound final : public Component {
public:
    COMPONENT(ClickSound, Component)

private:
    void OnWake() override {
        // Looked up once, on waking. Without a control the component stays silent.
        engine::Control* control = GetObject().FindAbove<engine::Control>();
        if (control)
            Listen(control->onPointerClick,
                   [this](bool isTaken) { GenericUIButtonClickSounds::Play(isTaken ? clip : refused); });
    }

    const AudioClip *clip{}, *refused{};
};
DEFINE_COMPONENT(ClickSound) { FIELDS(clip, refused); }

// Ticks while a slider is held, at the volume that it sets.
class PlaySoundOnDrag final : public Component, public engine::PressHandler, public engine::DragHandler {
public:
    COMPONENT(PlaySoundOnDrag, Component)

    void OnPointerDown(const PointerEvent&) override { Tick(true); }
    void OnDrag(const PointerEvent&) override { Tick(true); }
    void OnPointerUp(const PointerEvent&) override { Tick(false); }

private:
    // A slider that is switched off while held must not leave its loop running.
    void OnDisable() override { Tick(false); }
    void Tick(bool goesOn) {
        // A press gives play and loop, each drag after it loop without play, and the release
        // neither, which ends the loop. A second end, such as OnDisable after the release, finds
        // wasPlaying false and sends nothing.
        const bool wasPlaying = std::exchange(isPlaying, goesOn);
        if (!sound || !AudioFactory::instance || !(goesOn || wasPlaying)) return;
        AudioFactory::instance->ExecuteTask({.assetId = sound->name,
                                             .play = !wasPlaying,
                                             .unique = true,
                                             .loop = goesOn,
                                             .uniqueId = "fxTick",
                                             .groupId = "FXSliderSound"});
    }

    const AudioClip* sound = nullptr;
    bool isPlaying = false;
};
DEFINE_COMPONENT(PlaySoundOnDrag) { FIELDS(sound); }

// For the events of states: do="AnimationAudio.PlayAudioTrack(Sounds/Page)". The game's root has one.
class AnimationAudio final : public Component {
public:
    COMPONENT(AnimationAudio, Component)

    void PlayAudioTrack(std::string_view audioClip) const { AudioFactory::Play(GetAudioClip(audioClip)); }
    void PlayAudioClip() const {
        if (!audioSource) return;
        // This source plays without AudioFactory, so it has to be given the volume of the effects
        // before each start.
        audioSource->SetVolume(AudioFactory::FxVolume());
        audioSource->Play();
    }

private:
    Weak<engine::AudioSource> audioSource;
};
DEFINE_COMPONENT(AnimationAudio) {
    OPTIONAL_FIELDS(audioSource);
    ACTION(PlayAudioTrack);
    ACTION(PlayAudioClip);
}

}  // namespace

DEFINE_COMPONENT(EventSounds) {
    FIELDS(towerLevelUpEventSound, towerUpgradeEventSound, collectLootSound, openChestSound, sellSound, activateSound,
           unlockSound, unlock2Sound, playerLevelUpSound, heroUnlockedSound, victorySound, defeatSound, raceStartSound,
           alertSound, disconnectedSound);
    // Of these sounds only this one can be called from a document; the others are started by code.
    ACTION(PlayUnlockSound);
}

void EventSounds::Play(Clip clip) { AudioFactory::Play(clip, "EventSounds"); }

void EventSounds::PlayRaceStartSound() const { AudioFactory::Play(raceStartSound, "startRacesSound", 1); }

void EventSounds::PlayHeroUnlockSound(std::string_view heroID, std::string_view skinID,
                                      bool playHeroSelectedSound) const {
    // The voice is asked for at once, without waiting for this sound to end.
    Play(heroUnlockedSound);
    if (playHeroSelectedSound) PlayHeroSelectedSound(heroID, skinID);
}

void EventSounds::PlayHeroSelectedSound(std::string_view heroID, std::string_view skinID) const {
    for (const std::string& name : {std::string(skinID), util::ToLower(skinID)})
        util::LogInformation("Skin name: " + name);
    // Every hero has a clip "Select" and a clip "Level", which his own document needs too.
    const bool isInCostume = !skinID.empty() && !util::IsSameIgnoringCase(skinID, heroID);
    const Clip clip = GetAudioClip(fmt::format("Sounds/Heroes/{}/{}", heroID, isInCostume ? "Level" : "Select"));
    if (clip) Play(clip);
    else util::LogError("reminder to make a voiceclip for new hero");
}

DEFINE_COMPONENT(GenericUIButtonClickSounds) {
    FIELDS(clickSound, click2Sound, click3Sound, returnSound, return2Sound, tickSound, refusedSound);
    // PlayRefusedSound is not among them: it is for code, and ClickSound brings its own clip for a
    // refusal.
    ACTION(PlayClickSound);
    ACTION(PlayClick2Sound);
    ACTION(PlayClick3Sound);
    ACTION(PlayReturnSound);
    ACTION(PlayReturn2Sound);
    ACTION(PlayTickSound);
}

void GenericUIButtonClickSounds::Play(const AudioClip* clip) {
    AudioFactory::Play(clip, "GenericUIButtonClickSounds", 1);
}

DEFINE_COMPONENT(GenericUIToggleClickSounds) {
    FIELDS(clickSound, returnSound, toggle);
    ACTION(PlaySound);
}

void GenericUIToggleClickSounds::PlaySound() const {
    if (!toggle->IsOn()) return;
    // Each clip has a name of its own. Under a common one the second would cut off the first, as
    // clicks do.
    AudioFactory::Play(clickSound, "GenericUIToggleButtonClickSounds", 1);
    AudioFactory::Play(returnSound, "GenericUIToggleButtonReturnSounds", 1);
}

}  // namespace widgets
