#pragma once

#include "util/Numbers.h"

namespace bridge {

// How many ticks to run in a frame of this length. `stepTarget` holds the ticks that are still due, with the fraction
// that remains.
inline int TakeTicks(float& stepTarget, float timeScale, float seconds) {
    constexpr int kMostInAFrame = 3;                  // a machine that cannot keep up plays more slowly
    constexpr float kLongestSteadyFrame = 1.0f / 30;  // after one that is only uneven, a tick waits for the next
    if (timeScale <= 0) return 0;
    const float most = kMostInAFrame + (seconds <= kLongestSteadyFrame ? 1 : 0);
    stepTarget = util::Min(stepTarget + timeScale * seconds / util::kFixedUpdateTime, most);
    const int ticks = util::Min(util::TruncToInt(stepTarget), kMostInAFrame);
    stepTarget -= static_cast<float>(ticks);
    return ticks;
}

}  // namespace bridge
