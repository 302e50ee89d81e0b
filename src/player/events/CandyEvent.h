#pragma once

#include <vector>

#include "player/Forward.h"

namespace models {
struct MatchRules;
}

namespace player {

// A step of the launch: while a candy event runs, and the chosen match takes part, switches it on in the event's look.
void AddCandyEvent(const GameContext& context, std::vector<Text>& activeMods, models::MatchRules& rules);

}  // namespace player
