#pragma once

#include "engine/objects/Component.h"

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

// For low quality: particles go, and so do the animators that the player can do without.
void StopDecoration(engine::Object& root);

}  // namespace maps
