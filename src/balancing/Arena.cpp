/*
 * Sets up a small match on a made-up map, where a tower can be built, upgraded and measured
 * against units with plain health. DataFrom prepares the game data once, with the dummies in it;
 * each Arena then writes its own map and mode into the data it is given and opens a match on it.
 * Build and Send fill the ground, and time passes only through Run, which PlayRounds and the
 * buying of upgrades call too. The free functions at the end list the states of towers and put
 * numbers on units and towers.
 */
#include "balancing/Arena.h"

#include <fmt/core.h>

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "bridge/handles/TowerToSimulation.h"
#include "models/game/Difficulty.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"

namespace balancing {
namespace {

constexpr double kPlentyOfCash = 5'000'000;
constexpr float kPlentyOfLives = 1'000'000;

// No corner has whole coordinates: the test for a point in an area runs along a diagonal, which must not hit one.
Ref<AreaModel> Box(Text name, AreaType type, float width, float height) {
    return Make<AreaModel>(name, [&](AreaModel& m) {
        m.type = type;
        // Width and height count from the middle, so the box is twice as large: 11.3 by 11.7
        // covers 22.6 by 23.4. The corners go round in order, as a polygon needs.
        m.polygon =
            new Polygon(std::vector<Vector2>{{-width, -height}, {-width, height}, {width, height}, {width, -height}});
    });
}

// The road comes in at y = -18, turns around the origin and leaves at y = 18. The bend is 13
// points on a half circle: step 0 is (0, -18), step 6 is (18, 0), which is kApex, and step 12 is
// (0, 18).
Ref<PathModel> Hairpin() {
    constexpr int kStepsOfBend = 12;
    constexpr float kEdge = 150;  // of the map
    std::vector<Vector2> points{{-Arena::kLeg, -Arena::kBend}, {-kEdge, -Arena::kBend}};
    for (int step = 0; step <= kStepsOfBend; ++step) {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(step) / kStepsOfBend;
        points.push_back({Arena::kBend * std::sin(angle), -Arena::kBend * std::cos(angle)});
    }
    points.insert(points.end(), {{-kEdge, Arena::kBend}, {-Arena::kLeg, Arena::kBend}});

    return Make<PathModel>("Road", [&](PathModel& m) {
        m.points = Array<PointInfo>(static_cast<int>(points.size()));
        for (int i = 0; i < m.points.Length(); ++i)
            m.points[i] = {.point = points[i].ToVector3(), .quorbScale = 1, .rozuScale = 1};
        m.isActive = true;
        // Units enter and leak at the edge of the map, x = -150, and not at the ends of the road,
        // which lie 20 further out. Hence the second point and the last but one.
        m.spawnPoint = m.points[1].point;
        m.leakPoint = m.points[m.points.Length() - 2].point;
    });
}

Ref<MapModel> ArenaMap(bool hasPond) {
    return Make<MapModel>("", [&](MapModel& m) {
        m.mapName = "Arena";
        m.areas = {Box("Field", AreaType::land, 180.3f, 140.7f)};
        // The corners of the pond are about 16.3 from the middle, so it stays inside the bend with
        // its radius of 18.
        if (hasPond) m.areas = AddElementToArray(m.areas, Box("Pond", AreaType::water, 11.3f, 11.7f));
        for (int i = 0; i < m.areas.Length(); ++i) m.areas[i]->id = i;
        m.blockers = Array<BlockerModel>(0);
        m.paths = {Hairpin()};
        m.spawner = Make<PathSpawnerModel>("Spawner", [](PathSpawnerModel& spawner) {
            // The splitter finds its path by name, so this must be the name that Hairpin gives.
            // Both directions share one splitter.
            spawner.forwardSplitter = Make<SplitterModel>("Entrance", [](SplitterModel& s) { s.paths = {"Road"}; });
            spawner.reverseSplitter = spawner.forwardSplitter;
        });
        m.difficulty = Make<map::DifficultyModel>("Beginner");
    });
}

// A Red in all that is not set here, with the immunities, hiding and kind of `armoured`, and the
// size and speed of a Ceramic. Tags are taken over only from a Rozu; any other dummy has just its
// own id as a tag.
Ref<QuorbModel> Dummy(const GameModel& data, Text id, float health, const QuorbModel& armoured) {
    const QuorbModel& ceramic = data.GetQuorb("Ceramic");
    Ref<QuorbModel> dummy = Clone(data.GetQuorb("Red"));
    dummy->name = dummy->id = dummy->baseId = id;
    dummy->tags = armoured.isRozu ? CombineArrays(armoured.tags, {id}) : Array<Text>{id};
    dummy->damageTypeImmunities = armoured.damageTypeImmunities;
    dummy->isCamo = armoured.isCamo;
    dummy->isRozu = armoured.isRozu;
    dummy->maxHealth = dummy->leakDamage = health;
    dummy->radius = ceramic.radius;
    dummy->SetSpeed(ceramic.speed);
    dummy->ResetStoredZur();
    return dummy;
}

Array<QuorbModel> Dummies(const GameModel& data) {
    constexpr float kMuch = 1e9f;
    const QuorbModel &red = data.GetQuorb("Red"), &carrier = data.GetQuorb("Rozu");
    Array<QuorbModel> dummies{Dummy(data, Arena::kWalker, kMuch, red),
                              Dummy(data, Arena::kLargeWalker, kMuch, carrier)};
    // Dummy has made the base id "LargeWalker" as well; this one goes by that of the Rozu again,
    // while its name and id stay its own.
    dummies[1]->baseId = carrier.baseId;
    const std::pair<Text, Text> armours[] = {
        {"", "Red"}, {Arena::kCamo, "RedCamo"}, {Arena::kLead, "Lead"}, {Arena::kPurple, "Purple"}};
    // Four armours times two healths make eight units, such as "DummyLead" with 100 and
    // "HardDummyLead" with 2000. The empty suffix gives the plain ones.
    for (const auto& [suffix, unit] : armours)
        for (const auto& [id, health] : {std::pair{Arena::kDummy, Arena::kHealthOfDummy}, {Arena::kHardDummy, 2000.0f}})
            dummies = AddElementToArray(dummies, Dummy(data, Text(id) + suffix, health, data.GetQuorb(unit)));
    return dummies;
}

}  // namespace

// Medium has the prices as they are written.
Ref<GameModel> Arena::DataFrom(const GameModel& shipped, Text bundle) {
    const Ref<GameModel> data = shipped.CreateModded({"", DifficultyType::Medium, bundle}, ArenaMap(false).Get());
    // Made from the modded data and not from `shipped`, so that the dummies have the size and
    // speed that a Ceramic has in these matches.
    data->quorbs = CombineArrays(data->quorbs, Dummies(*data));
    data->UpdateQuorbNames();
    return data;
}

Arena::Arena(GameModel& data, TowerModel& subject, Rounds rounds, const player::MapSaveDataModel* saved, int seed) {
    // This changes the caller's data: where arenas share it, it holds the map and mode of the one
    // made last.
    data.map = ArenaMap(!subject.IsTowerPlaceableInAreaType(AreaType::land));
    data.gameMode = rounds == Rounds::Endless ? ModeType::Sandbox : ModeType::Standard;
    const bridge::MatchSetup setup{.difficulty = DifficultyType::Medium,
                                   .mode = data.gameMode,
                                   .canEarnXP = false,
                                   .hero = subject.IsHero() ? subject.baseId : Text()};
    match_ = std::make_unique<bridge::VistaToSimulation>(data, seed, setup);
    match_->DistributeInventoryForPlayers();
    match_->ApplyExtraNotInSimModelSettings();
    match_->PlayerJoin();
    match_->LoadSaveModel(saved);
    // Set after the save is loaded, so that these sums stand whatever the save holds.
    match_->SetCash(kPlentyOfCash, bridge::kSinglePlayer);
    match_->SetSandboxHealth(kPlentyOfLives);
}

Arena::~Arena() = default;

void Arena::Run(int ticks) {
    for (int tick = 0; tick < ticks; ++tick) {
        match_->Simulate();
        // Nobody hears or sees this match, so the sounds and effects of each tick are dropped
        // here.
        match_->ClearAudioTasks();
        match_->GetThrowawayEffects();
        if (attendant_) attendant_->Step();
    }
}

// A second call puts a new attendant in place of the first.
void Arena::Attend(std::vector<Text> abilities) { attendant_.emplace(*match_).onlyAbilities = std::move(abilities); }

void Arena::PlayRounds(int first, int count, FunctionRef<void()> eachTick) {
    constexpr int kTicksOfRest = 3 * kTicksPerSecond;
    // Rounds are counted from 0 in the match: to begin with round 1, this sets 0.
    match_->SetRound(first - 1);
    for (int round = 0; round < count; ++round) {
        match_->StartRound();
        // Only ticks that leave no round active count as rest. A round that ends in its 1000th
        // tick takes 1179 in all, since that tick is the first of the 180. A round that never ends
        // would keep this loop going.
        for (int idle = 0; idle < kTicksOfRest; idle += !match_->AreRoundsActive()) {
            eachTick();
            Run(1);
        }
    }
}

TowerHandle Arena::Build(const TowerModel& state, Vector2 at) {
    TowerHandle tower;
    const Connection created = match_->OnTowerCreated.Connect([&](const TowerHandle& made) {
        // Only the first tower counts. The connection is still there while upgrades are bought,
        // and a farm built on the way must not take the place of the tower under test.
        if (!tower) tower = made;
    });
    // It is the base tower that is placed, whatever `state` is; the upgrades are then bought one
    // by one.
    match_->CreateTowerAt(at.x, at.y, *match_->Model().GetTower(state.baseId), false);
    if (!tower) throw std::runtime_error(fmt::format("{} cannot be placed", state.baseId.View()));
    BuyUpgrades(*tower, state);

    // Read after the upgrades, as the finished tower has it. One that needs a point from the start
    // is aimed at the tip of the bend.
    const TargetType aim = tower->TargetType();
    if (aim.actionOnCreate) match_->ApplyTargetTypeData(tower->id(), aim, kApex);
    return tower;
}

// Buys in the order of `appliedUpgrades`, so each must be on offer once those before it are
// bought.
void Arena::BuyUpgrades(bridge::TowerToSimulation& tower, const TowerModel& state) {
    for (const Text upgrade : state.appliedUpgrades) {
        if (tower.Root()->appliedUpgrades.Contains(upgrade)) continue;  // knowledge gives heroes a head start
        const UpgradeModel& bought = match_->Model().GetUpgrade(upgrade);
        // The only lock there is: a town wants a farm to take in.
        if (tower.IsUpgradeBlocked(bought.path, bought.tier + 1)) Build(*match_->Model().GetTower("MelonFarm"), kFarm);
        bool isBought = false;
        // The answer has to come before the purchase returns: it is read right after, and a late
        // one would count as a refusal.
        const auto done = [&](bool result) { isBought = result; };
        if (tower.hero) tower.hero->PurchaseLevelUp(done);
        else tower.Upgrade(bought.path, done);
        if (!isBought) throw std::runtime_error(fmt::format("'{}' cannot be bought", upgrade.View()));
        // Each purchase costs one tick of the match, so a tower with five of them begins five
        // ticks later.
        Run(1);
    }
}

simulation::Quorb& Arena::Send(Text unit, float distance) {
    simulation::Spawner& spawner = *match_->GetSim().map->spawner;
    simulation::Quorb& sent = *spawner.Emit(match_->Model().GetQuorb(unit), spawner.spawnedRound, 0);
    // The unit starts where the spawner puts it and is then moved along the road: a distance of 20
    // is the edge of the map, kToApex the tip of the bend.
    sent.SetDistanceTravelled(distance);
    return sent;
}

std::vector<simulation::Quorb*> Arena::Units() {
    std::vector<simulation::Quorb*> units;
    // These point at the match's own units as they are now; ask again after a Run, which may
    // remove some.
    for (simulation::Quorb& unit : match_->GetSim().factory.GetUncast<simulation::Quorb>()) units.push_back(&unit);
    return units;
}

double HealthOf(const simulation::Quorb& unit) {
    // Swaps the full health of the outer layer for what is left of it. With a total of 104, of
    // which 10 are the outer layer, and 4 of those left, it is 104 - 10 + 4 = 98.
    return static_cast<double>(static_cast<float>(unit.GetModifiedTotalLeakDamage()) - unit.quorbModel->maxHealth +
                               unit.health);
}

std::vector<TowerModel*> StatesOf(const GameModel& data, Text baseId) {
    const Array<TowerModel> states = data.GetTowersWithBaseId(baseId);
    return {states.begin(), states.end()};
}

std::vector<TowerModel*> FormsUpTo(const GameModel& data, Text baseId, const std::vector<Text>& upgrades) {
    std::vector<TowerModel*> forms{data.GetTower(baseId)};
    for (const Text upgrade : upgrades) {
        const Array<UpgradePathModel> steps = forms.back()->upgrades;
        // An upgrade that the latest form does not offer adds nothing, so the list can be shorter
        // than one form for each upgrade and the base.
        for (const UpgradePathModel* step : steps)
            if (step->upgrade == upgrade) forms.push_back(data.GetTowerWithName(step->tower));
    }
    return forms;
}

std::vector<Text> TowersAndHeroes(const GameModel& data) {
    std::vector<Text> ids;
    for (const Array<TowerDetailsModel>& shop : {data.towerSet, data.heroSet})
        for (const TowerDetailsModel* entry : shop) ids.push_back(entry->towerId);
    return ids;
}

float WorthOf(const GameModel& data, const TowerModel& state) {
    constexpr float kCashPerExperience = 0.15f;
    float worth = state.cost;
    for (const Text name : state.appliedUpgrades) {
        const UpgradeModel& upgrade = data.GetUpgrade(name);
        // A tower's upgrades count at their price. For a hero, 2000 experience adds 300, so with a
        // cost of 500 it is worth 800.
        worth +=
            state.IsHero() ? kCashPerExperience * static_cast<float>(upgrade.xpCost) : static_cast<float>(upgrade.cost);
    }
    return worth;
}

}  // namespace balancing
