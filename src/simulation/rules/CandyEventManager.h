#pragma once

#include <vector>

#include "models/display/DisplayModels.h"
#include "models/game/CandyEventModels.h"
#include "simulation/objects/RootObject.h"
#include "simulation/rules/SimulationBehavior.h"

namespace simulation {

class Collect;
class Path;

// An event of the season: some units drop candy when they are popped, which flies into a basket, and a full basket can
// be spent on ghosts that walk the track backwards.
class CandyEventManager final : public SimulationBehavior {
public:
    RUNS(CandyEventManager, SimulationBehavior, CandyEventManagerModel)

    int currCandyCount = 0;               // in the basket
    Vector3 candyUIDestination{0, 0, 0};  // where the basket is

    int GetMaxCount() const { return Definition().candyNeededToActivate; }
    int GetCandyCount(int round) const;  // as the player counts rounds
    bool ActivateTrickOrTreaters();      // false between rounds
    void SetUIWorldPosition(Vector3 position) { candyUIDestination = position; }
    void PlayCollectedCandySound() { Play(Definition().collectedCandySound.Get(), "CollectCandySounds"); }
    void PlayActivatedCandySound() { Play(Definition().activatedCandySound.Get(), "ActivateCandySounds"); }

    void OnRoundStart(int round) override;
    void OnQuorbSpawned(Quorb& quorb) override;
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void OnQuorbExhausted(Quorb& quorb, int numCandies);
    Vector3 GetCandyFallLocation(Quorb& quorb);
    void CandyReachedBasket(Collect& candy);
    void SpawnGhost();
    void Play(const SoundModel* sound, Text group);

    std::vector<int> candySpawnTimes_;  // ticks from which on a unit brings one more
    std::vector<int> ghostSpawnTimes_;  // ticks of round time, ascending
    std::vector<Path*> exitPathsForRoundSpawnPaths_;
    int ghostSpawnPathIndex_ = 0;
    int ghostsSpawned_ = 0;
};

}  // namespace simulation
