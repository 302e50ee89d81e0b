#pragma once

#include <vector>

#include "display/Forward.h"
#include "util/Timers.h"

namespace display {

// Times the drawing of the camera beside it.
class RenderTimeTracker final : public Component {
public:
    COMPONENT(RenderTimeTracker, Component)
    util::AverageTime renderTime;

private:
    void OnWake() override;
};

// Gives a tracker to every camera that is loaded when it starts. For whoever develops the game.
class CameraManager final : public Component {
public:
    COMPONENT(CameraManager, Component)
    float averageRenderTime() const;  // milliseconds a frame, of all of them together

private:
    void OnStart() override;
    std::vector<Weak<RenderTimeTracker>> renderTimeTrackers_;
};

}  // namespace display
