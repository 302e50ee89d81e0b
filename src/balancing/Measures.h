#pragma once

#include <algorithm>

#include "balancing/Arena.h"

namespace balancing {

// Damage a second in the arena, without abilities.
struct Power {
    float stream = 0;   // to an unbroken row of dummies
    float carrier = 0;  // to one Rir
    float help = 0;     // of supports and slows: how much more four darts and the tower do than the darts alone

    float Best() const { return std::max({stream, carrier, help}); }
};

Power MeasurePower(GameModel& data, TowerModel& state);
// What its price asks of it.
float PlannedPower(const GameModel& data, const TowerModel& state);

bool EarnsCash(const TowerModel& state);
// Cash a round, for a player who picks up everything and empties his bank now and then.
float MeasureIncome(GameModel& data, TowerModel& state);

}  // namespace balancing
