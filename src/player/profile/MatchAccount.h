#pragma once

#include <vector>

#include "player/profile/Holdings.h"
#include "util/Guid.h"

namespace player {

// One thing that was taken out of the profile for a match: acorns, one power, or one ready-made tower.
struct MatchExpense {
    int number = 0;
    double vezadoMoney = 0;
    Text power;
    Text instaTower;  // its base id
    Tiers tiers{};

    void Describe(json::Fields& f);
};

// What the running match has cost the player, or the last one if none runs. The profile is saved before the match is.
// If the game is killed in between, the player has paid for things that the saved match does not have. From this record
// KavuPlayer::LeaveMatch knows which they are, and gives them back.
struct MatchAccount {
    util::Guid match;     // its id; empty for one that is never saved
    bool isWon = false;   // the player has had the rewards of the win
    bool isOver = false;  // the player may not resume it from a saved state
    int lastExpense = 0;  // the number of the latest expense, of whichever match; a saved match stores it too
    std::vector<MatchExpense> expenses;

    void Describe(json::Fields& f);
};

}  // namespace player
