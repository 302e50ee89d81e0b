#include "simulation/units/Spawner.h"

#include "simulation/core/MatchState.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(Spawner)

void Spawner::Process(int) {}
void Spawner::StartRound() {}
void Spawner::UpdateStartRound() {}

void Spawner::State(MatchState& state) {
    state.Add("round", spawnedRound);
    state.Add("current round", currentRound_);
    for (int round : roundsCreated) state.Add("running", round);
    for (const RoundData& data : roundData_) state.Add("pending", static_cast<int>(data.emissions.size()));
}

}  // namespace simulation
