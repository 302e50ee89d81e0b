// What an asset can say about parts to drop at low quality. Maps have such parts, so whoever reads one without a window
// needs to know the words.
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "maps/Clips.h"
#include "maps/Surroundings.h"
#include "util/Log.h"

namespace maps {

using async::Routine;
using async::Weak;
using engine::Animator;
using engine::Component;
using engine::Object;
using util::Text;

namespace {

enum class LeastQuality { Low, High };

ENUM_NAMES(LeastQuality, Low, High)

// Acts on devices at or below its quality: switches off `behavior`, or else its whole object.
class QualityPurge : public Component {
public:
    COMPONENT(QualityPurge, Component)

protected:
    void CheckForPurge() {
        const Surroundings& game = Surroundings::Get();
        if (game.hasGame && (quality == LeastQuality::High || game.isLowQuality)) Purge();
    }

    Weak<Component> behavior;  // the first component of the object that it names

private:
    void OnStart() override { CheckForPurge(); }
    virtual void Purge() {
        if (auto* animator = dynamic_cast<Animator*>(behavior.Get())) PurgeAnimator(*animator);
        else if (behavior) behavior->SetEnabled(false);
        else SetActive(false);
    }

    // It keeps the first pose of its state. One that is only switched off might never have shown any.
    static void PurgeAnimator(Animator& animator) {
        animator.Advance(0);
        if (const engine::AnimationState* state = animator.CurrentState()) GoToAnimationTime(animator, state->name, 0);
        animator.SetEnabled(false);
    }

    LeastQuality quality = LeastQuality::Low;
};

DEFINE_COMPONENT(QualityPurge) {
    OPTIONAL_FIELDS(behavior);
    FIELDS(quality);
}

class QualityPurgeDegradeToPlainMeshRenderer final : public QualityPurge {
public:
    COMPONENT(QualityPurgeDegradeToPlainMeshRenderer, QualityPurge)

private:
    void Purge() override {
        auto* skinned = dynamic_cast<engine::SkinnedMeshRenderer*>(behavior.Get());
        if (!skinned) {
            return util::LogError("No SkinnedMeshRenderer was assigned to the behaviour field: " + GetObject().Path());
        }
        Object& object = skinned->GetObject();
        object.Add<engine::MeshFilter>().mesh = skinned->mesh;
        auto& plain = object.Add<engine::MeshRenderer>();
        plain.materials = skinned->materials;
        plain.colour = skinned->colour;
        plain.plane = skinned->plane;
        plain.band = skinned->band;
        plain.order = skinned->order;
        skinned->DestroyNow();
    }
};

DEFINE_COMPONENT(QualityPurgeDegradeToPlainMeshRenderer) {}

// Holds an animator at one moment of one state.
class QualityPurgeStopAtTime final : public QualityPurge {
public:
    COMPONENT(QualityPurgeStopAtTime, QualityPurge)

private:
    void OnEnable() override {
        if (hasBeenDisabled_) CheckForPurge();
    }
    void OnDisable() override { hasBeenDisabled_ = true; }

    void Purge() override {
        if (animator) StartRoutine(Freeze());
        else util::LogError("No Animator was assigned to the animator field: " + GetObject().Path());
    }

    Routine Freeze() {
        GoToAnimationTime(*animator, stateName, stopAtTime);
        co_await async::Frames(2);
        animator->SetEnabled(false);
    }

    Weak<Animator> animator;
    Text stateName = "";
    float stopAtTime = 0;  // from 0 to 1
    bool hasBeenDisabled_ = false;
};

DEFINE_COMPONENT(QualityPurgeStopAtTime) {
    OPTIONAL_FIELDS(animator);
    FIELDS(stateName, stopAtTime);
}

}  // namespace
}  // namespace maps
