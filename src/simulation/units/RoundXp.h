#pragma once

#include <iterator>

#include "util/Numbers.h"

namespace simulation {

// The experience that a round is worth, counted from 0. The first rating is the difficulty's, the second the map's.
inline float XpOfRound(int round, float difficultyRating, int mapRating) {
    using util::Max;
    constexpr float kScaleOfMaps[] = {1.0f, 1.1f, 1.2f, 1.3f, 1.4f};
    const int r = round;
    const float xp = difficultyRating * static_cast<float>((r + Max(r - 19, 0)) * 20 + Max(r - 49, 0) * 50 + 40);
    return mapRating >= 0 && mapRating < std::ssize(kScaleOfMaps) ? xp * kScaleOfMaps[mapRating] : xp;
}

}  // namespace simulation
