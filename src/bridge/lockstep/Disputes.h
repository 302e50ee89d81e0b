#pragma once

#include <array>
#include <map>

#include "bridge/lockstep/Messages.h"
#include "coop/PlayerSet.h"

namespace bridge {

using coop::PlayerSet;

// The hashes of one generation, and who differs from whom by them. Anybody can differ on purpose, so a player's word
// that the match needs mending counts only when two others differ: then one of them is honest, and it does.
class Disputes {
public:
    // Only a player's first hash of a step counts. False when it is at odds with another's.
    bool Add(int player, const Save& save);
    void AddClaim(int player) { bystanders_ |= ~coop::Only(player); }  // he knows that he differs, without a hash
    std::size_t CountOf(int player) const { return saves_[player].size(); }

    // Between two players nothing can be told, and each is believed.
    PlayerSet Believed(PlayerSet present) const { return present.count() > 2 ? bystanders_ & present : present; }

private:
    std::array<std::map<int, Save>, coop::kMostPlayers + 1> saves_;  // by player and step
    PlayerSet bystanders_;                                           // of some dispute
};

}  // namespace bridge
