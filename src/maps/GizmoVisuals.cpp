// What the scene shows and plays of a gizmo. A restart keeps the scene, so OnMapStart may find them switched on.

#include <fmt/format.h>

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/WorldText.h"
#include "maps/MapGizmos.h"
#include "maps/ScrollTexture.h"
#include "maps/Surroundings.h"
#include "util/Numbers.h"

namespace maps {
namespace {

// Turns the gizmo's switching into a pair of animator triggers, and remembers the state so that a
// restart can undo it.
class GizmoAnimation : public MapGizmoVistaBehavior {
public:
    COMPONENT(GizmoAnimation, MapGizmoVistaBehavior)
    void OnMapStart() override {
        // Only a gizmo left on is switched off; one that is off gets no trigger.
        if (isOn_) OnDeactivate();
    }
    void OnActivate() override { Switch(true); }
    void OnDeactivate() override { Switch(false); }

private:
    void Switch(bool on) {
        isOn_ = on;
        if (!animator) return;
        // Takes back the opposite trigger first, so that quick switching does not leave both set.
        animator->ResetTrigger(on ? onDeactivateName : onActivateName);
        animator->SetTrigger(on ? onActivateName : onDeactivateName);
    }

    Weak<engine::Animator> animator;
    Text onActivateName, onDeactivateName;
    bool isOn_ = false;
};

class GizmoAnimationAudio : public MapGizmoVistaBehavior {
public:
    COMPONENT(GizmoAnimationAudio, MapGizmoVistaBehavior)
    void OnActivate() override { Play(onActivateClip); }
    void OnDeactivate() override { Play(onDeactivateClip); }

private:
    static void Play(const engine::AudioClip* clip) {
        // Without a clip that switch is silent.
        if (clip) Surroundings::Get().onSound.Raise({.clip = clip});
    }
    const engine::AudioClip *onActivateClip = nullptr, *onDeactivateClip = nullptr;
};

// Keeps at most one multiplier of its own on each texture, and swaps it when the gizmo switches.
class GizmoScrollTextureRateChanger : public MapGizmoVistaBehavior {
public:
    COMPONENT(GizmoScrollTextureRateChanger, MapGizmoVistaBehavior)
    void OnMapStart() override { PutInForce(onDeactivateMultiplier); }
    void OnActivate() override { PutInForce(onActivateMultiplier); }
    void OnDeactivate() override { PutInForce(onDeactivateMultiplier); }

private:
    // Marks a multiplier as absent, which leaves 0 free as a real value.
    static constexpr float kNotSet = -123;

    void PutInForce(float multiplier) {
        for (const Weak<ScrollTexture>& texture : scrollTextures) {
            if (texture && multiplier != kNotSet) texture->AddRateMultiplier(multiplier);
            // Takes back just what was put in force before. With 1 for off and 3 for on,
            // activation adds 3 and removes 1, and a restart while on adds 1 and removes 3. At the
            // first start nothing is in force, so nothing is removed.
            if (texture && inForce_ != kNotSet) texture->RemoveRateMultiplier(inForce_);
        }
        inForce_ = multiplier;
    }

    std::vector<Weak<ScrollTexture>> scrollTextures;
    float onActivateMultiplier = kNotSet, onDeactivateMultiplier = kNotSet, inForce_ = kNotSet;
};

class GizmoTimeDisplay : public MapGizmoVistaBehavior {
public:
    COMPONENT(GizmoTimeDisplay, MapGizmoVistaBehavior)
    void OnMapStart() override { OnUpdateTimeDisplay(0); }
    void OnUpdateTimeDisplay(float timeSecs) override {
        const int seconds = util::TruncToInt(timeSecs);
        // Whole hours drop out and fractions are cut off: 3725.9 seconds show as 02:05.
        if (text) text->text = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    }

private:
    Weak<engine::WorldText> text;
};

DEFINE_COMPONENT(GizmoAnimation) { FIELDS(animator, onActivateName, onDeactivateName); }
DEFINE_COMPONENT(GizmoAnimationAudio) { FIELDS(onActivateClip, onDeactivateClip); }
DEFINE_COMPONENT(GizmoScrollTextureRateChanger) {
    FIELDS(scrollTextures, onActivateMultiplier, onDeactivateMultiplier);
}
DEFINE_COMPONENT(GizmoTimeDisplay) { FIELDS(text); }

}  // namespace
}  // namespace maps
