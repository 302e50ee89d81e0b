#pragma once

#include "engine/objects/Component.h"

namespace engine {
class Animator;
}

// Keeps the decoration of a map from moving in step. Its chance is its own, never that of the match.
namespace maps {

// Run once, when its map has loaded.
class AnimatorBehaviors : public engine::Component {
public:
    COMPONENT(AnimatorBehaviors, engine::Component)
    virtual void run() = 0;
};

// Beside an animator.
class AnimationProperties : public engine::Component {
public:
    COMPONENT(AnimationProperties, engine::Component)
    bool enabledOnLowQuality = false;
};

// Belongs to one state of the animator on its object.
class StateBehavior : public engine::Component {
public:
    COMPONENT(StateBehavior, engine::Component)

protected:
    void OnWake() override;

private:
    virtual void OnStateEnter(engine::Animator& animator) = 0;
    virtual void OnStateUpdate(engine::Animator&) {}
    virtual void OnStateExit(engine::Animator&) {}
    void Update() override;

    util::Text state;
    async::Weak<engine::Animator> animator_;
};

// For low quality: particles go, and so do the animators that the player can do without.
void StopDecoration(engine::Object& root);

}  // namespace maps
