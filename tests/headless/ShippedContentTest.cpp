// That the powers, the heroes' abilities and the knowledge of the game do what they are bought for. Each case plays one
// round twice, without and with the thing, and compares; so balancing leaves it true.
#include <fmt/core.h>
#include <gtest/gtest.h>

#include <regex>

#include "bridge/VistaToSimulation.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "loader/GameModelLoader.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponEffectModels.h"
#include "models/weapons/WeaponModel.h"
#include "player/events/DailyChallengeModel.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/GameFiles.h"

namespace headless {
namespace {

using namespace models;

// What a match comes to, read once it is over. All members are double, even the tick count, so
// that one kind of member pointer can name whichever a case compares.
struct Outcome {
    double lives, cash, ticks, heroXp;
};

// One comparison of two matches: field runs in both, what and knowledge only in the second, and
// the member that raises points to must come out strictly higher there. An equal result fails.
struct Case {
    std::string what;  // the lines that make the difference
    double Outcome::* raises;
    // Play starts at this round and ends with round + further, so 50 and 2 play rounds 50 to 52.
    int round;
    std::string field = {};  // the lines of both matches
    bool allCamo = false;
    std::vector<Text> knowledge = {};  // of the second match
    int further = 0;                   // rounds after that one
};

// GoogleTest makes a new fixture for each test, so the game is loaded anew and the changed leak
// damage stays within that test. The cases of one test share the game, one after another.
class ShippedContent : public testing::Test {
protected:
    // Here a unit costs its health, so that every bit of damage shows.
    ShippedContent() {
        for (QuorbModel* quorb : game_->quorbs) {
            quorb->leakDamage = quorb->maxHealth;
            quorb->ResetStoredZur();
        }
    }

    // The second script is the first with the lines of what added, so the matches are otherwise
    // alike. The message shows only the first line of what, because the ability cases put 199
    // lines there. An error in the log fails the case even if the thing helped.
    void ExpectToHelp(const Case& c) {
        const Outcome without = Play(c, c.field, {}), with = Play(c, c.field + "\n" + c.what, c.knowledge);
        EXPECT_GT(with.*c.raises, without.*c.raises) << c.field << '\n' << c.what.substr(0, c.what.find('\n'));
        EXPECT_EQ(log_.Count(LogLevel::Error), 0);
    }

    const util::Ref<models::GameModel> game_ =
        loader::GameModelLoader(fmt::format("{}/{}", ASSET_FOLDER, util::kGameDataFile)).Load();
    MatchMap map_{"TownCentre", "content"};

private:
    // Runs one match to its end and reads the result. Rules, rounds and map come from the case and
    // the fixture, the same for both calls; only script and knowledge may differ, which is what
    // makes the comparison mean something.
    Outcome Play(const Case& c, const std::string& script, const std::vector<Text>& knowledge) {
        const auto rules = std::make_shared<player::DailyChallengeModel>();
        rules->towers = {{player::DailyChallengeModel::CHOSENPRIMARYHERO, 1}};
        for (const TowerDetailsModel* entry : game_->towerSet) rules->towers.push_back({entry->towerId, -1});
        rules->startRules = {
            .lives = 500'000, .maxLives = 500'000, .cash = 500'000, .round = c.round, .endRound = c.round + c.further};
        rules->quorbModifiers.allCamo = c.allCamo;
        // The base class serves as a watcher where nothing is to be noted. It is declared ahead of
        // the match so that it outlives it.
        MatchWatcher nobody;
        MatchPlay match(*game_, map_, {.challenge = rules, .knowledge = knowledge}, MatchScript::Parse(script, "case"),
                        nobody);
        while (!match.IsOver()) match.Step();
        // Only a tower that the script places "as hero" is found here. Without one the experience
        // counts as 0, so a case with kHeroXp needs that name in its field.
        const bridge::TowerHandle hero = match.Standing("hero");
        return {match.Lives(), match.Cash(), static_cast<double>(match.Tick()), hero ? hero->hero->cumulativeXp() : 0};
    }

    // Declared after game_ and map_ and so constructed once they are loaded: it covers the
    // matches, not the loading.
    CapturedLog log_;
};

constexpr auto kLives = &Outcome::lives, kCash = &Outcome::cash, kTicks = &Outcome::ticks, kHeroXp = &Outcome::heroXp;

TEST_F(ShippedContent, PowersHelp) {
    const std::string dart = "at 0 place DartVezado -24 45 as a", farm = "at 0 place MelonFarm -24 30 as a";
    // Towers stand in field, so both matches have them and the gain must come from the power.
    // GlueTrap and DartTime are judged by ticks, as a round that is slowed lasts longer. For
    // Pontoon and PortableLake the tower is due at tick 1, after the power at tick 0, although its
    // line comes first in the joined script.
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
    constexpr int kWhileTheyCoolDown = 2;
    const struct {
        const char* hero;
        int ability;
        int round;
        double Outcome::* raises = kLives;
    } cases[] = {
        {"Ferrin", 0, 50},      {"Ferrin", 1, 50},        {"Selvara", 0, 50},        {"Selvara", 1, 50},
        {"IvoMossheel", 0, 50}, {"IvoMossheel", 1, 50},   {"Blastorvale", 0, 50},    {"Blastorvale", 1, 50},
        {"Morvatha", 0, 50},    {"Morvatha", 1, 50},      {"CaptainHarrowd", 0, 50}, {"CaptainHarrowd", 1, 50},
        {"Taddeo", 0, 42},      {"Taddeo", 1, 50, kCash}, {"Taddeo", 2, 50},         {"TamGrubble", 0, 50},
        {"TamGrubble", 1, 60},
    };
    for (const auto& c : cases) {
        // The bomb and the farm stand in both matches, so by themselves they add nothing to the
        // difference; only what the ability does with them can.
        const std::string field = fmt::format(
            "at 0 place {} -24 45 as hero\nat 0 upgrade hero 0 0 0 0 0 0 0 0 0\n"
            "at 0 place BombShooter -24 29 as bomb\nat 0 place MelonFarm -22 8 as farm",
            c.hero);
        std::string presses;
        // The presses run from tick 61 to tick 11941, 60 apart, 199 in all. The ability is thus
        // used again soon after it is ready, without the test knowing its cooldown. A press that
        // comes too early must not be logged as an error, or ExpectToHelp would fail.
        for (int tick = 61; tick < 12000; tick += 60)
            presses += fmt::format("at {} ability hero {}\n", tick, c.ability);
        ExpectToHelp({presses, c.raises, c.round, field, false, {}, kWhileTheyCoolDown});
    }
}

// An ability with an attack leaves the moving to its weapons. Of those, a stream would only hold the figure still.
TEST_F(ShippedContent, WhoeverUsesAnAbilityIsSeenToDoSo) {
    constexpr float kStream = 0.1f;  // seconds from shot to shot
    for (const TowerModel* tower : game_->towers) {
        for (const AbilityModel& ability : tower->GetDescendants<AbilityModel>()) {
            bool hasWeapon = false, moves = false;
            for (const WeaponModel& weapon : ability.GetDescendants<WeaponModel>()) {
                hasWeapon = true;
                // One weapon among several is enough. A rate of 0.05 passes without an animation,
                // being below 0.1, and so does a weapon with a model inside it that animates an
                // air unit.
                moves |= weapon.animation > 0 || weapon.rate < kStream ||
                         weapon.GetDescendant<AnimateAirUnitOnFireModel>() != nullptr;
            }
            // Where there is a weapon, an animation on the ability itself does not count; where
            // there is none, it is the only thing asked for.
            EXPECT_TRUE(hasWeapon ? moves : ability.animation > 0) << tower->name.View() << ": " << ability.name.View();
        }
    }
}

// Rounds give 40, 60, 80 … experience: a first tier costs 80, and rank 2 with its tower comes at 262.
TEST_F(ShippedContent, ANewcomerWaitsForHisExperience) {
    // Notes for each purchase, in order, which round had ended last, with 0 for none. It has to
    // outlive the match, which calls back into it.
    struct Diary : MatchWatcher {
        void OnRoundEnded(int, int round) override { roundsOver = round; }
        void OnPlaced(int, Text, const TowerModel&, float) override { purchases.push_back(roundsOver); }
        void OnUpgraded(int, Text, const TowerModel&, int, float) override { purchases.push_back(roundsOver); }
        int roundsOver = 0;
        std::vector<int> purchases;
    } diary;
    const char* script =
        "then newcomer\nthen place DartVezado as a\nthen upgrade a 0\n"
        "then place TackShooter as b\nthen place SniperVezado as c";
    MatchPlay match(*game_, map_, {.rounds = 6}, MatchScript::Parse(script, "case"), diary);
    while (!match.IsOver()) match.Step();
    // The first tower comes before any round is over. Two rounds give 40 + 60 = 100, enough for
    // the tier at 80. Three give 180, still short of 262, and four give 280. The list ends there,
    // so the SniperVezado must still be out of reach after all six rounds.
    EXPECT_EQ(diary.purchases, (std::vector{0, 2, 4}));
}

// A hint is shown before the round of its number.
TEST_F(ShippedContent, HintsWarnInTimeOfEachNewKind) {
    constexpr int kMostRoundsAhead = 3;
    const std::string texts = ReadText("content/texts/English/hints.txt");
    for (const RoundSetModel* set : game_->roundSets) {
        const char* series = set->sceneName == "DefaultRoundSet" ? "Hint" : "Alternate Hint";
        for (const Text tag : {"Camo", "Purple", "Lead", "Ceramic", "Rozu", "Fortified", "Rir", "Zoz", "Vizi"}) {
            const auto hasIt = [&](const QuorbGroupModel* group) {
                return game_->GetQuorb(group->quorb).tags.Contains(tag);
            };
            // Rounds count from 1 and the array from 0, hence first - 1 below. The loop stops at
            // the earliest round with a unit that bears the tag.
            int first = 1;
            while (std::none_of(set->rounds[first - 1]->groups.begin(), set->rounds[first - 1]->groups.end(), hasIt))
                ++first;
            // Round 24 gives "24|23|22|21": the hint may bear the number of the round itself or of
            // one up to three earlier.
            std::string rounds = std::to_string(first);
            for (int ahead = 1; ahead <= kMostRoundsAhead; ++ahead) rounds += fmt::format("|{}", first - ahead);
            // The line break in front keeps "Alternate Hint" from passing for "Hint". Both
            // lookaheads start after the comma, so the tag and the round may come in either order,
            // and as a dot matches no line break, both must stand in the hint's own line. The \b
            // keeps round 2 from being found in "round 24".
            const std::regex warning(
                fmt::format("\n{} ({}),(?=.*{})(?=.*ound {}\\b)", series, rounds, tag.View(), first),
                std::regex::icase);
            EXPECT_TRUE(std::regex_search(texts, warning)) << series << ": " << tag.View() << " in round " << first;
        }
    }
}

// What changes how a tower fights is measured by `balance knowledge`.
TEST_F(ShippedContent, KnowledgeOfPricesExperienceAndPowersHelps) {
    // The farm's text ends with a line break so that a case can add lines directly; the hero's
    // does not, so a case that adds to it brings its own.
    const std::string hero = "at 0 place Hero -24 45 as hero", farm = "at 0 place MelonFarm -24 30 as a\nat 0 attend\n";
    const struct {
        const char* item;
        double Outcome::* raises;
        int round;
        std::string field;
    } cases[] = {
        {"CheapDarts", kCash, 1, "at 0 place DartVezado as a"},
        {"CheapBarges", kCash, 1, "at 0 power PortableLake -24 30\nat 1 place VezadoVevizodav -24 30 as a"},
        {"CheapSpells", kCash, 1, "at 0 place Druid as a"},
        {"CheapFarms", kCash, 1, farm},
        {"GuildRates", kCash, 1, "at 0 place VezadoVillage as a\nat 0 upgrade a 2\nat 9 place HeliPilot near a as b"},
        {"FairResale", kCash, 1, farm + "at 9 sell a"},
        {"HeroDiscount", kCash, 1, hero},
        {"HeroPurse", kCash, 1, hero + "\nat 0 upgrade hero 0 0 0"},
        {"QuickStudy", kHeroXp, 1, hero},
        {"LivingLegend", kHeroXp, 1, hero},
        {"HeadStart", kHeroXp, 1, hero},
        {"MoreSpikes", kLives, 3, "at 0 power RoadSpikes -87 -62"},
        {"MoreGlue", kTicks, 39, "at 0 power GlueTrap -87 -62"},
        {"LongerDartTime", kTicks, 1, "at 1000 power DartTime"},
        {"LongerBoost", kLives, 50, "at 0 place SuperVezado -24 45 as a\nat 600 power VezadoBoost"},
        {"RicherThrive", kCash, 20, farm + "at 1 power Thrive"},
    };
    // The line with # only carries the item's name into the failure message. Both matches get the
    // same orders, and the knowledge at the end is the sole difference.
    for (const auto& c : cases)
        ExpectToHelp({fmt::format("# {}", c.item), c.raises, c.round, c.field, false, {c.item}});
}

}  // namespace
}  // namespace headless
