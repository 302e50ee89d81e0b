#include "headless/MatchTool.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "frozen/FrozenGame.h"
#include "models/abilities/ActivationModels.h"
#include "models/mods/GameModeModModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "util/TemporaryFolder.h"

namespace headless {
namespace {

using namespace models;
using testing::HasSubstr;

class MatchTool : public testing::Test {
protected:
    std::string File(const std::string& name, const std::string& content) { return folder_.Write(name, content); }
    int Run(std::vector<std::string> arguments) {
        arguments.insert(arguments.begin(), {"--content", frozen::kFolder});
        std::ostringstream newOut, newErr;
        const int result = RunMatch(arguments, newOut, newErr);
        out = newOut.str();
        err = newErr.str();
        return result;
    }
    // A match in the town, with this script.
    int Play(const std::string& script, std::vector<std::string> more = {}) {
        std::vector<std::string> arguments{"--data",     Data(),     "--map",
                                           frozen::kMap, "--script", File("script.txt", script)};
        arguments.insert(arguments.end(), more.begin(), more.end());
        return Run(arguments);
    }
    static const std::string& Data() { return frozen::File(); }

    std::string out, err;

private:
    util::TemporaryFolder folder_;
};

TEST_F(MatchTool, SaysWhatMakesNoSenseAndPlaysNothing) {
    const std::string data = Data(), place = "at 0 place DartVezado -40 20 as a\n";
    const struct {
        std::string script;
        std::vector<std::string> more;
        std::string names;
    } cases[] = {
        {"then place DartVezado near mill as a", {}, "script.txt:1: no tower is called \"mill\" by then"},
        {"at 0 dance", {}, "script.txt:1: no action \"dance\""},
        {"# two lines\nat 0 place DartVezado -40 as a", {}, "script.txt:2: Y cannot be \"as\""},
        {"at -1 round", {}, "-1"},
        {"at 0 round now", {}, "now"},
        {"at 0", {}, "the action"},
        {"10 round", {}, "\"10\""},
        {"at 5 sell a", {}, "\"a\""},
        {place + "at 5 place DartVezado 40 20 as a", {}, "script.txt:2: a tower is called \"a\""},
        {place + "at 5 upgrade a 3", {}, "0, 1, 2"},
        {place + "at 5 target a Nearest", {}, "First, Last, Close, Strong"},
        {"at 0 place Castle 0 0 as a", {}, "no tower \"Castle\"; there are: DartVezado, TackShooter, VezadoVillage"},
        {place + "at 5 ability a -1", {}, "they count from 0"},
        {"at 0 power Rain", {}, "no power \"Rain\""},
        {"at 0 by 2 round", {}, "no player 2 in a match of 1"},
        {"then upgrade a 0", {}, "no tower is called \"a\""},
        {"then place Hero as a", {}, "no tower \"Hero\""},
        {"then round", {"--resume", File("any.json", "{}")}, "a build list cannot be resumed"},
        {"", {"--challenge", "rot1"}, "a challenge has its own map"},
        {"at 0 save x", {"--peers", "2"}, "a shared match cannot be saved"},
        {"", {"--peers", "5"}, "--peers"},
        {"", {"--peers", "2", "--lag", "40,x"}, "--lag"},
        {"", {"--lag", "40"}, "--lag needs --peers"},
        {"", {"--resume", File("cut.json", R"({"round":)")}, "cut.json"},
        {"", {"--resume", File("odd.json", R"({"round":3,"health":-1})")}, "health"},
        {"", {"--resume", File("far.json", R"({"mapName":"Moon"})")}, "was saved with --map Moon"},
        {"", {"--mode", "Chess"}, "no mode \"Chess\"; there are: Standard, Deflation, HalfCash"},
        {"", {"--difficulty", "Gentle"}, "no difficulty \"Gentle\"; there are: Easy, Medium, Hard"},
        {"", {"--map", "Moon", "--content", "content"}, "no map \"Moon\"; there are: TownCentre, DevaVorod"},
        {"", {"--map", "MillPond", "--content", "docs"}, "docs: there is no scene 'MapSet'"},
        {"", {"--script", "/no/such/script"}, "/no/such/script"},
        {"", {"--data", "/no/such/data"}, "/no/such/data"},
        {"", {"--data", File("damaged.bytes", "not a game")}, "damaged.bytes"},
        {"", {"--seed", "x"}, "--seed"},
        {"", {"--rounds", "0"}, "--rounds"},
        {"", {"--hash-every", "0"}, "--hash-every"},
        {"", {"--loud"}, "unknown option --loud"},
        {"", {"--seed"}, "--seed needs a value"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Play(c.script, c.more), 2) << c.names;
        EXPECT_THAT(err, HasSubstr(c.names));
        EXPECT_EQ(std::count(err.begin(), err.end(), '\n'), 1) << err;
        EXPECT_EQ(out, "") << c.names;
    }
    EXPECT_EQ(Run({"--quiet"}), 2);
    EXPECT_THAT(err, HasSubstr("usage"));

    std::ostream full(nullptr);
    std::ostringstream complaint;
    const std::vector<std::string> match{"--content", frozen::kFolder, "--data",   data,
                                         "--map",     frozen::kMap,    "--rounds", "1"};
    EXPECT_EQ(RunMatch(match, full, complaint), 2);
    EXPECT_THAT(complaint.str(), HasSubstr("could not be written"));
}

TEST_F(MatchTool, AnEmptyFieldIsLostAndStillAPlayedMatch) {
    EXPECT_EQ(Run({"--data", Data(), "--map", frozen::kMap}), 0);
    EXPECT_THAT(out, HasSubstr("60 round-started 1\n"));
    EXPECT_THAT(out, HasSubstr(" lost\ncash "));
    EXPECT_THAT(out, HasSubstr("\nlives 0\nhash "));
}

TEST_F(MatchTool, PlaysTheMapsOfTheGame) {
    const std::string script = "at 0 place DartVezado -24 45\nat 0 place DartVezado 104 66";
    ASSERT_EQ(Play(script, {"--map", "TownCentre", "--content", "content", "--rounds", "1"}), 0) << err;
    EXPECT_THAT(out, HasSubstr("refused place DartVezado 104 66"));
    EXPECT_THAT(out, testing::ContainsRegex("pops DartVezado [1-9]"));
}

TEST_F(MatchTool, TellsWhatThePlayerDoesAndWhatTheRulesRefuse) {
    ASSERT_EQ(Play(R"(
        at 0 place DartVezado -40 32 as gate      # 200 on "Easy", where all costs 15 % less
        at 0 place TackShooter -58 0 as track
        at 0 place VezadoVillage 60 20 as village
        at 0 upgrade village 0
        at 5 upgrade gate 2
        at 5 upgrade gate 2
        at 5 target gate Strong
        at 7 sell gate
        at 7 sell gate
        at 9 round
        at 9 hash
    )",
                   {"--rounds", "1"}),
              0);
    EXPECT_THAT(out,
                testing::StartsWith("0 placed gate DartVezado 170\n"
                                    "0 refused place TackShooter -58 0 as track: it cannot stand there\n"
                                    "0 refused place VezadoVillage 60 20 as village: not enough cash: 480 of 1020\n"
                                    "0 refused upgrade village 0: the tower is not there\n"
                                    "5 upgraded gate DartVezado-001 75\n"   // 90 less 15 %, to the nearest 5
                                    "5 upgraded gate DartVezado-002 185\n"  // 187
                                    "7 sold gate 344\n"                     // 0.8 of all three
                                    "7 refused sell gate: the tower is not there\n"
                                    "9 round-started 1\n"
                                    "9 hash "));
    EXPECT_THAT(out, HasSubstr("\npops gate 0\npops track 0\npops village 0\nhash "));

    ASSERT_EQ(Play("at 0 place DartVezado -58 0 as a\nat 9 hash", {"--rounds", "1", "--quiet"}), 0);
    EXPECT_THAT(out,
                testing::MatchesRegex(
                    "0 refused [^\n]*\n9 hash [0-9a-f]{16}\ncash [^\n]*\nlives [^\n]*\npops a 0\nhash [0-9a-f]{16}\n"));
}

TEST_F(MatchTool, ModesOfOtherDataWork) {
    const Ref<GameModel> game = frozen::Build();
    game->mods = AddElementToArray(game->mods, Make<ModModel>("Apopalypse", [](ModModel& m) {
                                       m.toggles = {"Apopalypse"};
                                       m.mutatorMods = {Ref<MutatorModModel>(Make<ApopalypseModel>("").Get())};
                                   }));
    game->AddChild(game->mods);
    const std::string file = File("apopalypse.bytes", "");
    const util::CapturedLog quiet;
    loader::FlatFileCodeGen::Generate(*game, file);

    // Rounds are made up, and don't wait for the end of the one before.
    ASSERT_EQ(Run({"--data", file, "--map", frozen::kMap, "--mode", "Apopalypse", "--rounds", "1"}), 0);
    EXPECT_THAT(out, HasSubstr("round-started 2\n"));
    EXPECT_LT(out.find("round-started 2"), out.find("round-ended 1"));
}

TEST_F(MatchTool, EveryPeerReversesItsOwnMap) {
    const Ref<GameModel> game = frozen::Build();
    game->mods = AddElementToArray(game->mods, Make<ModModel>("Reverse", [](ModModel& m) {
                                       m.toggles = {"Reverse"};
                                       m.mutatorMods = {Ref<MutatorModModel>(Make<ReverseModel>("").Get())};
                                   }));
    game->AddChild(game->mods);
    const std::string file = File("reverse.bytes", "");
    const util::CapturedLog quiet;
    loader::FlatFileCodeGen::Generate(*game, file);

    EXPECT_EQ(Run({"--data", file, "--map", "Hedgerows", "--content", "content", "--mode", "Reverse", "--peers", "2",
                   "--rounds", "1"}),
              0)
        << err;
    EXPECT_EQ(quiet.Count(util::LogLevel::Error), 0);
}

TEST_F(MatchTool, ASavedMatchGoesOnWithTheRestOfItsScript) {
    const std::string saved = File("saved.json", "");
    const std::string script =
        "at 0 place DartVezado -40 32 as gate\nat 100 save " + saved + "\nat 2500 upgrade gate 2\n";
    ASSERT_EQ(Play(script, {"--difficulty", "Hard", "--rounds", "3"}), 0);
    const std::string whole = out;
    const std::size_t save = whole.find(" saved ");
    ASSERT_NE(save, std::string::npos);
    const std::size_t rest = whole.find('\n', save) + 1;

    ASSERT_EQ(Run({"--data", Data(), "--resume", saved, "--script", File("script.txt", script), "--rounds", "2"}), 0)
        << err;
    EXPECT_THAT(out, HasSubstr("2500 upgraded gate DartVezado-001 95\n"));
    EXPECT_EQ(out.substr(0, out.rfind("hash ")), whole.substr(rest, whole.rfind("hash ") - rest));
}

TEST_F(MatchTool, PeersPlayOneMatch) {
    const util::CapturedLog log;
    ASSERT_EQ(Play(R"(
        at 0 place DartVezado -40 32 as gate
        at 0 by 3 place DartVezado 42 45 as market
        at 0 by 3 target market Strong
        at 200 by 2 sell market
        at 2500 by 3 sell market
    )",
                   {"--peers", "3", "--lag", "40,300", "--rounds", "3"}),
              0)
        << err;
    EXPECT_THAT(out, HasSubstr(" placed market DartVezado 170\n"));
    EXPECT_THAT(out, HasSubstr("200 refused by 2 sell market: it belongs to player 3\n"));
    EXPECT_THAT(out, HasSubstr(" sold market 136\n"));
    const std::string hash = out.substr(out.find("\nhash ") + 5, 18);
    EXPECT_THAT(out, testing::EndsWith("peer 1 hash" + hash + "peer 2 hash" + hash + "peer 3 hash" + hash));
    EXPECT_EQ(log.CountOf("hash 1980 "), 3);
}

TEST_F(MatchTool, AbilitiesAndPowersAreUsed) {
    const Ref<GameModel> game = frozen::Build();
    const auto heal = Make<AbilityModel>("Heal", [](AbilityModel& m) {
        m.displayName = "Heal";
        m.enabled = true;
        m.cooldown = 3;
        m.behaviors = {Make<BonusLivesOnAbilityModel>("", [](auto& lives) { lives.amount = 100; })};
    });
    TowerModel& dart = *game->GetTower("DartVezado");
    dart.Append(dart.behaviors, Array<Model>{heal});
    game->Append(game->powers, Array<PowerModel>{Make<PowerModel>("Storm", [](PowerModel& m) {
                     m.behaviors = {Make<DamageAllModel>("", [](DamageAllModel& storm) { storm.amount = 5; })};
                 })});
    const std::string file = File("more.bytes", "");
    const util::CapturedLog quiet;
    loader::FlatFileCodeGen::Generate(*game, file);

    ASSERT_EQ(Play(R"(
        at 0 place DartVezado 100 -100 as far
        at 0 power Storm
        at 70 ability far
        at 200 ability far 1
        at 200 ability far
        at 300 power Storm
    )",
                   {"--data", file, "--rounds", "1"}),
              0)
        << err;
    EXPECT_THAT(out, HasSubstr("0 refused power Storm: it needs a running round\n"));
    EXPECT_THAT(out, HasSubstr("70 refused ability far: it is not ready\n"
                               "200 refused ability far 1: it has no such ability\n"
                               "200 ability far Heal\n"
                               "300 power Storm\n"));
    EXPECT_THAT(out, testing::ContainsRegex("\nlives 2[89][0-9]\n"));
}

TEST_F(MatchTool, ABuildListWaitsForTheCashAndPassesOverWhatCannotBeBought) {
    ASSERT_EQ(Play(R"(
        then place DartVezado as a
        then place DartVezado -58 0 as onTheRoad
        then upgrade onTheRoad 0
        then upgrade a 2 2 2
        then upgrade a 2
        then target a Strong
        then place DartVezado as b
    )",
                   {"--rounds", "6"}),
              0)
        << err;
    EXPECT_THAT(out, testing::StartsWith("0 placed a DartVezado 170\n"
                                         "0 refused place DartVezado -58 0 as onTheRoad: it cannot stand there\n"
                                         "0 refused upgrade onTheRoad 0: the tower is not there\n"
                                         "0 upgraded a DartVezado-001 75\n"
                                         "0 upgraded a DartVezado-002 185\n"  // 220 are left, and the third costs 465
                                         "60 round-started 1\n"));
    const std::size_t third = out.find(" upgraded a DartVezado-003"), passedOver = out.find("no such upgrade");
    EXPECT_LT(out.find("round-ended 1"), third);
    EXPECT_LT(third, passedOver);
    EXPECT_LT(passedOver, out.find(" placed b "));
    EXPECT_THAT(out, testing::ContainsRegex("pops a [1-9][0-9]+\npops onTheRoad 0\npops b [1-9]"));
    EXPECT_THAT(out, testing::Not(HasSubstr("not enough cash")));
}

TEST_F(MatchTool, EachPeerFollowsHisOwnBuildList) {
    const util::CapturedLog quiet;
    ASSERT_EQ(Play("then place DartVezado as a\nthen by 2 place TackShooter as b\nthen by 2 upgrade b 0 0",
                   {"--peers", "2", "--lag", "40,200", "--rounds", "8"}),
              0)
        << err;
    EXPECT_THAT(out, HasSubstr(" upgraded b TackShooter-200 "));
    EXPECT_THAT(out, testing::Not(HasSubstr("refused")));
}

TEST_F(MatchTool, WhoBuysAtRandomDoesSoByHisSeed) {
    const auto purchases = [&](const std::string& seed) {
        EXPECT_EQ(Play("then place DartVezado as a\nthen shop " + seed, {"--rounds", "8"}), 0) << err;
        EXPECT_THAT(out, testing::Not(HasSubstr("refused")));
        return out.substr(0, out.find("\ncash "));
    };
    const std::string first = purchases("1");
    EXPECT_THAT(first, testing::ContainsRegex(" placed [A-Za-z]+[0-9]+ "));
    EXPECT_THAT(first, HasSubstr(" upgraded a "));
    EXPECT_EQ(purchases("1"), first);
    EXPECT_NE(purchases("2"), first);

    const std::string thrifty = purchases("1\nthen until 3");
    const std::size_t enough = thrifty.find("round-ended 3");
    EXPECT_LT(thrifty.find(" placed "), enough);
    EXPECT_EQ(thrifty.find(" placed ", enough), std::string::npos);
    EXPECT_EQ(thrifty.find(" upgraded ", enough), std::string::npos);
}

TEST_F(MatchTool, TheNextRoundComesASecondAfterTheLastScriptedOneIsOver) {
    ASSERT_EQ(Play("at 5 round\nat 200 round", {"--rounds", "3", "--hash-every", "1000"}), 0);
    std::vector<int> started, ended;
    std::istringstream lines(out);
    for (std::string line; std::getline(lines, line);) {
        int tick = 0;
        char event[32] = "";
        if (std::sscanf(line.c_str(), "%d %31s", &tick, event) < 2) continue;
        if (event == std::string("round-started")) started.push_back(tick);
        if (event == std::string("round-ended")) ended.push_back(tick);
        if (event == std::string("hash")) { EXPECT_EQ(tick % 1000, 0); }
    }
    ASSERT_GE(started.size(), 3u);
    EXPECT_EQ(started[0], 5);
    EXPECT_EQ(started[1], 200);
    EXPECT_EQ(started[2], ended[0] + 60);
    EXPECT_EQ(ended.size(), 3u);
}

}  // namespace
}  // namespace headless
