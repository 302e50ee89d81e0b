/*
 * Builds a match, steps it tick by tick and takes it down, and looks after its players' inputs and
 * its rules. Initialise has to come first, since it makes the root entity and the managers that a
 * tick relies on. A tick lists the rules, moves the clock, runs the processes and then the round
 * starts that are due; after that it pays staged cash, calls the listeners and counts down to the
 * next race round. A round starts through StartRound, by the player or from the race queue, or
 * through an action that waits in actions_ for its tick.
 */
#include "simulation/match/Simulation.h"

#include <stdexcept>

#include "models/game/GameModel.h"
#include "models/game/SimulationBehaviorModels.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/InputAction.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/ProgressiveDifficultyManager.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/rules/SharedTowerGrid.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/CoopManager.h"
#include "simulation/show/EffectLimitManager.h"
#include "simulation/show/MusicManager.h"
#include "simulation/show/SkinManagerSim.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/TrackArrowManager.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"
#include "util/ExactFloats.h"
#include "util/Scope.h"

namespace simulation {

Simulation::Simulation(MatchHost& host) : host(host) {}
Simulation::~Simulation() { Delete(); }

void Simulation::Initialise(GameModel& gameModel, int randomSeed, int raceSendRoundDelay) {
    const ExactFloats exact;
    random = MatchRandom(randomSeed);
    // Both generators start from the same seed but advance apart, so a draw for show does not
    // shift the draws that decide the match.
    unsyncedRandom = MatchRandom(randomSeed);
    model = Ref<GameModel>(&gameModel);
    raceSendRoundDelay_ = raceSendRoundDelay;
    maxHealth = gameModel.maxHealth;
    startingHealth = health_ = gameModel.startingHealth;
    maxShield = gameModel.maxShield;
    shield_ = Min<double>(gameModel.startingShield, maxShield);
    maxSoftcapHealth = gameModel.maxSoftcapHealth;
    softcapHealthPercentModifier = gameModel.softcapHealthPercentModifier;
    canEarnXP = true;

    CreateEntity();
    // The rules come after the managers of CreateEntity, so they also get later ids and a later
    // place in the order.
    entity->AddBehaviorFromModels(AsModels(gameModel.behaviors));
    collisionChecker->MakeGrids();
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
    analyticsTrackerSimManager = &entity->AddBehavior<AnalyticsTrackerSimManager>();
    trackArrowManager = &entity->AddBehavior<TrackArrowManager>();
    skinManagerSim = &entity->AddBehavior<SkinManagerSim>();
    sharedTowerGrid = &entity->AddBehavior<SharedTowerGrid>();
}

template <class Shown>
static void DropGraphics(FactoryFactory& factory) {
    // Local objects are listed apart from the shared ones, so both lists have to be walked.
    for (Shown& shown : factory.GetUncast<Shown>()) shown.node.DropGraphic();
    for (Shown& shown : factory.GetLocal<Shown>()) shown.node.DropGraphic();
}

void Simulation::Delete() {
    // The destructor calls this again after an explicit Delete; the null pointer then keeps the
    // entity from being destroyed twice.
    if (entity) entity->Destroy();
    entity = nullptr;
    // Shots, effects and markers are no dependants of the root entity, so they do not end with it.
    DropGraphics<DisplayBehavior>(factory);
    DropGraphics<TextDisplayBehavior>(factory);
}

// ---- the tick -------------------------------------------------------------------------------------------------------

void Simulation::Simulate() {
    const ExactFloats exact;
    behaviorCache_.Clear();
    entity->ForEachBehavior<SimulationBehavior>([&](SimulationBehavior& rule) { behaviorCache_.Add(&rule); });
    effectLimitManager->Reset();
    // The clock moves before anything runs, so an action made between two ticks for elapsed + 1 is
    // due in the very next one.
    ++time.elapsed;
    if (AreRoundsActive()) ++roundTime.elapsed;
    factory.Process();
    factory.process.Run(time.elapsed);
    factory.localProcess.Run(time.elapsed);
    RunActions();
    UpdateStagedCash();
    // The timer rests at -1 and counts down only from above 0. The lives are set ahead of
    // CallCallbacks, so listeners hear of the change in this same tick.
    if (sandbox && sandBoxResetHealthTimer_ > 0 && --sandBoxResetHealthTimer_ == 0) {
        SetHealth(lastSetHealth);
        sandBoxResetHealthTimer_ = -1;
    }
    CallCallbacks();
    SendWaitingRaceRound();
}

void Simulation::RunActions() {
    if (actions_.empty()) return;
    // One that runs may add others, which are due later.
    std::vector<std::unique_ptr<InputAction>> due;
    // The tick must match exactly: an action queued for a tick that has already passed here would
    // stay in the list without running. The due ones move to a list of their own because Run may
    // append to actions_, which would upset a loop over it.
    for (auto& action : actions_)
        if (action->frame == time.elapsed) due.push_back(std::move(action));
    // Moving an action out leaves a null pointer behind, and those are what is erased here.
    std::erase(actions_, nullptr);
    for (const auto& action : due) action->Run(*this);
}

void Simulation::FlushProcessList() {
    factory.process.Compact();
    factory.localProcess.Compact();
}

void Simulation::ForgetEndedRules() {
    // Goes backwards, so that removing an entry does not shift those still to be looked at.
    for (int i = behaviorCache_.Count() - 1; i >= 0; --i)
        if (behaviorCache_[i]->IsDestroyed()) behaviorCache_.RemoveAt(i);
}

// Mutators remember the definitions that they have made. Forgets those on which no living object runs.
void Simulation::ForgetUnusedResults() {
    // Works by mark and sweep: between the two calls each object marks the results it still uses,
    // and EndSweep drops the rest. An object left out of the loop would lose definitions it still
    // runs on.
    mutationMemory.BeginSweep();
    factory.ForEachFactory(Mutable::info, [&](const Pool& pool) {
        for (RootObject* object : pool.Up()) static_cast<Mutable*>(object)->KeepResults(mutationMemory);
    });
    mutationMemory.EndSweep();
}

// ---- starting rounds ------------------------------------------------------------------------------------------------

void Simulation::AddAction(InputAction&& action) {
    // Runs the action without putting it into actions_, so its tick is not waited for.
    const ExactFloats exact;
    action.Run(*this);
    factory.ClearCache();
}

void Simulation::StartRound() {
    // With lockedAutoPlay the player may still start the first round, but none after it.
    if (gameLost || (gameStarted && model->lockedAutoPlay)) return;
    if (!gameStarted) raceStartTimeStamp = time.elapsed;
    gameStarted = true;
    // The namespace is spelled out because StartRound alone would mean this method.
    AddAction(simulation::StartRound(time.elapsed + 1));
}

// Where the player cannot start rounds, each comes a second after the last unit of the one before.
void Simulation::OnRoundEmissionEnd(int) {
    // Queues the action directly, since StartRound would refuse it once the game has started with
    // lockedAutoPlay. 60 ticks make the second.
    if (model->lockedAutoPlay && !gameLost)
        actions_.push_back(std::make_unique<simulation::StartRound>(time.elapsed + 60));
}

// Drops whatever is queued for a later tick; race rounds that wait are counted in
// raceSendRoundCount_ and stay.
void Simulation::ForgetWaitingRound() { actions_.clear(); }

void Simulation::StartRaceRound(bool viaPlayBtn) {
    // Rounds already asked for count as well: with 10 spawned, 2 waiting and an end round of 12,
    // another request is ignored.
    if (GetSpawnedRound() + raceSendRoundCount_ >= GetEndRound()) return;
    ++raceSendRoundCount_;
    if (raceSendRoundTimer_ <= 0) SendRaceRound(viaPlayBtn);
}

void Simulation::SendWaitingRaceRound() {
    // The tick that brings the timer to 0 goes on and sends. With a delay of 60, a round sent
    // between two ticks is followed by the next waiting one in the 60th tick after it.
    if (raceSendRoundTimer_ > 0 && --raceSendRoundTimer_ > 0) return;
    if (raceSendRoundCount_ > 0) SendRaceRound(false);
}

void Simulation::SendRaceRound(bool viaPlayBtn) {
    StartRound();
    --raceSendRoundCount_;
    raceSendRoundTimer_ += raceSendRoundDelay_;
    // A round that had to wait arrives here with false, so it raises the event even if the play
    // button asked for it.
    if (!viaPlayBtn) OnStartRaceRound.Raise();
}

// ---- players --------------------------------------------------------------------------------------------------------

template <class Map>
static auto& At(Map& players, int index, const char* what) {
    if (auto* found = players.Find(index)) return *found;
    throw std::out_of_range(std::string("No ") + what + " for index " + std::to_string(index));
}

InputManager& Simulation::CreateInput(int index) {
    // Asking again for a known player gives back the same input instead of adding a second one.
    if (InputManager* const* known = inputManagers.Find(index)) return **known;
    // Inputs belong to this peer alone, so they take local ids for as long as this scope lasts.
    const Nested local(useLocalIds);
    auto& input = entity->AddBehavior<InputManager>();
    input.id = index;
    inputManagers[index] = &input;
    // In co-op the player's placement areas must have been dealt out before, or At throws.
    if (index != kSinglePlayer)
        input.SetPlacementAreas(At(placementAreaInventories_, index, "placement area inventory"));
    return input;
}

InputManager& Simulation::GetInputManager(int index) const { return *At(inputManagers, index, "input"); }
TowerInventory& Simulation::GetTowerInventory(int index) const { return *At(towerInventories_, index, "inventory"); }
std::vector<int>& Simulation::GetPlacementAreaInventory(int index) const {
    return *At(placementAreaInventories_, index, "placement area inventory");
}

// ---- rules of the match ---------------------------------------------------------------------------------------------

SimulationBehavior* Simulation::AddBehavior(SimulationBehaviorModel& definition) {
    // The new rule enters behaviorCache_ when the next tick begins; until then GetBehaviors and
    // HasBehavior do not show it.
    return As<SimulationBehavior>(entity->AddBehaviorFromModel(definition));
}

bool Simulation::HasBehavior(const SimulationBehavior& behavior) const {
    for (const SimulationBehavior* rule : behaviorCache_)
        if (rule->Id == behavior.Id) return true;
    return false;
}

}  // namespace simulation
