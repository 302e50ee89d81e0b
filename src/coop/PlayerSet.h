#pragma once

#include <bitset>
#include <ranges>

namespace coop {

inline constexpr int kMostPlayers = 4;

// Some of a match's players, by their numbers from 1.
using PlayerSet = std::bitset<kMostPlayers + 1>;

inline bool IsPlayerNumber(int number) { return number >= 1 && number <= kMostPlayers; }
inline PlayerSet Only(int playerNumber) { return PlayerSet().set(playerNumber); }

// In ascending order.
inline auto Members(PlayerSet players) {
    return std::views::iota(1, kMostPlayers + 1) | std::views::filter([players](int one) { return players[one]; });
}

}  // namespace coop
