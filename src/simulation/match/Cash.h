#pragma once

#include <cstdint>

namespace simulation {

// What kind of movement it is. NonTransformed passes by the rules of the match.
enum class CashType : std::int32_t {
    Normal = 0,
    Powers = 1,
    Ability = 2,
    EndOfRound = 3,
    NonTransformed = 4,
    CoopCash = 5
};

enum class CashSource : std::int32_t {
    Normal = 0,
    EcoEarned = 1,
    CoopTransferedCash = 2,
    TowerSold = 3,
    TowerBrought = 4,
    TowerUpgraded = 5
};

}  // namespace simulation
