#pragma once

#include <cmath>

namespace player {

// Acorns for a win. Only the first one of a mode on its map is paid in full.
inline float WinReward(float inFull, bool isFirst) { return isFirst ? inFull : std::floor(inFull * 0.2f); }

}  // namespace player
