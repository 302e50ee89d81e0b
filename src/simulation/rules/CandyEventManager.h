#pragma once

#include "models/game/CandyEventModels.h"
#include "simulation/rules/SimulationBehavior.h"

namespace simulation {

// An event of the season: units drop candy, and a full basket calls ghosts onto the track.
class CandyEventManager final : public SimulationBehavior {
public:
    RUNS(CandyEventManager, SimulationBehavior, CandyEventManagerModel)

    int currCandyCount = 0;  // in the basket
};

}  // namespace simulation
