// What an asset can say about how it is drawn: parts to drop at low quality, and parts that keep facing the camera.
#include "display/Forward.h"
#include "display/Quality.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "maps/Clips.h"
#include "maps/Surroundings.h"
#include "util/Log.h"

namespace display {

ENUM_NAMES(RenderQuality, Low, High)

namespace {

// Acts on devices at or below its quality: switches off `behavior`, or else its whole object.
class QualityPurge : public Component {
public:
    COMPONENT(QualityPurge, Component)

protected:
    void CheckForPurge() {
        const maps::Surroundings& game = maps::Surroundings::Get();
        if (game.hasGame && (quality == RenderQuality::High || game.isLowQuality)) Purge();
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
        if (const engine::AnimationState* state = animator.CurrentState())
            maps::GoToAnimationTime(animator, state->name, 0);
        animator.SetEnabled(false);
    }

    RenderQuality quality = RenderQuality::Low;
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
        maps::GoToAnimationTime(*animator, stateName, stopAtTime);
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

// Stays so far from its parent along the line of sight: on the same spot of the screen, however that one turns.
class OffsetTowardsCamera final : public Component {
public:
    COMPONENT(OffsetTowardsCamera, Component)

private:
    void LateUpdate() override {
        static const engine::Rotation cameraFace = engine::Rotation::Euler(util::kCameraTilt - 90, 0, 0);
        const Object* parent = GetObject().Parent();
        const engine::Rotation undone = parent ? parent->WorldRotation().Inverse() : engine::Rotation();
        GetObject().SetLocalPosition(undone * cameraFace * Vector3{0, offset, 0});
    }

    float offset = 0;
};

DEFINE_COMPONENT(OffsetTowardsCamera) { FIELDS(offset); }

// Keeps one rotation in the world, however its parent turns.
class RotationReset final : public Component {
public:
    COMPONENT(RotationReset, Component)

private:
    void LateUpdate() override { GetObject().SetWorldRotation(engine::Rotation::Euler(rotation)); }

    Vector3 rotation{0, 0, 0};
};

DEFINE_COMPONENT(RotationReset) { FIELDS(rotation); }

}  // namespace
}  // namespace display
