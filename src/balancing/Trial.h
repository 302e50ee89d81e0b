#pragma once

#include <string>
#include <vector>

#include "balancing/Arena.h"

namespace balancing {

// The whole life of one state or level: it is bought, fights a wave of everything, uses its abilities, is saved at the
// round's end, restored, fights on and is sold. Returns what went wrong, errors in the log included.
std::vector<std::string> Try(GameModel& data, TowerModel& state);

}  // namespace balancing
