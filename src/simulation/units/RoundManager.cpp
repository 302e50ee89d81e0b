/*
 * Supplies the emissions of a round, either straight from the round set or made up from a seed and
 * a budget. For a made-up round the groups are shuffled, and those allowed in the round are bought
 * in that order while the budget lasts.
 */
#include "simulation/units/RoundManager.h"

#include <vector>

#include "models/game/GameModel.h"
#include "models/rounds/RoundModels.h"
#include "simulation/match/Simulation.h"
#include "util/Math.h"
#include "util/SeededRandom.h"
#include "util/Shuffle.h"

namespace simulation {

int DefaultRoundManager::GetMaxRound() const { return sim.model->GetRoundSet().rounds.Length(); }

Array<QuorbEmissionModel> DefaultRoundManager::GetRoundEmissions(int roundArrayIndex) {
    return sim.model->GetRoundSet().rounds[roundArrayIndex]->Emissions();
}

double FreeplayRoundManager::Budget(int roundOnScreen) {
    const auto round = static_cast<float>(roundOnScreen);
    // For the round as shown, from 1: round 1 gives about 50.5, round 101 gives 180000.
    const double steep = Math::Pow(round, 7.7f) * 5e-11;
    const double flat = Math::Pow(round, 1.75f);
    if (roundOnScreen <= 50)
        return (roundOnScreen * 0.01 + 1) * ((steep + flat + 20) / 100 * (400 - 3 * roundOnScreen)) * 0.6;
    if (roundOnScreen <= 100) return steep + flat + 20;
    return (roundOnScreen - 1) * 5000 - 320000;
}

// Groups in random order, each one that the rest of the budget can pay, one behind the other.
Array<QuorbEmissionModel> FreeplayRoundManager::GetRoundEmissions(int roundArrayIndex) {
    const int roundOnScreen = roundArrayIndex + 1;
    // Somebody else's challenge may bring any seed: it wraps around.
    const int seed = static_cast<int>(static_cast<unsigned>(initialSeed_) + static_cast<unsigned>(roundOnScreen));
    std::vector<FreeplayQuorbGroupModel*> groups;
    for (FreeplayQuorbGroupModel* group : sim.model->freeplayGroups) groups.push_back(group);
    ShuffleSeeded(groups, seed);

    double budget = Budget(roundOnScreen);
    const double budgetMultiplierThisRound = SeededRandom(seed).NextFloat();
    // A draw of 0.5 changes nothing; 0.8 turns 1000 into 700. The first round keeps its plain
    // budget.
    if (roundOnScreen >= 2) budget -= budget * (budgetMultiplierThisRound - 0.5);

    std::vector<Ref<QuorbEmissionModel>> quorbGroups;
    float offset = 0;
    for (FreeplayQuorbGroupModel* group : groups) {
        bool isInBounds = false;
        // Both bounds are inclusive and one match is enough; a group without bounds is never sent.
        for (const RoundBounds& bounds : group->bounds) {
            isInBounds = isInBounds || (bounds.lowerBounds <= roundOnScreen && roundOnScreen <= bounds.upperBounds);
        }
        if (!isInBounds) continue;
        const float score = group->CalculateScore(*sim.model);
        // A group that is too dear is passed over, since a cheaper one behind it may still fit.
        if (budget < static_cast<double>(score)) continue;
        const float start = offset;
        for (const QuorbEmissionModel* emission : group->QuorbEmissions()) {
            // The time is written into a copy, as the model's own emission serves other rounds
            // too.
            quorbGroups.push_back(Clone(*emission));
            // With a start of 100, emissions at 0 and 60 go to 100 and 160, and the next group
            // starts at 160.
            offset = quorbGroups.back()->time = start + emission->time;
        }
        budget -= static_cast<double>(score);
    }
    Array<QuorbEmissionModel> result(static_cast<int>(quorbGroups.size()));
    for (int i = 0; i < result.Length(); ++i) result.Set(i, quorbGroups[i].Get());
    return result;
}

}  // namespace simulation
