#include "headless/MatchPlay.h"

#include <fmt/format.h>

#include <algorithm>

#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/InputManager.h"
#include "simulation/objects/MatchState.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/ExactFloats.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace headless {

using namespace models;
using namespace simulation;

namespace {

constexpr int kPlayer = -1;  // the input id in single player
constexpr int kTicksToNextRound = 60;

std::string List(const std::vector<Text>& names) {
    std::string list;
    for (Text name : names) list += fmt::format("{}{}", list.empty() ? "" : ", ", name.View());
    return list;
}

void RequireOneOf(const std::vector<Text>& known, Text name, const char* what, const std::string& where = "") {
    if (std::find(known.begin(), known.end(), name) != known.end()) return;
    const char* colon = where.empty() ? "" : ": ";
    throw PlayError(fmt::format("{}{}no {} \"{}\"; there are: {}", where, colon, what, name.View(), List(known)));
}

// Those that the data has modifiers for, and the plain one. The sandbox is none: nobody wins or loses there.
std::vector<Text> Modes(const GameModel& game) {
    std::vector<Text> modes;
    for (const Text mode : ModeType::allModes) {
        if (mode == ModeType::Sandbox) continue;
        bool known = mode == ModeType::Standard;
        for (const ModModel* mod : game.mods) known = known || mod->toggles.Contains(mode);
        if (known) modes.push_back(mode);
    }
    return modes;
}

Text DifficultyOf(const GameModel& game, const MatchSettings& settings) {
    std::vector<Text> known;
    for (const DifficultyModel* difficulty : game.difficultyModels) known.push_back(difficulty->id);
    Text difficulty = settings.difficulty;
    if (difficulty.IsNull()) difficulty = ModeType::GetRegularDifficultyForMode(settings.mode);
    if (difficulty.IsNull()) difficulty = DifficultyType::Easy;
    RequireOneOf(known, difficulty, "difficulty");
    return difficulty;
}

std::string NotEnoughCash(double cash, float cost) {
    return fmt::format("not enough cash: {} of {}", ToGeneral(cash), ToGeneral(cost));
}

}  // namespace

MatchPlay::MatchPlay(const GameModel& shared, MapModel& map, const MatchSettings& settings, MatchScript script,
                     MatchWatcher& watcher)
    : watcher_(watcher), script_(std::move(script)), sim_(std::make_unique<Simulation>()) {
    RequireOneOf(Modes(shared), settings.mode, "mode");
    const Text difficulty = DifficultyOf(shared, settings);
    // The mode's modifiers come last: those of "HalfCash" must find what the others made of the income.
    game_ = shared.CreateModded({"", difficulty, settings.mode}, &map);
    game_->gameMode = settings.mode;
    game_->freeplayRoundSeed = settings.seed;
    CheckScript();
    SetUp(map, settings, difficulty);
    Listen();
    sim_->InitialiseGuideArrows();

    lives_ = Lives();
    roundsLeft_ = settings.rounds.value_or(-1);
    nextRoundAt_ = kTicksToNextRound;
    for (const MatchScript::Action& action : script_.actions)
        scriptedRounds_ += action.kind == MatchScript::Kind::Round;
    for (Text label : script_.labels) placed_.push_back({label, nullptr});
    Act();
}

// In the order in which the game does it for a player.
void MatchPlay::SetUp(MapModel& map, const MatchSettings& settings, Text difficulty) {
    sim_->Initialise(*game_, settings.seed, 0);
    sim_->mode = settings.mode;
    const std::vector<PlayerInfo> players{PlayerInfo()};
    sim_->DistributeCash(players);
    sim_->DistributeInventory(players);
    sim_->DistributePlacementAreaInventory(players);

    sim_->InitialiseMap(map);
    Spawner& spawner = *sim_->map->spawner;
    if (settings.mode == ModeType::Apopalypse) {
        spawner.freeplayRoundManager = Ref<FreeplayRoundManager>(new FreeplayRoundManager(*sim_));
        spawner.baseRoundManager = Ref<RoundManager>(spawner.freeplayRoundManager.Get());
    } else {
        spawner.baseRoundManager = Ref<RoundManager>(new DefaultRoundManager(*sim_));
    }
    spawner.roundManager = spawner.baseRoundManager;
    sim_->SetSandbox(false);
    sim_->InitialiseDifficulty(difficulty);
    sim_->canEarnXP = true;

    sim_->CreateInput(kPlayer);
    sim_->CreateCashManager(kPlayer);
}

void MatchPlay::Listen() {
    Spawner& spawner = *sim_->map->spawner;
    spawner.OnRoundStart.Add<&MatchPlay::OnRoundStart>(this);
    spawner.OnLateRoundEnd.Add<&MatchPlay::OnLateRoundEnd>(this);
    TowerManager& towers = *sim_->towerManager;
    towers.OnTowerCreated.Add<&MatchPlay::OnTowerCreated>(this);
    towers.OnTowerUpgraded.Add<&MatchPlay::OnTowerUpgraded>(this);
    towers.OnTowerSold.Add<&MatchPlay::OnTowerSold>(this);
    towers.OnTowerDestroyed.Add<&MatchPlay::OnTowerDestroyed>(this);
}

MatchPlay::~MatchPlay() { sim_->Delete(); }

// What the script names must be there, whether or not the rules will allow it.
void MatchPlay::CheckScript() const {
    std::vector<Text> towers, priorities;
    for (const Array<TowerDetailsModel>& shop : {game_->towerSet, game_->heroSet}) {
        for (const TowerDetailsModel* details : shop)
            if (game_->GetTower(details->towerId)) towers.push_back(details->towerId);
    }
    for (TowerModel* tower : game_->towers) {
        for (const TargetType& type : tower->TargetTypes()) {
            if (std::find(priorities.begin(), priorities.end(), type.id) == priorities.end())
                priorities.push_back(type.id);
        }
    }
    for (const MatchScript::Action& action : script_.actions) {
        if (action.kind == MatchScript::Kind::Place) RequireOneOf(towers, action.name, "tower", action.where);
        if (action.kind == MatchScript::Kind::Target) RequireOneOf(priorities, action.name, "priority", action.where);
    }
}

// ---- the match as it goes -------------------------------------------------------------------------------------------

int MatchPlay::Tick() const { return sim_->time.elapsed; }
double MatchPlay::Cash() const { return sim_->GetCash(kPlayer); }
float MatchPlay::Lives() const { return Max(sim_->Health(), 0.0f); }

std::uint64_t MatchPlay::Hash() {
    MatchState state;
    sim_->State(state);
    return state.Hash();
}

std::vector<MatchPlay::Score> MatchPlay::Scores() const {
    std::vector<Score> scores;
    for (const Placed& placed : placed_)
        scores.push_back({placed.label, placed.tower ? placed.tower->pops : placed.pops});
    return scores;
}

void MatchPlay::Step() {
    sim_->Simulate();

    const float lives = Lives();
    if (lives < lives_) watcher_.OnLivesLost(Tick(), lives_ - lives, lives);
    lives_ = lives;
    if (lives == 0) {
        sim_->OnDefeat();
        watcher_.OnLost(Tick());
        isOver_ = true;
        return;
    }
    if (sim_->gameWon && !isWon_) {
        isWon_ = true;
        watcher_.OnWon(Tick());
        if (roundsLeft_ < 0) isOver_ = true;  // else the match goes on in free play
    }
    if (roundsLeft_ == 0) isOver_ = true;
    if (!isOver_) Act();
}

void MatchPlay::Act() {
    const ExactFloats exact;
    for (; nextAction_ < script_.actions.size() && script_.actions[nextAction_].tick == Tick(); ++nextAction_) {
        Run(script_.actions[nextAction_]);
    }
    if (scriptedRounds_ == 0 && nextRoundAt_ >= 0 && Tick() >= nextRoundAt_) sim_->StartRound();
}

void MatchPlay::OnRoundStart() {
    nextRoundAt_ = -1;
    watcher_.OnRoundStarted(Tick(), sim_->GetSpawnedRound() + 1);
}

void MatchPlay::OnLateRoundEnd(int round, int) {
    nextRoundAt_ = Tick() + kTicksToNextRound;
    if (roundsLeft_ > 0) --roundsLeft_;
    watcher_.OnRoundEnded(Tick(), round + 1);
}

// ---- what the player does -------------------------------------------------------------------------------------------

void MatchPlay::Run(const MatchScript::Action& action) {
    std::string refusal;
    switch (action.kind) {
        case MatchScript::Kind::Round:
            --scriptedRounds_;
            sim_->StartRound();
            break;
        case MatchScript::Kind::Hash: watcher_.OnHash(Tick(), Hash()); break;
        case MatchScript::Kind::Place: refusal = Place(action); break;
        default:
            if (Tower* tower = Standing(action.label)) {
                if (action.kind == MatchScript::Kind::Upgrade) refusal = Upgrade(*tower, action.path);
                if (action.kind == MatchScript::Kind::Sell) refusal = Sell(*tower);
                if (action.kind == MatchScript::Kind::Target) refusal = Target(*tower, action.name);
            } else {
                refusal = "the tower is not there";
            }
    }
    sim_->factory.ClearCache();
    if (!refusal.empty()) watcher_.OnRefused(Tick(), action, refusal);
}

// Each of these returns why it was refused, or nothing.

std::string MatchPlay::Place(const MatchScript::Action& action) {
    TowerModel& tower = *game_->GetTower(action.name);
    InputManager& input = sim_->GetInputManager(kPlayer);
    placing_ = action.label;
    const bool isPlaced = input.CreateTowerAt(action.at, tower, false);
    placing_ = nullptr;
    if (isPlaced) return "";

    bool coopZonePlaceValid;
    const TowerInventory& inventory = sim_->GetTowerInventory(kPlayer);
    if (!input.CanPlaceTowerAt(action.at, tower, coopZonePlaceValid)) return "it cannot stand there";
    if (!inventory.HasInventory(tower)) return "no more of them are allowed";
    return NotEnoughCash(Cash(), inventory.GetTowerCost(tower));
}

std::string MatchPlay::Upgrade(Tower& tower, int path) {
    TowerManager& towers = *sim_->towerManager;
    const TowerModel& now = tower.Definition();
    int tiers[3] = {now.tiers[0], now.tiers[1], now.tiers[2]};
    const int tier = ++tiers[path];
    TowerModel* next = game_->GetTower(now.baseId, tiers[0], tiers[1], tiers[2]);
    if (!next || !tower.GetUpgrade(path)) return "there is no such upgrade";
    float cost = 0;
    if (!towers.CanUpgradeTower(tower, path, tier, kPlayer, cost)) {
        if (towers.IsTowerPathTierLocked(tower, path, tier, kPlayer)) return "no more towers may have this upgrade";
        if (const Text lock = tower.IsUpgradeBlocked(path, tier)) return fmt::format("blocked by {}", lock.View());
        return NotEnoughCash(Cash(), cost);
    }
    towers.UpgradeTower(kPlayer, tower, *next, path, {.cost = cost});
    return "";
}

std::string MatchPlay::Sell(Tower& tower) {
    if (!game_->towerSellEnabled) return "towers cannot be sold in this match";
    sim_->SellTower(tower, kPlayer);
    return "";
}

std::string MatchPlay::Target(Tower& tower, Text priority) {
    std::vector<Text> offered;
    for (const TargetType& type : tower.Definition().targetTypes) {
        if (type.id == priority) {
            tower.SetTargetType(type);
            return "";
        }
        offered.push_back(type.id);
    }
    return offered.empty() ? "it aims at nothing" : fmt::format("it can only aim at: {}", List(offered));
}

// ---- whose towers they are ------------------------------------------------------------------------------------------

Tower* MatchPlay::Standing(Text label) { return Find(label).tower.Get(); }

MatchPlay::Placed& MatchPlay::Find(Text label) {
    return *std::find_if(placed_.begin(), placed_.end(), [&](const Placed& placed) { return placed.label == label; });
}

MatchPlay::Placed* MatchPlay::Find(const Tower& tower) {
    for (Placed& placed : placed_)
        if (placed.tower.Raw() == &tower) return &placed;
    return nullptr;
}

void MatchPlay::OnTowerCreated(Tower& tower, TowerModel& definition, float cost, bool) {
    if (placing_.IsNull() || definition.isSubTower) return;  // one that another tower made
    Find(placing_).tower = &tower;
    watcher_.OnPlaced(Tick(), placing_, tower, cost);
    placing_ = nullptr;
}

void MatchPlay::OnTowerUpgraded(Tower& tower, TowerModel&, float cost, int path) {
    if (const Placed* placed = Find(tower)) watcher_.OnUpgraded(Tick(), placed->label, tower, path, cost);
}

void MatchPlay::OnTowerSold(Tower& tower, float amount) {
    if (const Placed* placed = Find(tower)) watcher_.OnSold(Tick(), placed->label, amount);
}

void MatchPlay::OnTowerDestroyed(Tower& tower) {
    if (Placed* placed = Find(tower)) placed->pops = tower.pops;
}

}  // namespace headless
