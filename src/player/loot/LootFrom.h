/*
 * Tells where loot comes from, and names the race badges and random power types that loot entries
 * carry.
 */
#pragma once

#include <string_view>

#include "player/Forward.h"

namespace player {

enum class LootFrom {
    dailyChest = 1,
    achievement,
    gifting,
    ingameVictory,
    powerSelect,
    tutorial,
    round100,
    cheat,
    race,
    collectionEvent,
};
Text NameOf(LootFrom from);

enum class RaceBadgeType {
    BlackDiamond,
    RedDiamond,
    BlueDiamond,
    DoubleGold,
    GoldSilver,
    DoubleSilver,
    Silver,
    Bronze
};
// Indexed by the value of RaceBadgeType, so both must keep the same order: Silver is 6 in each.
constexpr std::string_view kRaceBadgeNames[] = {"BlackDiamond", "RedDiamond",   "BlueDiamond", "DoubleGold",
                                                "GoldSilver",   "DoubleSilver", "Silver",      "Bronze"};

enum class RandomPowerType { Attack, Best };

}  // namespace player
