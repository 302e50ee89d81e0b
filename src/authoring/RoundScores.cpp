/*
 * Measures groups, rounds and units by score and by health: a round adds up its groups, each
 * scored through a fresh free-play wrapper, while health adds up a unit and what comes out of it.
 */
#include "authoring/RoundScores.h"

#include <cmath>

#include "authoring/cascade/CascadingItem.h"
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"

namespace authoring {

float CalculateScore(CascadingItem& group, const GameModel& game) {
    const Ref<FreeplayQuorbGroupModel> drawn = group.DefAs<FreeplayQuorbGroupModel>();
    const Ref<QuorbGroupModel> units = drawn ? drawn->group : group.DefAs<QuorbGroupModel>();
    if (!units) return 0;
    // The wrapper is new, so a score stated on the drawn group has no part in the result.
    return Make<FreeplayQuorbGroupModel>("", [&](auto& unscored) { unscored.group = units; })->CalculateScore(game);
}

float GetRoundScore(const CascadingItem& round, const GameModel& game) {
    float score = 0;
    for (CascadingItem* group : round.object.Find("QuorbGroup", Scope::BelowWithInactive))
        score += CalculateScore(*group, game);
    return score;
}

double HealthOf(const QuorbModel& unit, const GameModel& game) {
    double health = unit.maxHealth;
    // A child listed twice counts twice: a unit of 1 that holds two of 1 gives 3.
    if (const auto* inside = unit.GetDescendant<SpawnChildrenModel>())
        for (const Text child : inside->children) health += HealthOf(game.GetQuorb(child), game);
    return health;
}

// Round 4 gives 16 * 2 * 1.07^4, about 42.
double PlannedHealth(int round) { return 16 * std::sqrt(round) * std::pow(1.07, round); }

}  // namespace authoring
