#include "bridge/lockstep/Votes.h"

#include <algorithm>

namespace bridge {

// Nobody waits for the vote of one who is still loading, unless only such are left.
PlayerSet Votes::JuryFor(PlayerSet accused) const {
    const PlayerSet others = present_ & ~accused;
    return (others & inGame_).any() ? others & inGame_ : others;
}

std::vector<Votes::Verdict> Votes::Verdicts() const {
    std::vector<Verdict> verdicts;
    for (unsigned long bits = 1; bits < present_.to_ulong(); ++bits) {
        const PlayerSet accused(bits), jury = JuryFor(accused);
        const auto agrees = [&](int juror) { return (AccusedBy(juror) & accused) == accused; };
        if (jury.any() && std::ranges::all_of(coop::Members(jury), agrees)) verdicts.push_back({accused, jury});
    }
    return verdicts;
}

}  // namespace bridge
