// The shipped content at its heaviest: round 100 against 60 late towers of all families. A tick must stay below 2 ms,
// and loading the game data and making a match's copy of it below 0.3 s each. All figures are CPU time.
#include <fmt/core.h>

#include <algorithm>
#include <numeric>

#include "Gauges.h"
#include "bridge/VistaToSimulation.h"
#include "engine/assets/AssetIndex.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "player/events/DailyChallengeModel.h"
#include "util/GameFiles.h"

namespace {

using namespace headless;
using namespace models;
using bench::Milliseconds;

constexpr int kTowers = 60;

// Tough enough that the whole round meets the towers, and no leak ends it.
std::shared_ptr<player::DailyChallengeModel> RoundHundred(const GameModel& game) {
    const auto rules = std::make_shared<player::DailyChallengeModel>();
    for (const TowerDetailsModel* entry : game.towerSet) rules->towers.push_back({entry->towerId, -1});
    rules->startRules = {.lives = 1'000'000, .maxLives = 1'000'000, .cash = 10'000'000, .round = 100, .endRound = 100};
    rules->quorbModifiers.healthMultipliers = {5, 5};
    return rules;
}

// The land towers in turn, each time on another path, to tier 5. No shrine, which would swallow its neighbours.
MatchScript LateTowers(const GameModel& game) {
    std::string lines;
    for (int turn = 0, placed = 0; placed < kTowers; ++turn) {
        const Text id = game.towerSet[turn % game.towerSet.Length()]->towerId;
        const int path = turn / game.towerSet.Length() % 3;
        if (id == "VezadoSub" || id == "VezadoVevizodav" || id == "MelonFarm" || (id == "SuperVezado" && path == 0))
            continue;
        lines += fmt::format("then place {0} as t{1}\nthen upgrade t{1} {2} {2} {2} {2} {2} {3} {3}\n", id.View(),
                             placed++, path, (path + 1) % 3);
    }
    return MatchScript::Parse(lines, "late towers");
}

}  // namespace

int main() {
    const std::string assets = ASSET_FOLDER;
    double start = Milliseconds();
    const Ref<GameModel> game = loader::GameModelLoader(fmt::format("{}/{}", assets, util::kGameDataFile)).Load();
    fmt::print("loading the game data   {:7.1f} ms\n", Milliseconds() - start);

    MatchMap map("TownCentre", fmt::format("{}/{}", assets, engine::kCopiesFolder));
    std::vector<Text> everything{"", "Hard"};
    for (const KnowledgeSetModel* set : game->knowledgeSets)
        for (const KnowledgeModel& item : set->GetDescendants<KnowledgeModel>()) everything.push_back(item.id);
    start = Milliseconds();
    game->CreateModded(everything, map.NewDefinition().Get());
    fmt::print("a copy, all knowledge   {:7.1f} ms\n", Milliseconds() - start);

    MatchWatcher nobody;
    MatchPlay match(*game, map, {.difficulty = "Hard", .challenge = RoundHundred(*game)}, LateTowers(*game), nobody);
    const auto standing =
        std::ranges::count_if(match.Scores(), [&](const auto& tower) { return bool(match.Standing(tower.label)); });
    // All are bought before the first tick, in which each then meets the buffs of all the others. No player builds so.
    start = Milliseconds();
    match.Step();
    fmt::print("the tick after building {:7.1f} ms\n", Milliseconds() - start);

    std::vector<double> ticks;
    while (!match.IsOver()) {
        start = Milliseconds();
        match.Step();
        ticks.push_back(Milliseconds() - start);
    }
    const auto longest = std::ranges::max_element(ticks) - ticks.begin() + 2;
    std::ranges::sort(ticks);
    fmt::print("round 100, {} towers    {:7.3f} ms a tick; 99 % below {:.3f}, the longest {:.3f} (tick {} of {})\n",
               standing, std::accumulate(ticks.begin(), ticks.end(), 0.0) / static_cast<double>(ticks.size()),
               ticks[ticks.size() * 99 / 100], ticks.back(), longest, ticks.size());
}
