#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"

namespace engine {

// Poses an upright figure by the way that it has come: it hops, or rocks, and rests when it is held up. It also springs
// up from a smaller size when it appears.
class Gait : public Component {
public:
    COMPONENT(Gait, Component)

private:
    void OnEnable() override;
    void LateUpdate() override;
    Pose PoseAt(float share) const;

    float stride = 10;    // units for one step
    float mostSteps = 4;  // a second
    float height = 0;     // of a hop
    Vector2 landing{1, 1}, rising{1, 1};
    float rock = 0;  // degrees
    float startSize = 1, springSeconds = 0.12f;

    std::optional<Vector2> lastPlace_;
    float phase_ = 0, vigour_ = 0, age_ = 0;
};

DEFINE_COMPONENT(Gait) { FIELDS(stride, mostSteps, height, landing, rising, rock, startSize, springSeconds); }

void Gait::OnEnable() {
    // By the golden ratio, so that those who set out one after another are never in step.
    static float lastPhase = 0;
    phase_ = lastPhase = std::fmod(lastPhase + 0.618f, 1.f);
    vigour_ = age_ = 0;
    lastPlace_.reset();
}

void Gait::LateUpdate() {
    constexpr float kSecondsToSettle = 0.15f;
    const float seconds = async::DeltaTime();
    const Vector2 place = Project(GetObject().WorldPosition());
    const float way = place.Distance(lastPlace_.value_or(place));
    lastPlace_ = place;
    age_ += seconds;
    phase_ = std::fmod(phase_ + std::min(way / stride, mostSteps * seconds), 1.f);
    vigour_ = std::clamp(vigour_ + (way > 0 ? seconds : -seconds) / kSecondsToSettle, 0.f, 1.f);
    GetObject().SetPose(PoseAt(phase_));
}

// A step is on the ground for its first quarter, and in the air for the rest.
Pose Gait::PoseAt(float share) const {
    constexpr float kOnGround = 0.25f;
    const auto arch = [](float t) { return t > 0 && t < 1 ? 4 * t * (1 - t) : 0; };
    const float flight = (share - kOnGround) / (1 - kOnGround);
    const Vector2 one{1, 1};
    const Vector2 strain = (landing - one) * arch(share / kOnGround) + (rising - one) * arch(flight * 2);
    const float size = age_ < springSeconds ? 1 + (startSize - 1) * (1 - age_ / springSeconds) : 1;
    const Vector2 scale = (one + strain * vigour_) * size;
    return {.shift = {0, height * arch(flight) * vigour_, 0},
            .turn = {0, 0, rock * (arch(share * 2) - arch(share * 2 - 1)) * vigour_},
            .scale = {scale.x, scale.y, 1},
            .alpha = GetObject().GetPose().alpha};
}

}  // namespace engine
