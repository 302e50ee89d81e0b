// The life of a match, and how what happens in it reaches the outside.
#include "bridge/VistaToSimulation.h"

#include <cassert>
#include <ostream>

#include "bridge/Operation.h"
#include "bridge/save/SaveCheck.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "simulation/match/ProgressiveDifficultyManager.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/SkinManagerSim.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/Scope.h"

namespace bridge {

namespace {

// Fixed, so that in co-op each peer restarts from the same seed without having to exchange one.
constexpr int kCoopRestartSeed = 1;
constexpr int kSingleRestartSeed = -1;

// Names that this game data does not know are left out.
SkinManagerSim::TowerSkins GetSkinModelDictionary(const GameModel& game, const SkinChoices& choices) {
    // The result is keyed by tower base id. A skin enters only if the player chose something for
    // its tower and the chosen name is exactly this skin.
    SkinManagerSim::TowerSkins skins;
    for (SkinModel* skin : game.skins) {
        const Text* chosen = choices.Find(skin->towerBaseId);
        if (chosen && *chosen == skin->name) skins.Add(skin->towerBaseId, skin);
    }
    return skins;
}

}  // namespace

// ---- life -----------------------------------------------------------------------------------------------------------

VistaToSimulation::VistaToSimulation(GameModel& model, int randomSeed, MatchSetup setup)
    : setup_(std::move(setup)), model_(&model) {
    // The order is fixed: SetCallbacks connects to events of the simulation, which has to exist by
    // then.
    CreateSimulation(randomSeed);
    SetCallbacks();
}

VistaToSimulation::~VistaToSimulation() {
    // The relays hang on events inside the simulation, so they are cut while it still exists.
    RemoveCallbacks();
    simulation_.reset();
}

void VistaToSimulation::CreateSimulation(int randomSeed) {
    simulation_ = std::make_unique<Simulation>(static_cast<MatchHost&>(*this));
    // Each match gets its own attachment. RemoveCallbacks clears the pointer in the old one, so
    // whoever still holds that does not reach the new match by mistake.
    attachment_ = std::make_shared<Attachment>(this);
    Sim().Initialise(*model_, randomSeed, setup_.raceRoundSendDelay);
    Sim().mode = setup_.mode;
    Sim().gameType = setup_.gameType;
}

void VistaToSimulation::DistributeInventoryForPlayers() {
    player_ = {.playerNumber = kSinglePlayer, .hero = setup_.hero};
    DistributeShares({player_});
}

void VistaToSimulation::DistributeShares(const std::vector<PlayerInfo>& players) {
    const Operation operation(*this);
    Sim().DistributeCash(players);
    Sim().DistributeInventory(players);
    Sim().DistributePlacementAreaInventory(players);
}

void VistaToSimulation::ApplyExtraNotInSimModelSettings() {
    SetDoublePopCash(setup_.doubleCash);
    InitMap(*model_->map);
    // The sandbox choice comes from the setup and wins over the mode of the model, which is asked
    // only afterwards.
    if (setup_.mode == ModeType::Sandbox) InitSandboxRoundSet();
    else if (model_->gameMode == ModeType::Apopalypse) InitFreeplayRoundSet();
    else InitDefaultRoundSet();
    InitDifficulty(setup_.difficulty);
    SetCanEarnXP(setup_.canEarnXP);
}

// The spawner is reached through the map, so its events can be connected only after the map is
// initialised. RemoveCallbacks drops these two relays with the others, and a restart sets them up
// again by coming through here.
void VistaToSimulation::InitMap(MapModel& map) {
    Sim().InitialiseMap(map);
    Spawner& spawner = *Sim().map->spawner;
    relays_.push_back(spawner.OnLateRoundEnd.Connect<&VistaToSimulation::OnRoundSaveSim>(this));
    relays_.push_back(spawner.OnRoundStart.Connect([this] { OnRoundStart.Raise(GetSpawnedRound()); }));
}

void VistaToSimulation::PlayerJoin() { AddPlayer(kSinglePlayer, setup_.selectedTowerSkins); }

void VistaToSimulation::AddPlayer(int inputId, const SkinChoices& skins) {
    const Operation operation(*this);
    Sim().CreateInput(inputId);
    Sim().CreateCashManager(inputId);
    Sim().skinManagerSim->AddSkinDataForInputId(inputId, GetSkinModelDictionary(*model_, skins));
}

void VistaToSimulation::Simulate() {
    // The flag falls back when the scope ends, however it is left. ClearSimulation asserts on it.
    const ScopedValue ticking(isTicking_, true);
    Sim().Simulate();
    if (debugPerformance) ++simCount;
}

// Tears the match down and builds a new one in its place; the caller's rebuild step adds what
// differs between kinds of restart. Listeners hear one event while the old simulation is still
// whole and another after its Delete, but before it is freed.
void VistaToSimulation::ClearSimulation(FunctionRef<void()> rebuild) {
    assert(!isTicking_ && "a match cannot start over inside its own tick");
    Sim().progressiveDifficultyManager->Revert();
    OnClearingSimulation.Raise();
    RemoveCallbacks();
    Sim().Delete();
    OnSimulationDeleted.Raise();
    simulation_.reset();

    CreateSimulation(IsCoop() ? kCoopRestartSeed : kSingleRestartSeed);
    ApplyExtraNotInSimModelSettings();
    // Runs before SetCallbacks, so cash, towers and abilities that are put in place here do not
    // reach the listeners one by one. That is why OnAbilitiesChanged is raised by hand at the end.
    rebuild();
    Sim().InitialiseGuideArrows();
    SetCallbacks();
    OnAbilitiesChanged.Raise();
}

void VistaToSimulation::ExeRestart(const player::MapSaveDataModel* saveData) {
    if (IsCoop()) return LogError("ExeRestart is refused in co-op");
    // Checked while the old match still stands, before anything is torn down.
    if (saveData) CheckSaveData(*saveData, *model_);
    ClearSimulation([&] {
        matchLost = matchWon = false;
        UniqueID = Guid::New();
        DistributeInventoryForPlayers();
        PlayerJoin();
        // Restored last, onto a player who already has an input, a cash manager and a share of the
        // inventory.
        if (saveData) Restore(*saveData, kSinglePlayer);
    });
    OnGameRestarted.Raise();
}

void VistaToSimulation::WriteSaveState(std::ostream& out) const {
    std::string dump;
    MatchState state(&dump);
    simulation_->State(state);
    out << dump;
}

// Runs the same walk over the state as WriteSaveState, but without a text to fill, and keeps just
// the hash.
std::uint64_t VistaToSimulation::Fingerprint() const {
    MatchState state;
    simulation_->State(state);
    return state.Hash();
}

// ---- relays ---------------------------------------------------------------------------------------------------------

void VistaToSimulation::SetCallbacks() {
    // Passes an event on with its arguments unchanged. The target is captured by reference, which
    // holds because the targets are members of this object and the relays are cleared in its
    // destructor.
    const auto relay = [this]<class... Args>(Event<Args...>& from, const Event<Args...>& to) {
        relays_.push_back(from.Connect([&to](Args... args) { to.Raise(args...); }));
    };
    // No handle is made for a tower that nobody watches.
    const auto relayTower = [this]<class... Args>(Event<Tower&, Args...>& from, const Event<const TowerHandle&>& to) {
        relays_.push_back(from.Connect([this, &to](Tower& tower, Args...) {
            if (!to.IsEmpty() && !tower.IsDestroyed()) to.Raise(GetTower(tower.Id));
        }));
    };

    TowerManager& towers = *Sim().towerManager;
    relayTower(towers.OnTowerCreated, OnTowerCreated);
    relayTower(towers.OnTowerSold, OnTowerSold);
    relayTower(towers.OnTowerUpgraded, OnTowerUpgraded);
    relayTower(towers.OnTowerXpUpdated, OnTowerXpUpdated);
    relayTower(Sim().OnCustomUIChanged, OnCustomUIChanged);
    relays_.push_back(towers.OnTowerDestroyed.Connect<&VistaToSimulation::OnTowerDestroyedSim>(this));
    relays_.push_back(towers.OnPostTowerDestroyed.Connect([this](Tower&) { OnPostTowerDestroyed.Raise(); }));
    relays_.push_back(Sim().OnTargetTypeChanged.Connect([this](Tower& tower, const TargetType& type) {
        if (!OnTargetTypeChanged.IsEmpty() && !tower.IsDestroyed()) OnTargetTypeChanged.Raise(GetTower(tower.Id), type);
    }));
    relays_.push_back(Sim().OnTowerSelectionDisabled.Connect([this](Tower& tower) {
        // Asks only for a handle that is already there. If nobody holds one, there is nobody to
        // tell.
        if (const TowerHandle handle = GetTower(tower.Id, true)) handle->SelectionDisabled();
    }));
    relay(Sim().OnCashChanged, OnCashChanged);
    relay(Sim().OnAbilitiesChanged, OnAbilitiesChanged);
    relay(Sim().OnTowerTransformed, OnTowerTransformed);
    relay(Sim().OnTowerRangeTransformed, OnTowerRangeTransformed);
    relay(Sim().OnStartRaceRound, OnStartRaceRound);
    relay(Sim().OnTowerInventoryChanged, OnTowerInventoryChanged);
    relay(Sim().OnBeforeEndOfRoundCash, OnBeforeEndOfRoundCash);
    relay(Sim().OnBeforeEndOfRoundLives, OnBeforeEndOfRoundLives);
}

void VistaToSimulation::RemoveCallbacks() {
    relays_.clear();
    attachment_->bridge = nullptr;
    ttss_.clear();
}

void VistaToSimulation::OnRoundSaveSim(int completedRound, int highestCompletedRound) {
    // A round that ends after the match is lost must not be offered for saving.
    if (!Sim().gameLost) OnRoundSave.Raise(completedRound, highestCompletedRound);
}

void VistaToSimulation::OnTowerDestroyedSim(Tower& tower) {
    // This local copy keeps the handle alive through the erase below. Listeners are told first,
    // while the handle is still linked to the tower; then it is cut off, and last it leaves the
    // list.
    const TowerHandle handle = GetTower(tower.Id);
    if (!handle) return;
    OnTowerDestroyed.Raise(handle);
    handle->Destroy();
    std::erase(ttss_, handle);
}

}  // namespace bridge
