/*
 * Runs a cycle in which candy is earned from popped units and then traded for ghosts. At the start
 * of a round with candy, OnRoundStart plans drop times and takes the spawner's leak paths; units
 * that spawn later pick up the due times and release candy when exhausted. A candy that reaches
 * its destination raises the capped basket count. ActivateTrickOrTreaters empties the basket and
 * queues ghost times, which Process works off one by one. Candy times count on the match clock and
 * ghost times on the round clock, so the two lists must not be compared or mixed.
 */
#include "simulation/rules/CandyEventManager.h"

#include <algorithm>

#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/show/AudioManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"
#include "util/Math.h"

namespace simulation {

SIMULATION_CLASS(CandyEventManager)

// ---- candy ----------------------------------------------------------------------------------------------------------

int CandyEventManager::GetCandyCount(int round) const {
    // Both ends of a range count, and the first range that fits wins, so order matters where
    // ranges overlap. An entry (1, 10, 3) gives 3 for rounds 1 to 10; a round outside all ranges
    // gives 0.
    const float r = static_cast<float>(round);
    for (const Vector3& rounds : Definition().roundCandy)
        if (rounds.x <= r && r <= rounds.y) return TruncToInt(rounds.z);
    return 0;
}

// Spreads the candies over the round, each a little off its place.
void CandyEventManager::OnRoundStart(int round) {
    // The hook's round starts from 0 while the candy table follows the player's count, hence the +
    // 1. The spawner further down gets the round unchanged.
    const int count = GetCandyCount(round + 1);
    if (count < 1) return;
    const Spawner& spawner = *Sim().map->spawner;
    // Dividing by count + 1 keeps candies away from both ends of the round: with a duration of 600
    // and 3 candies the places are 150, 300 and 450.
    const float duration = spawner.GetRoundDuration(), share = 1.0f / static_cast<float>(count + 1);
    for (int i = 1; i <= count; ++i) {
        const float place = share * (duration * static_cast<float>(i));
        // Max stops the random shift from giving a negative offset, and the next statement caps
        // the offset at the duration, so each time lies within the round.
        const int offset = Max(TruncToInt(Sim().random.NextDouble() * share - 0.5 * share + place), 0);
        candySpawnTimes_.push_back(Sim().time.elapsed +
                                   (duration < static_cast<float>(offset) ? TruncToInt(duration) : offset));
    }
    exitPathsForRoundSpawnPaths_ = spawner.GetLeakPathsForRound(round);
}

void CandyEventManager::OnQuorbSpawned(Quorb& quorb) {
    // One unit takes all times that are due, and erase_if both removes them and returns how many
    // there were. With times 100, 200 and 300 at tick 250, the unit carries 2 and 300 stays for a
    // later one. A time that passes without a spawn waits for the next unit.
    const int numCandies =
        static_cast<int>(std::erase_if(candySpawnTimes_, [&](int time) { return time <= Sim().time.elapsed; }));
    // The count is captured by value because the handler runs long after this call returns. It
    // also holds this manager's pointer, so the manager has to be alive when the unit is
    // exhausted.
    if (numCandies > 0)
        quorb.OnQuorbExhausted.Add([this, numCandies](Quorb& popped) { OnQuorbExhausted(popped, numCandies); });
}

void CandyEventManager::OnQuorbExhausted(Quorb& quorb, int numCandies) {
    // Checked once for the whole drop and without regard to candies still in flight, so more can
    // fall than the basket has room for; CandyReachedBasket does the capping.
    if (currCandyCount >= GetMaxCount()) return;
    const Vector3 from = quorb.Position();
    for (int i = 0; i < numCandies; ++i) {
        Entity& entity = Factory().Create<Entity>();
        entity.AddBehavior<TransformBehavior>().SetPosition(from);
        auto* candy = As<Projectile>(entity.AddBehaviorFromModel(*Definition().candyModel));
        // Computed before the null check, so the random draws are made even if the model yields no
        // projectile.
        const Vector3 fall = GetCandyFallLocation(quorb);
        if (!candy) continue;
        candy->SetStartPosition(from);
        candy->createdAt = Sim().time.elapsed;
        candy->emittedFrom = from;
        candy->SetTarget(Target(fall));
        if (Collect* collect = entity.GetBehavior<Collect>()) {
            collect->SetDestinationPosition(candyUIDestination);
            collect->ReachedDestination.Add<&CandyEventManager::CandyReachedBasket>(this);
        }
    }
}

// Somewhere around the unit, but on the map.
Vector3 CandyEventManager::GetCandyFallLocation(Quorb& quorb) {
    // Bounds the search: a unit near the edge may miss the map each time, and then the candy falls
    // at the unit's own position, which is not tested.
    constexpr int kAttempts = 6;
    const Vector3 radius = Definition().candyFallRadius, from = quorb.Position();
    for (int i = 0; i < kAttempts; ++i) {
        // Drawn in separate initialisers so that their order is fixed; swapping them would change
        // the result for the same random sequence.
        const double r1 = Sim().random.NextDouble(), r2 = Sim().random.NextDouble();
        const float angle = static_cast<float>(r2 * 6.2831855f);
        // radius.x is the nearest distance and radius.y the farthest. With 10 and 30, a draw of
        // 0.5 gives 20.
        const float distance = static_cast<float>(r1 * (radius.y - radius.x) + radius.x);
        const Vector2 at{from.x + Math::Cos(angle) * distance, from.y + Math::Sin(angle) * distance};
        if (Map::IsPointOnMap(at, -radius.z)) return {at.x, at.y, 0};
    }
    return from;
}

void CandyEventManager::CandyReachedBasket(Collect& candy) {
    candy.entity->Destroy();
    // Several candies may be on their way when the basket fills, so the surplus is dropped here,
    // though each arrival still plays the sound.
    currCandyCount = Min(currCandyCount + 1, GetMaxCount());
    PlayCollectedCandySound();
}

void CandyEventManager::Play(const SoundModel* sound, Text group) {
    if (sound) Sim().audioManager->PlaySound({.assetId = sound->assetId, .groupId = group, .groupLimit = 1});
}

// ---- ghosts ---------------------------------------------------------------------------------------------------------

bool CandyEventManager::ActivateTrickOrTreaters() {
    // Refusing comes first, so a call between rounds costs no candy.
    if (!Sim().AreRoundsActive()) return false;
    currCandyCount = 0;
    // Starts at the next round tick. At tick 100 with a step of 30, three ghosts are due at 101,
    // 131 and 161; Process relies on this ascending order because it looks only at the front.
    const int first = Sim().roundTime.elapsed + 1, step = SecondsToTicks(Definition().timeBetweenGhosts);
    for (int i = 0; i < Definition().numberGhosts; ++i) ghostSpawnTimes_.push_back(first + i * step);
    return true;
}

void CandyEventManager::Process(int) {
    if (ghostSpawnTimes_.empty() || Sim().roundTime.elapsed < ghostSpawnTimes_.front()) return;
    // Removed before spawning, so a due time is used up even when SpawnGhost finds no path. At
    // most one ghost comes per call, and overdue ones follow on later calls.
    ghostSpawnTimes_.erase(ghostSpawnTimes_.begin());
    SpawnGhost();
}

void CandyEventManager::SpawnGhost() {
    if (exitPathsForRoundSpawnPaths_.empty()) return;
    // The index outlives the round while the path list is replaced, so it is checked against the
    // current size before use. With two paths the ghosts alternate between them.
    if (ghostSpawnPathIndex_ >= static_cast<int>(exitPathsForRoundSpawnPaths_.size())) ghostSpawnPathIndex_ = 0;
    Path& exit = *exitPathsForRoundSpawnPaths_[ghostSpawnPathIndex_++];
    float distance = exit.leakDist + Definition().ghostSpawnOffset;
    // The starting distance may lie on another path than the exit, so the path returned here is
    // the one used for both the position and the travel.
    Path& path = exit.DistanceToPath(distance, nullptr);
    const Vector3 at = path.DistanceToPoint(distance);

    Entity& entity = Factory().Create<Entity>();
    entity.AddBehavior<TransformBehavior>().SetPosition(at);
    auto* ghost = As<Projectile>(entity.AddBehaviorFromModel(*Definition().ghostModel));
    if (!ghost) return;
    ghost->SetStartPosition(at);
    ghost->emittedFrom = at;
    ghost->createdAt = Sim().time.elapsed;
    if (TravelAlongPath* travel = entity.GetBehavior<TravelAlongPath>()) {
        const float width = Definition().ghostTrackOffset;
        const double r1 = Sim().random.NextDouble(), r2 = Sim().random.NextDouble();
        travel->path = &path;
        travel->distanceTraveled = distance;
        travel->hasOffsetPosition = true;
        // Each axis is shifted by up to half the width either way: a width of 10 gives -5 up to
        // just under 5.
        travel->offsetPosition = {static_cast<float>(r1 * width - 0.5 * width),
                                  static_cast<float>(r2 * width - 0.5 * width), 0};
    }
    if (RandomDisplay* looks = entity.GetBehavior<RandomDisplay>()) {
        const int count = looks->Definition().displayPaths.Length();
        // Cycles through the looks in order, 0, 1, 2, 0 for three of them; the test for count
        // avoids a division by zero.
        looks->SetSpecificDisplay(count > 0 ? ghostsSpawned_ % count : ghostsSpawned_);
        ++ghostsSpawned_;
    }
}

// Each pending time becomes an entry of its own in list order, so a difference in the order of the
// lists shows up in the state as well.
void CandyEventManager::State(MatchState& state) {
    state.Add("candies", currCandyCount);
    for (const int time : candySpawnTimes_) state.Add("candy due", time);
    for (const int time : ghostSpawnTimes_) state.Add("ghost due", time);
    state.Add("ghostSpawnPathIndex", ghostSpawnPathIndex_);
    state.Add("ghostsSpawned", ghostsSpawned_);
}

}  // namespace simulation
