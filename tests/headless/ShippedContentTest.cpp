// That the powers and the heroes' abilities of the game do what they are bought for. Each case plays one round twice,
// without and with the thing, and compares; so balancing leaves it true.
#include <fmt/core.h>
#include <gtest/gtest.h>

#include "bridge/VistaToSimulation.h"
#include "engine/assets/AssetIndex.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "player/events/DailyChallengeModel.h"
#include "util/CapturedLog.h"

namespace headless {
namespace {

using namespace models;

struct Outcome {
    double lives, cash, ticks;
};

struct Case {
    std::string what;  // the lines that make the difference
    double Outcome::* raises;
    int round;
    std::string field = {};  // the lines of both matches
    bool allCamo = false;
};

class ShippedContent : public testing::Test {
protected:
    void ExpectToHelp(const Case& c) {
        const Outcome without = Play(c, c.field), with = Play(c, c.field + "\n" + c.what);
        EXPECT_GT(with.*c.raises, without.*c.raises) << c.field << '\n' << c.what.substr(0, c.what.find('\n'));
        EXPECT_EQ(log_.Count(LogLevel::Error), 0);
    }

private:
    Outcome Play(const Case& c, const std::string& script) {
        const auto rules = std::make_shared<player::DailyChallengeModel>();
        rules->towers = {{player::DailyChallengeModel::CHOSENPRIMARYHERO, 1}};
        for (const TowerDetailsModel* entry : game_->towerSet) rules->towers.push_back({entry->towerId, -1});
        rules->startRules = {
            .lives = 500'000, .maxLives = 500'000, .cash = 500'000, .round = c.round, .endRound = c.round};
        rules->quorbModifiers.allCamo = c.allCamo;
        MatchWatcher nobody;
        MatchPlay match(*game_, map_, {.challenge = rules}, MatchScript::Parse(script, "case"), nobody);
        while (!match.IsOver()) match.Step();
        return {match.Lives(), match.Cash(), static_cast<double>(match.Tick())};
    }

    CapturedLog log_;
    const util::Ref<models::GameModel> game_ =
        loader::GameModelLoader(fmt::format("{}/{}", ASSET_FOLDER, engine::kGameDataFile)).Load();
    MatchMap map_{"TownCentre", "content"};
};

constexpr auto kLives = &Outcome::lives, kCash = &Outcome::cash, kTicks = &Outcome::ticks;

TEST_F(ShippedContent, PowersHelp) {
    const std::string dart = "at 0 place DartVezado -24 45 as a", farm = "at 0 place MelonFarm -24 30 as a";
    const Case cases[] = {
        {"at 0 power RoadSpikes -87 -62", kLives, 1},
        {"at 0 power GlueTrap -87 -62", kTicks, 1},
        {"at 0 power CamoTrap -87 -62", kLives, 1, dart, true},
        {"at 0 power RozuMine -87 -62", kLives, 39},
        {"at 0 power Pontoon 104 66", kLives, 1, "at 1 place SniperVezado 104 66 as a"},
        {"at 0 power PortableLake -24 30", kLives, 1, "at 1 place VezadoSub -24 30 as a"},
        {"at 0 power MelonFarmer -24 12", kCash, 20, farm},
        {"at 0 power EnergisingTotem -24 30", kLives, 20, dart},
        {"at 600 power VezadoBoost", kLives, 20, dart},
        {"at 1000 power DartTime", kTicks, 1},
        {"at 1 power Thrive", kCash, 20, farm},
        {"at 400 power SuperVezadoStorm", kLives, 39},
        {"at 0 power CashDrop 0 0", kCash, 1},
    };
    for (const Case& c : cases) ExpectToHelp(c);
}

TEST_F(ShippedContent, TheAbilitiesOfHeroesHelp) {
    const struct {
        const char* hero;
        int ability;
        int round;
        double Outcome::* raises = kLives;
    } cases[] = {
        {"Ferrin", 0, 50},      {"Ferrin", 1, 50},        {"Selvara", 0, 50},        {"Selvara", 1, 50},
        {"IvoMossheel", 0, 50}, {"IvoMossheel", 1, 50},   {"Blastorvale", 0, 50},    {"Blastorvale", 1, 50},
        {"Morvatha", 0, 50},    {"Morvatha", 1, 50},      {"CaptainHarrowd", 0, 50}, {"CaptainHarrowd", 1, 50},
        {"Taddeo", 0, 55},      {"Taddeo", 1, 50, kCash}, {"Taddeo", 2, 50},         {"TamGrubble", 0, 50},
        {"TamGrubble", 1, 60},
    };
    for (const auto& c : cases) {
        const std::string field = fmt::format(
            "at 0 place {} -24 45 as hero\nat 0 upgrade hero 0 0 0 0 0 0 0 0 0\n"
            "at 0 place BombShooter -24 29 as bomb\nat 0 place MelonFarm -22 8 as farm",
            c.hero);
        std::string presses;
        for (int tick = 61; tick < 4000; tick += 60) presses += fmt::format("at {} ability hero {}\n", tick, c.ability);
        ExpectToHelp({presses, c.raises, c.round, field});
    }
}

}  // namespace
}  // namespace headless
