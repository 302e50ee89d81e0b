#include "simulation/units/QuorbManager.h"

#include "models/game/GameModel.h"
#include "simulation/core/Simulation.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbDegradeStepper.h"

namespace simulation {

SIMULATION_CLASS(QuorbManager)

void QuorbManager::OnInitialise() {
    if (Sim().model) quorbDegradeStepper = Ref<QuorbDegradeStepper>(new QuorbDegradeStepper(*Sim().model));
}

bool QuorbManager::IsMutatorIgnoredForRemoval(Text mutatorId) {
    for (const char* staying : {"Wind", "DistributeToChildrenSet", "SpiritOfTheForest", "Stun:BigSqueeze", "TimeStopQuorbs"}) {
        if (mutatorId == staying) return true;
    }
    return false;
}

}  // namespace simulation
