#pragma once

#include <array>
#include <vector>

#include "coop/PlayerSet.h"

namespace bridge {

using coop::PlayerSet;

// Who wants whom out of the match. Players are removed when all the others want each of them out: so no honest player
// goes on one man's word, and two who have both fallen silent do not protect each other.
class Votes {
public:
    struct Verdict {
        PlayerSet removed, jury;
    };

    Votes(PlayerSet present = {}) : present_(present) {}

    void Cast(int voter, int accused) { accusedBy_[voter].set(accused); }
    void Enter(int player) { inGame_.set(player); }
    void Leave(int player) { present_.reset(player); }

    PlayerSet Present() const { return present_; }
    PlayerSet AccusedBy(int voter) const { return accusedBy_[voter] & present_; }
    PlayerSet JuryFor(PlayerSet accused) const;
    std::vector<Verdict> Verdicts() const;  // in the same order on every peer

private:
    PlayerSet present_, inGame_;
    std::array<PlayerSet, coop::kMostPlayers + 1> accusedBy_;
};

}  // namespace bridge
