/*
 * Answers clicks in the menu's world with a clip, a burst of particles or a spin. OnInteract
 * decides whether a click is taken and notes the times; the methods that run each frame then do
 * the work. The three can stand side by side on one object: the particles look up a clip's length
 * in the animator beside them, and the spin asks the PlayInteractableClip beside it, so that each
 * can stay busy while the clip lasts.
 */
#include "display/props/Interactable.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/ParticleSystem.h"
#include "maps/Clips.h"
#include "maps/CustomAnimators.h"
#include "maps/PlayInteractableAudio.h"

namespace display {

DEFINE_COMPONENT(InteractableObject) {}

DEFINE_COMPONENT(PlayInteractableClip) {
    FIELDS(animationClip, noInterrupt, activationsTillDestroy);
    OPTIONAL_FIELDS(animator, interactableAudio);
}

const engine::AnimationState* PlayInteractableClip::Clip() const {
    // Falls back to the animator beside it even before OnStart has stored that one, so another
    // component may ask for ClipLength in its own OnStart, whichever starts first.
    const Animator* player = animator ? animator.Get() : Get<Animator>();
    return player ? maps::FindClip(*player, animationClip) : nullptr;
}

float PlayInteractableClip::ClipLength() const { return Clip() ? Clip()->seconds : 0; }

void PlayInteractableClip::OnStart() {
    if (!animator) animator = Get<Animator>();
    // The clip is shown by hand through SetClipTime, so the animator must not run by itself.
    // Without a clip it is left as it was.
    if (Clip()) animator->SetEnabled(false);
}

void PlayInteractableClip::OnInteract() {
    // With noInterrupt and a clip of 2 seconds, a click taken at 10 blocks those before 12.
    // Otherwise a new click starts the clip from the beginning.
    if (!animator || !Clip() || (noInterrupt && async::Time() - lastTriggered_ < ClipLength())) return;
    // At the limit, further clicks are ignored and the object stays. Zero or less means no limit.
    if (activationsTillDestroy > 0 && activations_ >= activationsTillDestroy) return;
    ++activations_;
    clipTime_ = 0;
    isPlaying_ = true;
    lastTriggered_ = async::Time();
    if (interactableAudio) interactableAudio->PlayAudioTrack();
}

void PlayInteractableClip::Animate() {
    if (!isPlaying_) return;
    const float before = ClipTime();
    SetClipTime(before + async::DeltaTime());
    // Gets both ends of the step, so that events between two frames are not lost.
    animator->RaiseEvents(*Clip(), before, ClipTime());
    // Tested after the step, so the last moment shown may lie just past the end: from 0.98 to 1.01
    // in a clip of 1 second. A clip of no length stops after its first step.
    isPlaying_ = NormalizedTime() <= 1;
}

void PlayInteractableClip::SetClipTime(float seconds) {
    clipTime_ = seconds;
    // A list of one moment: this state alone makes up the pose.
    const Animator::Moment moment{Clip(), clipTime_};
    animator->Show({&moment, 1});
}

namespace {

// Lets particles fly, and then takes no click for a while.
class PlayInteractableEffect final : public InteractableObject {
public:
    COMPONENT(PlayInteractableEffect, InteractableObject)

    void OnInteract() override {
        if (isActive_) return;
        isActive_ = true;
        timeToTrigger_ = async::Time() + delay;
        const Animator* animator = Get<Animator>();
        const engine::AnimationState* busy = animator ? maps::FindClip(*animator, clip) : nullptr;
        // Without an animator or a matching clip, only the delay keeps it busy.
        waitForAnimation_ = async::Time() + (busy ? busy->seconds : 0);
    }

private:
    void Update() override {
        if (timeToTrigger_ && async::Time() > *timeToTrigger_) {
            // Cleared so that one click starts one effect; the test below also reads the empty
            // value as "has been started".
            timeToTrigger_.reset();
            engine::ParticleSystem& system = IdleEffect();
            if (effectLocationMarker) system.GetObject().SetWorldPosition(effectLocationMarker->WorldPosition());
            system.Play();
        }
        // Free again when both are over: a delay of 1 and a clip of 3 seconds block for 3, a delay
        // of 5 and the same clip for 5.
        if (!timeToTrigger_ && async::Time() > waitForAnimation_) isActive_ = false;
    }

    engine::ParticleSystem& IdleEffect() {
        // A system that has finished is used again, so the pool grows only when all of its systems
        // are still alive or gone.
        const auto idle =
            std::ranges::find_if(particles_, [](const auto& system) { return system && !system->IsAlive(); });
        if (idle != particles_.end()) return **idle;
        Object& copy = effect->Instantiate(effect->name, *effect->Parent());  // so it goes with the scene
        copy.SetWorldPosition(GetObject().WorldPosition());
        // The template must have a particle system, since the result is dereferenced at once.
        return *particles_.emplace_back(copy.FindBelow<engine::ParticleSystem>());
    }

    Weak<Object> effect;  // an inactive template, no root of its scene
    Weak<Object> effectLocationMarker;
    float delay = 0;
    Text clip;  // a state of the animator beside it: it is busy for as long as that lasts

    bool isActive_ = false;
    std::optional<double> timeToTrigger_;
    double waitForAnimation_ = 0;
    std::vector<Weak<engine::ParticleSystem>> particles_;
};

DEFINE_COMPONENT(PlayInteractableEffect) {
    FIELDS(effect, delay, clip);
    OPTIONAL_FIELDS(effectLocationMarker);
}

// A click spins the rotator below it up, and it runs down again. Speeds are turns a second, and change once a frame.
class SpeedUpSlowDownRotation final : public InteractableObject {
public:
    COMPONENT(SpeedUpSlowDownRotation, InteractableObject)

    void OnInteract() override {
        // triggerTime_ less the offset is the time of the last click taken. With an offset of 0.5
        // and a clip of 2 seconds, a click at 10 sets 10.5, and the next is taken from 12 on.
        if (!rotator_ || async::Time() < triggerTime_ - triggerOffset + timeToWait_) return;
        triggerTime_ = async::Time() + triggerOffset;
        phase_ = Phase::accelerating;
    }

private:
    enum class Phase : std::uint8_t { idle, accelerating, decelerating };

    void OnStart() override {
        rotator_ = GetObject().FindBelow<maps::CustomRotationSimple>();
        // Read once here and not at the click, so a click during a spin cannot make a raised speed
        // the base.
        if (rotator_) baseSpeed_ = rotator_->speed;
        if (const auto* clip = Get<PlayInteractableClip>()) timeToWait_ = clip->ClipLength();
    }

    void Update() override {
        if (phase_ == Phase::idle || async::Time() < triggerTime_) return;
        const float direction = anticlockwise ? -1 : 1;
        float& speed = rotator_->speed;
        // Multiplying by the direction makes the speed positive the way it spins, so one
        // comparison serves both. From rest, the default values take about 20 frames up to 1 and
        // about 100 down to 0.
        if (phase_ == Phase::accelerating) {
            if (speed * direction < maxSpeed) speed += acceleration * direction;
            else phase_ = Phase::decelerating;
        } else if (speed * direction > minSpeed) {
            speed -= deceleration * direction;
        } else {
            // Set exactly, since the steps may end a little below minSpeed and the base may differ
            // from it.
            speed = baseSpeed_;
            phase_ = Phase::idle;
        }
    }

    bool anticlockwise = false;
    float maxSpeed = 1, minSpeed = 0, acceleration = 0.05f, deceleration = 0.01f;
    float triggerOffset = 0;  // seconds from the click

    Weak<maps::CustomRotationSimple> rotator_;
    Phase phase_ = Phase::idle;
    float baseSpeed_ = 0, timeToWait_ = 0;
    double triggerTime_ = -9999;  // when the last click that it took began to act
};

DEFINE_COMPONENT(SpeedUpSlowDownRotation) {
    FIELDS(anticlockwise, maxSpeed, minSpeed, acceleration, deceleration, triggerOffset);
}

}  // namespace
}  // namespace display
