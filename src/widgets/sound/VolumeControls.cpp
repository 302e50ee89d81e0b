/*
 * Ties the controls for effects, music and hero voices to the player's preferences. The volume
 * controls hold no state of their own: slider and button both end in UpdateToggle, which stores
 * the mute and the level, changes the picture and then calls Changed. The derived classes supply
 * the keys and, for music, what must follow a change. The voice toggle works alike with a single
 * flag.
 */
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "player/GameContext.h"
#include "util/Constants.h"
#include "widgets/sound/AudioFactory.h"

namespace widgets {
namespace {

// A slider, and a button that mutes.
class VolumeControl : public Component {
public:
    COMPONENT(VolumeControl, Component)

    void OnButtonPressed() { UpdateToggle(!IsMuted(), Volume()); }

protected:
    struct Keys {
        const char *muted, *modifier;
    };
    virtual Keys PreferenceKeys() const = 0;
    // Called after both preferences are written, so an override can already read the new values.
    virtual void Changed() {}

private:
    void OnEnable() override {
        // Set before listening starts. Otherwise a level of 0.7 that the button had muted could
        // come back through OnSliderChanged as a change to 0.7 and lift the mute.
        slider->SetValue(Volume());
        UpdateToggle(IsMuted(), Volume());
        Listen(slider->onValueChanged, &VolumeControl::OnSliderChanged);
        // Makes up for the saving that UpdateToggle leaves out during a drag.
        Listen(slider->OnPointerUpEvent, [] { Context().preferences.Save(); });
    }
    void OnDisable() override {
        // When a whole screen is torn down, the slider may be gone before this component.
        if (!slider) return;
        StopListening(slider->onValueChanged);
        StopListening(slider->OnPointerUpEvent);
    }
    // Dragging to 0 mutes, and any value above 0 lifts a mute, also one set by the button.
    void OnSliderChanged(float value) { UpdateToggle(!(value > 0), value); }

    bool IsMuted() const { return Context().preferences.GetInt(PreferenceKeys().muted) == 1; }
    float Volume() const { return Context().preferences.GetFloat(PreferenceKeys().modifier, 1); }
    // The level is kept while muted, so that the button can bring it back: 0.7 stays 0.7 through
    // mute and unmute.
    void UpdateToggle(bool muted, float value) {
        Context().preferences.SetInt(PreferenceKeys().muted, muted);
        Context().preferences.SetFloat(PreferenceKeys().modifier, value);
        buttonImage->SetSprite(muted ? mutedImage : unMutedImage);
        // The disk may take longer than a frame, so a slider that is being dragged waits for its release.
        if (!slider->IsPressed()) Context().preferences.Save();
        Changed();
    }

    Weak<engine::Slider> slider;
    Weak<Image> buttonImage;
    const Sprite *mutedImage{}, *unMutedImage{};
};
DEFINE_COMPONENT(VolumeControl) {
    FIELDS(slider, buttonImage, mutedImage, unMutedImage);
    ACTION(OnButtonPressed);
}

class FXVolumeControl final : public VolumeControl {
public:
    COMPONENT(FXVolumeControl, VolumeControl)

private:
    // Players' settings are stored under these names; with a new name they would fall back to the
    // defaults.
    Keys PreferenceKeys() const override { return {"fxMuted", "fxModifier"}; }
};
DEFINE_COMPONENT(FXVolumeControl) {}

class MusicVolumeControl final : public VolumeControl {
public:
    COMPONENT(MusicVolumeControl, VolumeControl)

private:
    Keys PreferenceKeys() const override { return {"musicMuted", "musicModifier"}; }
    void Changed() override {
        // Music is already playing while the slider moves. These tasks give neither a clip nor
        // play, only the id of a track, so that it takes on the new volume instead of starting
        // again.
        if (!AudioFactory::instance) return;
        for (const Text id : {util::Constants::mainMenuMusic, util::Constants::inGameMusicUniqueId}) {
            AudioFactory::instance->ExecuteTask({.unique = true, .loop = true, .uniqueId = id});
        }
    }
};
DEFINE_COMPONENT(MusicVolumeControl) {}

class HeroVoiceToggleControl final : public Component {
public:
    COMPONENT(HeroVoiceToggleControl, Component)

private:
    void OnWake() override { Listen(heroVoiceToggleButton->onValueChanged, &HeroVoiceToggleControl::ToggleHeroVoice); }
    void OnEnable() override { ToggleHeroVoice(AudioFactory::HeroVoiceActive()); }
    void ToggleHeroVoice(bool voicesOn) {
        // Needed when the screen opens, as OnEnable brings the stored value here; after a click
        // the toggle already stands so.
        heroVoiceToggleButton->SetOn(voicesOn);
        if (heroVoiceToggleAnimator) heroVoiceToggleAnimator->SetInteger("VisibleState", voicesOn);
        Context().preferences.SetInt("heroVOActive", voicesOn);
        Context().preferences.Save();
    }

    Weak<Toggle> heroVoiceToggleButton;
    Weak<Animator> heroVoiceToggleAnimator;
};
DEFINE_COMPONENT(HeroVoiceToggleControl) {
    FIELDS(heroVoiceToggleButton);
    OPTIONAL_FIELDS(heroVoiceToggleAnimator);
}

}  // namespace
}  // namespace widgets
