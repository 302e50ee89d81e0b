#include "simulation/behaviors/Bank.h"

#include "simulation/core/MatchState.h"

namespace simulation {

SIMULATION_CLASS(Bank)

void Bank::State(MatchState& state) { state.Add("cash", cash_); }

}  // namespace simulation
