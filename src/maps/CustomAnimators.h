#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Values.h"

// Motion of scenery by curves and numbers, on game time, without an animator.
namespace maps {

struct RangeValue {
    float min = 0, max = 0;
    void Describe(engine::Fields& f);
};

// Runs through its curve, once or over and over.
class CustomAnimationComponent : public engine::Component {
public:
    COMPONENT(CustomAnimationComponent, engine::Component)

    void Trigger();  // from its beginning, whatever became of it
    virtual void Reset();

protected:
    virtual void UpdateAnimation(float currentTime) = 0;  // from 0 to 1
    float ShareAt(float currentTime) const;               // the curve's value, from 0 to 1

    async::Weak<engine::Object> target;
    engine::Curve curve{{{0, 0}, {1, 1}}};
    float speedMultiplier = 1;

private:
    void OnEnable() override;
    void Update() override;

    float duration = 1;  // seconds
    bool isPlaying = true, loop = true, disableOnEnd = false, stopPlayingOnEnd = false, resetOnEnable = true;
    double elapsed_ = 0;  // cycles
};

class CustomRotationSimple final : public engine::Component {
public:
    COMPONENT(CustomRotationSimple, engine::Component)
    float speed = 1;  // turns a second

private:
    void OnStart() override;
    void Update() override;

    async::Weak<engine::Object> target;  // else its own object
    engine::Vector3 rotationAxis{0, 0, 1};
    bool useLocalCoordinates = true;
    float minStartingOffset = 0, maxStartingOffset = 0;  // degrees
    float startingAngle_ = 0, angle_ = 0;
};

}  // namespace maps
