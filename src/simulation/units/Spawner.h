#pragma once

#include <vector>

#include "models/core/BehaviorMutator.h"
#include "models/rounds/RoundModels.h"
#include "simulation/core/RootBehavior.h"
#include "simulation/units/RoundManager.h"
#include "util/Event.h"

namespace models {
class QuorbModel;
}

namespace simulation {

class Path;
class Quorb;
class Splitter;

// Starts rounds, sends their units onto the track and says when a round is over. Several rounds may run at once. Rounds count
// from 0.
class Spawner final : public RootBehavior {
public:
    SIMULATED(Spawner, RootBehavior)

    int spawnedRound = 0;  // the last one that was started
    int startRound = 0;    // of the difficulty
    int endRound = 0;
    bool isSandbox = false;             // rounds never end
    Splitter* spawnJunction = nullptr;  // picks the path for each new unit
    Ref<RoundManager> baseRoundManager;
    Ref<FreeplayRoundManager> freeplayRoundManager;
    Ref<RoundManager> roundManager;  // the one in use
    SizedList<int> roundsCreated;    // started and not over, the oldest first

    Event<> OnRoundStart;
    Event<int> OnRoundEmissionsEnd;  // the round
    Event<> OnRoundEnd;
    Event<int, int> OnLateRoundEnd;  // the round, and the highest one up to which all are over
    Event<> OnRoundChanged;
    Event<QuorbModel&> OnPreQuorbSpawn;

    void UpdateStartRound();  // after the difficulty is known
    void StartRound();
    void SetRound(int round);
    void ResetRound();
    void SetSandbox(bool value) { isSandbox = value; }
    void Clear();  // nothing more is to come of the started rounds

    // Time counts from now.
    void AddEmissions(const Array<QuorbEmissionModel>& newEmissions, int spawnRound, int emissionIndexOffset);
    // One unit, now.
    Quorb& Emit(QuorbModel& quorbModel, int roundNumber, int emissionIndex, const std::vector<ChargedMutator>& chargedMutators = {},
                const std::vector<Ref<BehaviorMutator>>& nonChargedMutators = {});

    int CurrentRound() const { return currentRound_; }     // the one that the player sees
    int HighestCompletedRound() const { return roundsCreated.IsEmpty() ? spawnedRound : roundsCreated[0] - 1; }
    bool AreRoundsActive() const { return isSandbox || roundsActive_; }
    bool IsBeforeFirstWave() const { return b4FirstWave_; }
    bool IsRoundRunning() const { return roundsActive_; }
    float GetRoundDuration() const;                        // ticks, of the last started round
    const std::vector<Text>& GetIncomingTags();            // of the units that the last started round still has to send
    std::vector<Path*> GetSpawnPathsForRound(int roundNumber) const;
    int GetNumberOfUniqueRounds() const;

    void Process(int elapsed);
    void State(MatchState& state);

private:
    struct RoundData {
        int round = 0;
        std::vector<Ref<QuorbEmissionModel>> emissions;  // still to come, their times in ticks of the match
        int roundStartTime = 0;
        float roundDuration = 0;
    };
    RoundData* FindRound(int round);
    const RoundData* FindRound(int round) const { return const_cast<Spawner*>(this)->FindRound(round); }
    void CheckRoundManager();
    void SendUnits(int elapsed);
    void AnnounceUnits();
    void EndRounds();
    void EndRound(int round);
    void DistributeXp(int roundCompleted);
    void OnRoundEndProjectiles();

    std::vector<RoundData> roundData_;  // in the order of starting
    std::vector<Handle<Quorb>> quorbsOutsideOfTrack_;
    std::vector<Text> incomingTags_;
    int currentRound_ = 0;
    bool b4FirstWave_ = false;
    bool roundsActive_ = false;
};

}  // namespace simulation
