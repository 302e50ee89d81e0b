#pragma once

#include <optional>

#include "engine/objects/Component.h"

namespace engine {

// Poses an upright figure by the way that it has come: it hops, or rocks, and rests when it is held up. It also springs
// up from a smaller size when it appears.
class Gait final : public Component {
public:
    COMPONENT(Gait, Component)

    struct Progress {
        float phase = 0;     // of the step
        float vigour = 0;    // 0 at rest, 1 under way
        float stillFor = 1;  // seconds

        static Progress OfWalker(int number);  // neighbouring numbers are never in step
    };

    void Advance(Progress& progress, float way, float seconds) const;
    // For figures that share one progress. Until it is next activated, it no longer watches its own object.
    void Follow(const Progress& progress);
    void SpringUp();

private:
    void OnEnable() override;
    void LateUpdate() override;
    Pose CurrentPose() const;

    float stride = 10;    // units for one step
    float mostSteps = 4;  // a second
    float height = 0;     // of a hop
    Vector2 landing{1, 1}, rising{1, 1};
    float rock = 0;  // degrees
    float startSize = 1, springSeconds = 0.12f;

    Progress progress_;
    std::optional<Vector2> lastPlace_;
    double bornAt_ = 0;
    bool isLed_ = false;
};

}  // namespace engine
