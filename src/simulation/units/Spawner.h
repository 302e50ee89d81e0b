#pragma once

#include <span>
#include <vector>

#include "models/core/BehaviorMutator.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/units/RoundManager.h"
#include "util/Event.h"

namespace models {
class QuorbModel;
}

namespace simulation {

class Path;
class Quorb;
class Splitter;

// Starts rounds, sends their units onto the track and says when a round is over. Several rounds may run at once. Rounds
// count from 0.
class Spawner final : public RootBehavior {
public:
    SIMULATED(Spawner, RootBehavior)

    int spawnedRound = 0;  // the last one that was started
    int startRound = 0;    // of the difficulty
    int endRound = 0;
    Splitter* spawnJunction = nullptr;  // picks the path for each new unit
    SizedList<int> roundsCreated;       // started and not over, in this order

    // Who says what a round sends: the base for the rounds that it knows, then free play. The one in use comes last.
    Ref<RoundManager> baseRoundManager;
    Ref<FreeplayRoundManager> freeplayRoundManager;
    Ref<RoundManager> roundManager;

    Event<> OnRoundStart;
    Event<int> OnRoundEmissionsEnd;  // the round
    Event<> OnRoundEnd;
    Event<int, int> OnLateRoundEnd;  // the round, and HighestCompletedRound
    Event<> OnRoundChanged;
    Event<QuorbModel&> OnPreQuorbSpawn;

    void UpdateStartRound();  // once the difficulty is known
    void StartRound();
    void SetRound(int round);
    void ResetRound();
    void SetSandbox(bool value) { isSandbox_ = value; }  // rounds never end there
    void Clear();                                        // nothing more comes of the started rounds

    // More units for a round, their times counted from now.
    void AddEmissions(const Array<QuorbEmissionModel>& newEmissions, int spawnRound, int emissionIndexOffset);
    // One unit, now. Null on a map without tracks.
    Quorb* Emit(QuorbModel& quorbModel, int roundNumber, int emissionIndex,
                const std::vector<ChargedMutator>& chargedMutators = {},
                const std::vector<Ref<BehaviorMutator>>& nonChargedMutators = {});

    int CurrentRound() const { return currentRound_; }  // the one that the player sees
    // All up to this one are over. Decides the match: rounds may end out of order.
    int HighestCompletedRound() const { return roundsCreated.IsEmpty() ? spawnedRound : roundsCreated[0] - 1; }
    bool IsRoundOver(int round) const;  // it has sent all its units, and none of them is left
    bool IsCurrentSpawnRoundEmitting() const { return FindRound(spawnedRound); }
    bool AreRoundsActive() const { return isSandbox_ || roundsActive_; }
    void GetRoundDisplayInfo(bool& b4FirstWave, bool& roundsActive) const {
        b4FirstWave = b4FirstWave_;
        roundsActive = roundsActive_;
    }
    float GetRoundDuration() const;             // ticks from the start of the last started round to its last unit
    std::vector<Text> GetIncomingTags() const;  // of the units that it still has to send
    std::span<Path* const> GetSpawnPathsForRound(int roundNumber) const;
    std::vector<Path*> GetLeakPathsForRound(int roundNumber) const;  // where those lead out of the map, each once
    int GetNumberOfUniqueRounds() const;
    // Calls back for every round that still sends units: its number, the tick in which it began, its duration as above.
    template <class Callback>
    void ForEachSendingRound(Callback&& callback) const {
        for (const RoundData& data : roundData_) callback(data.round, data.roundStartTime, data.roundDuration);
    }

    void Process(int elapsed);
    void State(MatchState& state);

private:
    struct Pending {
        Ref<QuorbEmissionModel> emission;
        float time;  // tick of the match
        int emissionIndex;
    };
    struct RoundData {
        int round;
        int roundStartTime;
        float roundDuration;
        std::vector<Pending> emissions;
    };
    RoundData* FindRound(int round);
    const RoundData* FindRound(int round) const { return const_cast<Spawner*>(this)->FindRound(round); }
    void WaitBefore(int round);
    void CheckRoundManager();
    void SendUnits(int elapsed);
    void Send(const Pending& pending, int round);
    void AnnounceUnits();
    void EndRounds();
    void EndRound(int round);
    void DistributeXp(int roundCompleted);
    void OnRoundEndProjectiles();

    std::vector<RoundData> roundData_;                 // rounds that still send units, in the order of starting
    std::vector<Handle<Quorb>> quorbsOutsideOfTrack_;  // sent, and not yet seen
    int currentRound_ = 0;
    bool isSandbox_ = false;
    bool b4FirstWave_ = true;
    bool roundsActive_ = false;
};

}  // namespace simulation
