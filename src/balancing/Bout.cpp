/*
 * Plays a few rounds with a tower among fixed neighbours and sums up what got through, what was
 * earned and how long it took. The strength of the state sets the first round, the round sets the
 * tiers of the neighbours, and then the arena plays. Round and neighbours do not depend on whether
 * the subject is built, so a bout without it can be compared with one that has it.
 */
#include "balancing/Bout.h"

#include "authoring/RoundScores.h"
#include "balancing/Measures.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "simulation/units/Quorb.h"
#include "util/Scope.h"

namespace balancing {
namespace {

// The first that sends far more than the tower should be able to stop.
int FirstRoundFor(const GameModel& data, const TowerModel& state) {
    // With four rounds to a bout the latest start is 97, so that the last one played is 100.
    constexpr int kEarliest = 30, kLatest = 100 - Bout::kRounds + 1;
    constexpr float kSecondsOfPower = 110;
    // Climbs until the planned health of a round reaches 110 times the planned power. For a power
    // of 50 that is the first round from 30 on with at least 5500 health, or 97 if none before it
    // has so much.
    int round = kEarliest;
    while (round < kLatest && authoring::PlannedHealth(round) < kSecondsOfPower * PlannedPower(data, state)) ++round;
    return round;
}

// Some abilities are for small Dart Vezados only, some for bombs or farms.
void BuildNeighbours(Arena& arena, GameModel& data, const TowerModel& subject, int round) {
    // At round 60 the tier is 4 and the side tier 2: the bomb tower stands at 4-0-2 and the farm,
    // held at tier 3, at 3-2-0.
    const int tier = round < 45 ? 1 : round < 58 ? 3 : round < 80 ? 4 : 5;
    const int side = Min(tier, 2);
    arena.Build(*data.GetTower("DartVezado", 0, side, side), Arena::kNeighbours[0]);
    arena.Build(*data.GetTower("DartVezado", side, 0, side), Arena::kNeighbours[1]);
    const auto grown = [&](Text id) -> TowerModel& {  // a fifth tier can be had only once
        return *data.GetTower(id, id == subject.baseId ? Min(tier, 4) : tier, 0, side);
    };
    arena.Build(grown("BombShooter"), Arena::kNeighbours[2]);
    arena.Build(grown("ShinobiVezado"), Arena::kNeighbours[3]);
    arena.Build(*data.GetTower("MelonFarm", Min(tier + 1, 3), side, 0), Arena::kFarm);
}

}  // namespace

Bout Bout::Play(GameModel& data, TowerModel& state, Subject subject, std::vector<Text> abilities, int seed) {
    // Changes the shared data, so it must come before the arena is made from them and needs a name
    // to last until the bout is over.
    const ScopedValue heroesStayAsTheyAre(data.selectedDifficultyRating, 0.0f);
    const int round = FirstRoundFor(data, state);
    Arena arena(data, state, Arena::Rounds::Played, nullptr, seed);
    if (subject == Subject::Present) arena.Build(state);
    BuildNeighbours(arena, data, state, round);
    arena.Attend(std::move(abilities));

    const bridge::VistaToSimulation& match = arena.Match();
    // Taken after all towers are built, so that their prices do not count as a loss in `cash`.
    const double cashBefore = match.GetCash();
    double leaked = 0;  // lives would not tell how battered a carrier is
    arena.PlayRounds(round, kRounds, [&] {
        for (simulation::Quorb* unit : arena.Units()) {
            // A unit past the exit is counted with the health it has left and then destroyed, so
            // it cannot be counted again at the next call.
            if (unit->distanceTraveled <= Arena::kExit) continue;
            leaked += HealthOf(*unit);
            unit->Destroy();
        }
    });
    return {.leaked = static_cast<float>(leaked),
            .earned = static_cast<float>(match.GetAnalyticsSessionInfo().ecoEarned),
            .cash = static_cast<float>(match.GetCash() - cashBefore),
            .seconds = static_cast<float>(match.GetTime()) / kTicksPerSecond};
}

}  // namespace balancing
