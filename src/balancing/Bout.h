#pragma once

#include "balancing/Arena.h"

namespace balancing {

// A few rounds of the game in the arena, from the time when a player has such a tower, and with more quorbs than it and
// its neighbours can stop. What a change is worth shows in a second bout with that change.
struct Bout {
    static constexpr int kRounds = 4;

    enum class Subject { Absent, Present };
    static Bout Play(GameModel& data, TowerModel& state, Subject subject, std::vector<Text> abilities = {},
                     int seed = 1);

    float leaked;  // health
    float earned;  // cash, but not that of pops
    float cash;    // all of it
    float seconds;
};

}  // namespace balancing
