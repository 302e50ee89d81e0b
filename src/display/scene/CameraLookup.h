#pragma once

#include "display/Forward.h"

namespace display {

// The match's camera. It draws the outlines too, and the menu's world brings a camera of its own.
class CameraLookup final : public Component {
public:
    COMPONENT(CameraLookup, Component)
    static inline Weak<CameraLookup> instance;

    Weak<engine::Camera> Scene;  // its object is inactive outside a match

private:
    void OnWake() override { instance = this; }
};

}  // namespace display
