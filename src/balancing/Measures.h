#pragma once

#include <algorithm>
#include <array>

#include "balancing/Arena.h"

namespace balancing {

// Damage a second in the arena, without abilities.
struct Power {
    float stream = 0;   // to an unbroken row of dummies
    float carrier = 0;  // to one Rir
    float help = 0;     // of what helps others: how much more four darts and the tower do than the darts alone

    float Best() const { return std::max({stream, carrier, help}); }
};

Power MeasurePower(GameModel& data, TowerModel& state);
// To a bunch of dummies, after a minute of rest.
float MeasureAmbush(GameModel& data, TowerModel& state);
// A tower that earns should pay for itself in so many rounds.
inline constexpr float kRoundsToPayBack = 14;
// What its price asks of it.
float PlannedPower(const GameModel& data, const TowerModel& state);

bool MayEarnCash(const TowerModel& state);
// Cash a round, for a player who picks up everything and empties his bank now and then, or only at the end.
float MeasureIncome(GameModel& data, TowerModel& state, bool isAttended = true);

// What a tower can be good for. Damage a second, unless it says otherwise.
enum class Use {
    Crowd,    // an unbroken row
    Carrier,  // one Rir
    Ambush,   // a bunch, after a minute of rest
    Afar,     // a row that comes nowhere near
    Camo,     // the row again, of such units
    Lead,
    Purple,
    Rounds,        // four of the game, with its abilities and for its neighbours too
    Help,          // to four darts
    HelpWithCamo,  // which they don't see by themselves
    HelpWithLead,
    Hold,          // how much longer small ones stay on the road, as a share
    HoldCarriers,  // likewise
    Income,        // cash a round, with that of more pops
    IdleIncome,    // cash a round, for a player who looks after it only at the end
    Count
};
inline constexpr std::size_t kUses = static_cast<std::size_t>(Use::Count);
using Profile = std::array<float, kUses>;

Profile MeasureProfile(GameModel& data, TowerModel& state);
// What its price would ask of a tower that is for nothing else.
float PlannedUse(const GameModel& data, const TowerModel& state, Use use);

}  // namespace balancing
