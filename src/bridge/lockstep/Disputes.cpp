#include "bridge/lockstep/Disputes.h"

namespace bridge {

bool Disputes::Add(int player, const Save& save) {
    if (!saves_[player].try_emplace(save.step, save).second) return true;
    bool agrees = true;
    for (int other = 1; other <= coop::kMostPlayers; ++other) {
        const auto his = saves_[other].find(save.step);
        if (his == saves_[other].end() || his->second.IsEqualTo(save)) continue;
        bystanders_ |= ~coop::Only(player).set(other);
        agrees = false;
    }
    return agrees;
}

std::optional<int> Disputes::OddOne(PlayerSet present) const {
    const PlayerSet doubted = present & ~Believed(present);
    if (doubted.count() != 1) return {};
    return coop::Members(doubted).front();
}

}  // namespace bridge
