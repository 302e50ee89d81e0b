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

// What the profile knows of the running match, or of the last one. The profile is written before the match, so after a
// kill it may know more than the saved match does; this record then says what happens to the difference
// (KavuPlayer::LeaveMatch).
struct MatchAccount {
    util::Guid match;     // its id; empty for one that is never saved
    bool isWon = false;   // and all that the win brings is in the profile
    bool isOver = false;  // no saved state of it may be resumed
    int lastExpense = 0;  // counts on from match to match; a saved match notes where it stood
    std::vector<MatchExpense> expenses;

    void Describe(json::Fields& f);
};

}  // namespace player
