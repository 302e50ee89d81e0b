/*
 * Turns the way a figure has covered in the picture into a pose. LateUpdate measures that way
 * since the last frame, Advance moves the phase and vigour on by it, and CurrentPose works out
 * shift, turn and scale from those two and the time since SpringUp. Follow puts another's progress
 * in place of this measuring until OnEnable starts afresh.
 */
#include "engine/world/Gait.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"

namespace engine {

DEFINE_COMPONENT(Gait) { FIELDS(stride, mostSteps, height, landing, rising, rock, startSize, springSeconds); }

Gait::Progress Gait::Progress::OfWalker(int number) {
    constexpr double kGoldenRatio = 0.6180339887;
    // Only the fraction is kept: 1, 2 and 3 give about 0.618, 0.236 and 0.854.
    return {.phase = static_cast<float>(std::fmod(std::abs(number * kGoldenRatio), 1))};
}

void Gait::OnEnable() {
    static std::uint16_t walkers = 0;
    progress_ = Progress::OfWalker(++walkers);
    isLed_ = false;
    // Forgotten, so that a move made while disabled does not count as walking; the first frame
    // then measures a way of 0.
    lastPlace_.reset();
    SpringUp();
}

void Gait::SpringUp() { bornAt_ = async::Time(); }

void Gait::Advance(Progress& progress, float way, float seconds) const {
    constexpr float kSecondsToSettle = 0.15f;
    constexpr float kLongestWait = 0.04f;  // not every frame brings a tick
    progress.stillFor = way > 0 ? 0 : progress.stillFor + seconds;
    // The cap keeps a sudden jump from spinning the phase: at 4 steps a second, a frame of 0.02
    // seconds adds at most 0.08 of a step.
    progress.phase += std::min(way / stride, mostSteps * seconds);
    progress.phase -= std::floor(progress.phase);
    // Vigour takes 0.15 seconds from one end to the other, and starts to fall only once the figure
    // has been still for kLongestWait.
    const float change = (progress.stillFor < kLongestWait ? seconds : -seconds) / kSecondsToSettle;
    progress.vigour = std::clamp(progress.vigour + change, 0.f, 1.f);
}

void Gait::Follow(const Progress& progress) {
    progress_ = progress;
    isLed_ = true;
    GetObject().SetPose(CurrentPose());
}

void Gait::LateUpdate() {
    if (isLed_) return;
    const Vector2 place = Project(GetObject().WorldPosition());
    Advance(progress_, place.Distance(lastPlace_.value_or(place)), async::DeltaTime());
    lastPlace_ = place;
    GetObject().SetPose(CurrentPose());
}

// A step is on the ground for its first quarter, and in the air for the rest.
Pose Gait::CurrentPose() const {
    constexpr float kOnGround = 0.25f;
    // A parabola that is 0 at both ends, 1 in the middle and 0 outside, so a negative flight on
    // the ground gives no lift.
    const auto arch = [](float t) { return t > 0 && t < 1 ? 4 * t * (1 - t) : 0; };
    const float share = progress_.phase, vigour = progress_.vigour;
    // A phase of 0.625 gives 0.5, the top of the hop. The rising strain runs on twice the flight,
    // so it is over by then.
    const float flight = (share - kOnGround) / (1 - kOnGround);
    const auto age = static_cast<float>(async::Time() - bornAt_);
    const Vector2 one{1, 1};
    const Vector2 strain = (landing - one) * arch(share / kOnGround) + (rising - one) * arch(flight * 2);
    // From a startSize of 0.5, halfway through the spring the size is 0.75. With springSeconds at
    // 0 the comparison fails, which also avoids the division.
    const float size = age < springSeconds ? 1 + (startSize - 1) * (1 - age / springSeconds) : 1;
    const Vector2 scale = (one + strain * vigour) * size;
    return {.shift = {0, height * arch(flight) * vigour, 0},
            .turn = {0, 0, rock * (arch(share * 2) - arch(share * 2 - 1)) * vigour},
            .scale = {scale.x, scale.y, 1},
            .alpha = GetObject().GetPose().alpha};
}

}  // namespace engine
