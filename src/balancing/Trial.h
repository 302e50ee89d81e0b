#pragma once

#include <string>
#include <vector>

#include "balancing/Arena.h"

namespace balancing {

// The whole life of one state or level: it is bought, fights a wave of everything, uses its abilities, is saved at the
// round's end, restored, fights on and is sold. Returns what went wrong, errors in the log included.
std::vector<std::string> Try(GameModel& data, TowerModel& state);

// A number for how a fight goes: where each quorb is and what it has left, second by second, and what they pay. Towers
// with the same number do the same.
std::size_t CourseOfAFight(GameModel& data, TowerModel& state);

}  // namespace balancing
