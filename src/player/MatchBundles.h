#pragma once

#include <cstddef>
#include <vector>

#include "player/Forward.h"

namespace models {
struct MatchRules;
}

namespace player {

// What decides which bundles of modifiers a match is played with, in the game as in the tools that play without it.
struct MatchBundles {
    Text difficulty, mode;
    std::size_t players = 1;
    bool doubleCash = false;
    std::vector<Text> events;  // of the day, such as the candy event
    const DailyChallengeModel* challenge = nullptr;
    std::vector<Text> knowledge;

    // Their names, in the order in which they act. What a challenge makes of its own bundle is added to the rules.
    std::vector<Text> InOrder(const models::GameModel& shared, models::MatchRules& rules) const;
};

}  // namespace player
