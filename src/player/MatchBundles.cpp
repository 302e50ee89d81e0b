/*
 * Builds the sequence of modifier bundles for a match, from difficulty through co-op cash, mode
 * and events to knowledge. A challenge may alter the names and rules on the way.
 */
#include "player/MatchBundles.h"

#include <algorithm>
#include <string>

#include "models/game/Difficulty.h"
#include "player/events/DailyChallengeModel.h"

namespace player {

using models::ModeType;

std::vector<Text> MatchBundles::InOrder(const models::GameModel& shared, models::MatchRules& rules) const {
    std::vector<Text> names{"", difficulty};
    if (players > 1) {
        // Three players in Deflation get "CoopDeflationCash3".
        const char* cash = mode == ModeType::Deflation ? "CoopDeflationCash" : "CoopStandardCash";
        names.push_back(cash + std::to_string(players));
    }
    if (doubleCash) names.push_back("DoubleStartingCash");
    names.push_back(mode);
    names.insert(names.end(), events.begin(), events.end());
    // Runs before knowledge is appended, because its result can keep knowledge out.
    const bool isWithoutKnowledge = challenge && DailyChallengeModel::PreApplyDC(*challenge, shared, names, rules);
    if (!isWithoutKnowledge && mode != ModeType::ZEDADA) names.insert(names.end(), knowledge.begin(), knowledge.end());

    // It halves what all the others have given.
    const auto halfCash = std::ranges::find(names, Text(ModeType::HalfCash));
    // Moves that one name to the end; the others keep their order.
    if (halfCash != names.end()) std::rotate(halfCash, halfCash + 1, names.end());
    return names;
}

}  // namespace player
