/*
 * Tells kinds of match apart by fixed 32-bit numbers.
 */
#pragma once

#include <cstdint>

namespace models {

enum class GameType : std::int32_t { Standard = 0, DailyChallenge = 1, Race = 2 };

}  // namespace models
