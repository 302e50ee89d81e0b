#include "simulation/core/Simulation.h"

#include "models/game/GameModel.h"

namespace simulation {

Simulation::Simulation() = default;
Simulation::~Simulation() = default;

void Simulation::Initialise(GameModel& gameModel, int randomSeed, int) {
    random = MatchRandom(randomSeed);
    unsyncedRandom = MatchRandom(randomSeed);
    model = Ref<GameModel>(&gameModel);
    entity = &factory.Create<Entity>();
}

void Simulation::Simulate() {
    ++time.elapsed;
    factory.Process();
    factory.process.Run(time.elapsed);
    factory.localProcess.Run(time.elapsed);
}

void Simulation::ForgetUnusedResults() {
    mutationMemory.BeginSweep();
    for (const Pool* pool : factory.Pools()) {
        if (!Mutable::info.Covers(pool->Info().Number())) continue;
        for (RootObject* object : pool->Up()) static_cast<Mutable*>(object)->KeepResults(mutationMemory);
    }
    mutationMemory.EndSweep();
}

}  // namespace simulation
