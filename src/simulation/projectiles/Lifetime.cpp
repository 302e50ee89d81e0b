#include "simulation/projectiles/Lifetime.h"

#include "simulation/core/Fold.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(Age)

void Age::OnInitialise() {
    lifespanFrames = Definition().lifespanFrames;
    projectile->lifespan = lifespanFrames;
    roundsLeft = Definition().rounds;
    createdAt = Sim().roundTime.elapsed;
}

// The lifespan it began with outlasts buffs.
void Age::OnUpdatedModel() { projectile->lifespan = lifespanFrames; }

int Age::GetAge() const {
    return Definition().useRoundTime ? Sim().roundTime.elapsed - createdAt : Sim().time.elapsed - projectile->createdAt;
}

void Age::Process(int) {
    if (GetAge() >= lifespanFrames) projectile->Expire();
}

void Age::OnRoundPassed() {
    if (roundsLeft-- < 1) projectile->Expire();
}

// The clock of the rounds goes on: an age that is measured by it stays.
void Age::ResetAge() {
    projectile->createdAt = Sim().time.elapsed;
    projectile->lifespan = lifespanFrames;
    roundsLeft = Definition().rounds;
}

void Age::SetDataToSave(MetaData& data) {
    data["createdAt"] = std::to_string(createdAt);
    data["roundsLeft"] = std::to_string(roundsLeft);
}

static void Read(const MetaData& data, Text key, int& value) {
    if (const std::string* text = data.Find(key)) value = ParseNumber<int>(*text).value_or(value);
}

void Age::SetInfoFromData(const MetaData& data) {
    Read(data, "createdAt", createdAt);
    Read(data, "roundsLeft", roundsLeft);
}

void Age::State(MatchState& state) {
    state.Add("roundsLeft", roundsLeft);
    state.Add("createdAt", createdAt);
    state.Add("lifespanFrames", lifespanFrames);
}

}  // namespace simulation
