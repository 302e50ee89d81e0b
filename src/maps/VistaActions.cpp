// What the scene shows and plays when a map's event fires or an obstacle is sold.

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/world/ParticleSystem.h"
#include "maps/Clips.h"
#include "maps/MapEvents.h"
#include "maps/PlayInteractableAudio.h"
#include "maps/ScrollTexture.h"
#include "util/Log.h"

namespace maps {
namespace {

using async::Routine;
using engine::Animator;

// Each phase of the event has its own trigger on the same animator. A phase whose label is null or
// empty leaves the animator as it is, so a map fills in only the labels it needs.
class PlayAnimationAction : public MapVistaAction {
public:
    COMPONENT(PlayAnimationAction, MapVistaAction)
    void PerformAction() override { Trigger(triggerLabel); }
    void GotoPostAction() override { Trigger(postTriggerLabel); }
    void SetToOriginalState() override { Trigger(resetLabel); }

private:
    void Trigger(Text label) const {
        if (anim && !label.IsNullOrEmpty()) anim->SetTrigger(label);
    }
    Weak<Animator> anim;
    Text resetLabel, triggerLabel, postTriggerLabel;
};

// Overwrites the base rate of a ScrollTexture and not its multipliers, so those keep their effect:
// with a scrollSpeed of 2 and a multiplier of 0.5 the texture runs at 1 tile a second.
class ScrollTextureChangeAction : public MapVistaAction {
public:
    COMPONENT(ScrollTextureChangeAction, MapVistaAction)
    void PerformAction() override { Set(scrollSpeed, flipUVX, flipUVY); }
    void SetToOriginalState() override { Set(orgScrollSpeed, orgFlipUVX, orgFlipUVY); }

private:
    // This cannot wait for OnStart: a saved match is restored before that.
    void OnWake() override {
        // These three values are the only record of the original look, so they must be read before
        // the first PerformAction overwrites them.
        orgScrollSpeed = scrollTexture->rate;
        orgFlipUVX = scrollTexture->flipUVX;
        orgFlipUVY = scrollTexture->flipUVY;
    }
    void Set(float rate, bool flipsX, bool flipsY) const {
        if (!scrollTexture) return;
        // The flag guards the rate alone. Both flips are written either way, so an action meant
        // just for the speed must carry the flips that the texture already has.
        if (changeScrollSpeed) scrollTexture->rate = rate;
        scrollTexture->FlipX(flipsX);
        scrollTexture->FlipY(flipsY);
    }

    Weak<ScrollTexture> scrollTexture;
    float scrollSpeed = 0, orgScrollSpeed = 0;
    bool changeScrollSpeed = false, flipUVX = false, flipUVY = false, orgFlipUVX = false, orgFlipUVY = false;
};

// Shows or hides `obj`, or without one its own object.
class SwitchOnRemoveableSold : public OnRemoveableSold {
public:
    COMPONENT(SwitchOnRemoveableSold, OnRemoveableSold)

    // The scene hosts the wait, as its own object may be inactive.
    void PerformAction() override {
        if (delay > 0) waiting_ = GetObject().GetScene().StartRoutine(SwitchLater());
        else GotoPostAction();
    }
    void GotoPostAction() override { Switch(Shows()); }
    // Takes the state before the sale to be the opposite of Shows(); what the object really was is
    // not recorded.
    void SetToOriginalState() override { Switch(!Shows()); }

private:
    virtual bool Shows() const = 0;

    Routine SwitchLater() {
        co_await async::Seconds(delay);
        GotoPostAction();
    }
    void Switch(bool active) {
        // A reset or a jump to the end state ends a wait that is still running. Otherwise
        // SwitchLater would switch afterwards and, say, show an object that SetToOriginalState had
        // just hidden.
        waiting_.Stop();
        (obj ? *obj : GetObject()).SetActive(active);
    }

    float delay = 0;
    Weak<Object> obj;
    async::RoutineHandle waiting_;
};

class CreateObjectOnRemoveableSold : public SwitchOnRemoveableSold {
public:
    COMPONENT(CreateObjectOnRemoveableSold, SwitchOnRemoveableSold)

private:
    bool Shows() const override { return true; }
};

class HideObjectOnRemoveableSold : public SwitchOnRemoveableSold {
public:
    COMPONENT(HideObjectOnRemoveableSold, SwitchOnRemoveableSold)

private:
    bool Shows() const override { return false; }
};

// Puts something into the scene: where its own object is, or at `position`.
class PlaceOnRemoveableSold : public OnRemoveableSold {
public:
    COMPONENT(PlaceOnRemoveableSold, OnRemoveableSold)

protected:
    struct Spot {
        Vector3 position;
        engine::Rotation rotation;

        // Placed first and activated last, so that whatever starts on activation starts at the
        // spot.
        void Show(Object& object) const {
            object.SetWorldPosition(position);
            object.SetWorldRotation(rotation);
            object.SetActive(true);
        }
    };

    // The fixed `position` and `rotation` are in world space, the latter as Euler angles. The
    // result is a value and does not follow the object when that moves later.
    Spot PresentSpot() const {
        if (useGameObjectPosition) return {GetObject().WorldPosition(), GetObject().WorldRotation()};
        return {position, engine::Rotation::Euler(rotation)};
    }

private:
    bool useGameObjectPosition = false;
    Vector3 position = Vector3::zero, rotation = Vector3::zero;
};

// A tower's controller belongs to the display, so it is known here by name alone.
bool HasVezadoAnimator(const Object& root) {
    const engine::ComponentClass* controller = engine::ComponentClass::Find("VezadoAnimationController");
    const auto isOne = [&](const Component* component) { return component->Class().IsA(*controller); };
    // When the class is unknown, any_of is not reached, so isOne never dereferences a null
    // controller and the answer is false.
    return controller && std::ranges::any_of(root.FindAllBelow<Component>(engine::Reach::all), isOne);
}

// Tries three ways in turn: a prefab that plays by itself once shown, a prefab with a
// PlayableAnimatorSimple, and last a trigger on `animator`. The last is also reached when the
// prefab that was shown has neither.
class PlayAnimationOnRemoveableSold : public PlaceOnRemoveableSold {
public:
    COMPONENT(PlayAnimationOnRemoveableSold, PlaceOnRemoveableSold)

    void PerformAction() override {
        PlayableAnimatorSimple* simpleAnimator = nullptr;
        if (animationPrefab) {
            // An active prefab is taken to be in use, so a copy is shown in its place. An inactive
            // one is shown itself, which makes it active, and so a second sale within clipLength
            // gets a copy.
            cloned = animationPrefab->IsActive();
            inUse_ = cloned ? animationPrefab->Clone(animationPrefab->Parent()) : *animationPrefab;
            PresentSpot().Show(*inUse_);
            if (HasVezadoAnimator(*inUse_)) return;  // it plays by being activated
            simpleAnimator = inUse_->FindBelow<PlayableAnimatorSimple>(engine::Reach::all);
        }
        if (simpleAnimator) {
            simpleAnimator->Init();
            simpleAnimator->SetTime(0);
            // The object and the flag go along as arguments, since another sale may overwrite
            // inUse_ and cloned before clipLength has passed.
            StartRoutine(PutAwayLater(inUse_, cloned));
        } else if (animator) {
            animator->SetTrigger(triggerId);
        }
    }
    void SetToOriginalState() override {
        if (inUse_ && cloned) inUse_->Destroy();
    }

private:
    Routine PutAwayLater(Weak<Object> object, bool isCopy) {
        co_await async::Seconds(clipLength);
        if (object) object->SetActive(false);
        if (object && isCopy) object->Destroy();
    }

    Weak<Animator> animator;
    Text triggerId;
    Weak<Object> animationPrefab, inUse_;
    float clipLength = 0;
    bool cloned = false;
};

class PlayEffectOnRemoveableSold : public PlaceOnRemoveableSold {
public:
    COMPONENT(PlayEffectOnRemoveableSold, PlaceOnRemoveableSold)
    void PerformAction() override { GetObject().GetScene().StartRoutine(Play()); }

private:
    // Without a set duration the longest particle system decides, its delay included: 2 s after a
    // delay of 0.5 s and 1 s after a delay of 1 s give 2.5. Without any particle system the result
    // is 0.
    float ParticleLifespan() const {
        if (duration > 0) return duration;
        float longest = 0;
        for (const auto* particles : effectPrefab->FindAllBelow<engine::ParticleSystem>(engine::Reach::all))
            longest = std::max(longest, particles->duration + particles->delay);
        return longest;
    }
    Routine Play() {
        const Spot spot = PresentSpot();  // where it was sold: it may be carried off meanwhile
        co_await async::Seconds(delay);
        const Weak<Object> effect = effectPrefab->Clone(effectPrefab->Parent());
        spot.Show(*effect);
        co_await async::Seconds(ParticleLifespan());
        if (effect) effect->Destroy();
    }

    Weak<Object> effectPrefab;
    float delay = 0, duration = 0;
};

class PlaySoundOnRemoveableSold : public OnRemoveableSold {
public:
    COMPONENT(PlaySoundOnRemoveableSold, OnRemoveableSold)
    void PerformAction() override {
        // The reference is optional in the scene data, so a missing one is logged and nothing is
        // played.
        if (playInteractableAudio) playInteractableAudio->PlayAudioTrack();
        else util::LogError("PlayInteractableAudio not set");
    }

private:
    Weak<PlayInteractableAudio> playInteractableAudio;
};

DEFINE_COMPONENT(PlayAnimationAction) {
    OPTIONAL_FIELDS(anim);
    FIELDS(resetLabel, triggerLabel, postTriggerLabel);
}
DEFINE_COMPONENT(ScrollTextureChangeAction) { FIELDS(scrollTexture, scrollSpeed, changeScrollSpeed, flipUVX, flipUVY); }
DEFINE_COMPONENT(SwitchOnRemoveableSold) {
    FIELDS(delay);
    OPTIONAL_FIELDS(obj);
}
DEFINE_COMPONENT(CreateObjectOnRemoveableSold) {}
DEFINE_COMPONENT(HideObjectOnRemoveableSold) {}
DEFINE_COMPONENT(PlaceOnRemoveableSold) { FIELDS(useGameObjectPosition, position, rotation); }
DEFINE_COMPONENT(PlayAnimationOnRemoveableSold) {
    // Either may be absent, as PerformAction tests each before it uses it.
    OPTIONAL_FIELDS(animator, animationPrefab);
    FIELDS(triggerId, clipLength);
}
DEFINE_COMPONENT(PlayEffectOnRemoveableSold) { FIELDS(effectPrefab, delay, duration); }
DEFINE_COMPONENT(PlaySoundOnRemoveableSold) { OPTIONAL_FIELDS(playInteractableAudio); }

}  // namespace
}  // namespace maps
