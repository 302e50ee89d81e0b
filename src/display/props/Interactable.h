#pragma once

#include "display/Forward.h"

namespace maps {
class PlayInteractableAudio;
}

namespace display {

// Something in the menu's world that answers a click. Whoever picks its object calls all of these on it.
class InteractableObject : public Component {
public:
    COMPONENT(InteractableObject, Component)
    virtual void OnInteract() {}
};

// Plays a state of an animator that is otherwise still.
class PlayInteractableClip final : public InteractableObject {
public:
    COMPONENT(PlayInteractableClip, InteractableObject)
    void OnInteract() override;
    float ClipLength() const;  // 0 without a clip

    // With a clip, once it has started. Setting the time shows that moment of it.
    float ClipTime() const { return clipTime_; }
    float NormalizedTime() const { return clipTime_ / ClipLength(); }
    void SetClipTime(float seconds);
    void SetNormalizedTime(float share) { SetClipTime(share * ClipLength()); }

private:
    void OnStart() override;
    void Animate() override;
    const engine::AnimationState* Clip() const;

    Text animationClip;
    Weak<Animator> animator;  // else the one beside it
    Weak<maps::PlayInteractableAudio> interactableAudio;
    bool noInterrupt = false;
    int activationsTillDestroy = -1;  // above 0: it answers so many times

    double lastTriggered_ = -9999;
    int activations_ = 0;
    float clipTime_ = 0;
    bool isPlaying_ = false;
};

}  // namespace display
