/*
 * Sets a match up and steps it. Initialise seeds the generators, takes the model and then builds
 * the one entity that carries the managers, whose addresses are kept for direct access. Each
 * Simulate call advances the clock and then lets the factory, the shared processes and the local
 * ones work, in this order.
 */
#include "simulation/core/Simulation.h"

#include "models/game/GameModel.h"
#include "models/game/SimulationBehaviorModels.h"
#include "simulation/core/AnalyticsTrackerSimManager.h"
#include "simulation/core/CollisionChecker.h"
#include "simulation/core/InputAction.h"
#include "simulation/core/InputManager.h"
#include "simulation/core/ProgressiveDifficultyManager.h"
#include "simulation/core/TowerInventory.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/rules/SharedTowerGrid.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/CoopManager.h"
#include "simulation/show/EffectLimitManager.h"
#include "simulation/show/MusicManager.h"
#include "simulation/show/SkinManagerSim.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/TrackArrowManager.h"
#include "simulation/units/QuorbManager.h"
#include "util/ExactFloats.h"

namespace simulation {

struct Simulation::SpawnEffectModel {};

Simulation::Simulation(MatchHost& host) : host(host) {}
Simulation::~Simulation() = default;

void Simulation::Initialise(GameModel& gameModel, int randomSeed, int) {
    const ExactFloats exact;
    random = MatchRandom(randomSeed);
    // The same seed but a generator of its own, so that draws for show do not move the sequence of
    // the shared one.
    unsyncedRandom = MatchRandom(randomSeed);
    model = Ref<GameModel>(&gameModel);
    CreateEntity();
}

// The order decides ids and who runs first.
void Simulation::CreateEntity() {
    entity = &factory.Create<Entity>();
    quorbManager = &entity->AddBehavior<QuorbManager>();
    collisionChecker = &entity->AddBehavior<CollisionChecker>();
    towerManager = &entity->AddBehavior<TowerManager>();
    audioManager = &entity->AddBehavior<AudioManager>();
    musicManager = &entity->AddBehavior<MusicManager>();
    coopManager = &entity->AddBehavior<CoopManager>();
    progressiveDifficultyManager = &entity->AddBehavior<ProgressiveDifficultyManager>();
    audioLimiterManager = &entity->AddBehavior<AudioLimiterManager>();
    powerManager = &entity->AddBehavior<PowerManager>();
    effectLimitManager = &entity->AddBehavior<EffectLimitManager>();
    // A tracker subscribes to the quorb, tower and power managers, so their pointers have to be
    // set before one is made.
    analyticsTrackerSimManager = &entity->AddBehavior<AnalyticsTrackerSimManager>();
    trackArrowManager = &entity->AddBehavior<TrackArrowManager>();
    skinManagerSim = &entity->AddBehavior<SkinManagerSim>();
    sharedTowerGrid = &entity->AddBehavior<SharedTowerGrid>();
}

void Simulation::Simulate() {
    const ExactFloats exact;
    // Counted up first: both process runs of the first tick see 1, not 0.
    ++time.elapsed;
    factory.Process();
    factory.process.Run(time.elapsed);
    factory.localProcess.Run(time.elapsed);
}

void Simulation::ForgetUnusedResults() {
    // Between the two sweep calls the living objects name the results that they still use.
    mutationMemory.BeginSweep();
    for (const Pool* pool : factory.Pools()) {
        // The test is made once for a pool, as it holds one class. It also makes the cast below
        // valid, since other pools are passed over.
        if (!Mutable::info.Covers(pool->Info().Number())) continue;
        for (RootObject* object : pool->Up()) static_cast<Mutable*>(object)->KeepResults(mutationMemory);
    }
    mutationMemory.EndSweep();
}

}  // namespace simulation
