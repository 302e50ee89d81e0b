#pragma once

#include <array>
#include <map>

#include "bridge/lockstep/Messages.h"
#include "coop/PlayerSet.h"

namespace bridge {

using coop::PlayerSet;

// Compares the hashes that players send of their matches, within one generation. If two of them differ, at least one
// match is wrong, and somebody has to send the others his. A player could differ on purpose, to have his own match
// accepted. So a player's match is accepted only if two others have differed from each other.
class Disputes {
public:
    // False if the hash differs from another player's for the same step. A second hash of a player for one step is
    // ignored.
    bool Add(int player, const Save& save);
    void AddClaim(int player) { bystanders_ |= ~coop::Only(player); }  // he knows that he differs, without a hash
    std::size_t CountOf(int player) const { return saves_[player].size(); }

    // Those who may send their match. If only two players are left, nobody can tell who is right, and both may.
    PlayerSet Believed(PlayerSet present) const { return present.count() > 2 ? bystanders_ & present : present; }

private:
    std::array<std::map<int, Save>, coop::kMostPlayers + 1> saves_;  // by player and step
    PlayerSet bystanders_;                                           // of some dispute
};

}  // namespace bridge
