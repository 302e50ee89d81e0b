/*
 * Files each player's hash by step and compares it with the others' for that step, noting who
 * stood outside a disagreement.
 */
#include "bridge/lockstep/Disputes.h"

namespace bridge {

bool Disputes::Add(int player, const Save& save) {
    if (!saves_[player].try_emplace(save.step, save).second) return true;
    bool agrees = true;
    for (int other = 1; other <= coop::kMostPlayers; ++other) {
        const auto his = saves_[other].find(save.step);
        if (his == saves_[other].end() || his->second.IsEqualTo(save)) continue;
        // The set is complemented last: if 1 and 2 differ, 3 and 4 become bystanders.
        bystanders_ |= ~coop::Only(player).set(other);
        agrees = false;
    }
    return agrees;
}

}  // namespace bridge
