/*
 * Tests the game data tool through RunGameData, just as a command line would call it, and the
 * sample data through a round trip of writing and loading. The Tool fixture writes a small game to
 * file a before each test; Run() then executes one command and keeps its output for the checks.
 * The exit codes carry meaning: 0 for success, 1 when the command ran but found faults,
 * differences or something it could not apply, and 2 when it could not do its work, as with wrong
 * arguments or an unreadable file.
 */
#include "authoring/GameDataTool.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "authoring/DeepCompare.h"
#include "authoring/GraphText.h"
#include "authoring/SampleData.h"
#include "frozen/FrozenGame.h"
#include "loader/FlatFileCodeGen.h"
#include "loader/Plan.h"
#include "models/game/GameModel.h"
#include "models/mods/GameRuleModModels.h"
#include "models/mods/TowerStatModModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace authoring {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

TEST(Sample, ComesBackFromAWorkerThreadAsItWas) {
    const Ref<GameModel> sample = BuildSample();
    GameModelLoader loader;
    loader.SetBytes(FlatFileCodeGen::Write(*sample));
    Ref<GameModel> read;
    // join() in the same statement makes sure that read is set before it is compared; a thread
    // destroyed without it would end the program.
    std::thread([&] { read = loader.LoadUnchecked(); }).join();
    EXPECT_TRUE(DeepCompare().Compare(sample.Get(), read.Get()));
}

// Distinct values are what give the round trip its force: if two fields of a class were swapped or
// read from the wrong place, equal values would hide it.
TEST(Sample, HoldsEveryClassWithDifferentValues) {
    GameModelLoader loader;
    loader.SetBytes(FlatFileCodeGen::Write(*BuildSample()));
    const Ref<GameModel> sample = loader.LoadUnchecked();
    std::set<std::string> found;
    for (const GameModelLoader::Count& record : loader.Records()) found.insert(record.name);
    for (const Plan::Record& record : Plan::Fixed().records) {
        // A record of the plan without class info is passed over; any other must have turned up in
        // the loaded file.
        EXPECT_TRUE(!record.info || found.contains(record.name)) << record.name;
    }

    StoredFields fields;
    // By class: for each field its values in all the records.
    std::map<const ClassInfo*, std::vector<std::string>> bools;
    // Numbers and texts must differ within one model. Bools have only two values, so they are
    // compared as columns over all models of a class: with three models, fields reading "tft" and
    // "ttf" can be told apart.
    for (const Model* model : sample->towers[0]->behaviors) {
        std::set<std::string> values;
        std::vector<std::string>& columns = bools[&model->Class()];
        std::size_t column = 0;
        for (const FieldInfo* field : fields.Of(model->Class())) {
            if (field->storing != Storing::Stored || field->IsReference()) continue;
            const std::string value = ValueText(*field, *model);
            if (field->kind != FieldKind::Bool) {
                EXPECT_TRUE(values.insert(value).second) << model->Class().Name() << "." << field->Name();
                continue;
            }
            // The first model of a class creates the columns and later ones append to them, so the
            // fields have to come in the same order for each model.
            if (columns.size() <= column) columns.emplace_back();
            columns[column++] += value[0];
        }
    }
    for (auto& [info, columns] : bools) {
        const std::size_t count = columns.size();
        // A set drops duplicates, so a smaller size means that two bool fields agree in every
        // model.
        EXPECT_EQ(std::set<std::string>(columns.begin(), columns.end()).size(), count) << info->Name();
    }
}

class Tool : public testing::Test {
protected:
    // Replaces out and err with those of this run, so checks must come before the next Run(). It
    // also holds each command to at most one line of complaint.
    int Run(const std::vector<std::string>& arguments) {
        std::ostringstream newOut, newErr;
        const int result = RunGameData(arguments, newOut, newErr);
        out = newOut.str();
        err = newErr.str();
        EXPECT_LE(std::count(err.begin(), err.end(), '\n'), 1) << err;
        return result;
    }
    std::string File(const std::string& name) { return folder.PathOf(name); }
    // Tack keeps the default range of 1 and neither tower has tiers. The expected texts of check
    // and compare below rest on both.
    void SetUp() override {
        const Ref<GameModel> game = Make<GameModel>("", [](GameModel& m) {
            m.towers = {Make<TowerModel>("Dart", [](TowerModel& t) { t.range = 32; }), Make<TowerModel>("Tack")};
        });
        FlatFileCodeGen::Generate(*game, File("a"));
    }

    TemporaryFolder folder;
    CapturedLog log;  // keeps it out of the way
    std::string out, err;
};

TEST_F(Tool, Checks) {
    EXPECT_EQ(Run({"check", File("a")}), 1);
    // First the count of objects by class, then the findings. The missing tiers are what turns the
    // exit code into 1.
    EXPECT_THAT(out, StartsWith("GameModel 1\nTowerModel 2\ntotal 3\ntowers[Dart].tiers is absent\n"));
    EXPECT_EQ(Run({"check", frozen::File()}), 0) << out;

    std::vector<std::uint8_t> bytes = ReadFile(File("a"));
    // One byte less is enough: the loader has to notice the end of the file and not read past it.
    bytes.resize(bytes.size() - 1);
    ReplaceFile(File("b"), bytes);
    EXPECT_EQ(Run({"check", File("b")}), 2);
    EXPECT_THAT(err, HasSubstr("root: the file ends"));
    EXPECT_EQ(Run({"check", File("missing")}), 2);
    EXPECT_THAT(err, HasSubstr("missing"));
    EXPECT_EQ(Run({"check"}), 2);
    EXPECT_THAT(err, StartsWith("usage"));
}

TEST_F(Tool, NamesWhatItDoesNotKnow) {
    EXPECT_EQ(Run({"dump", File("a"), "--all"}), 2);
    EXPECT_THAT(err, StartsWith("unknown option --all"));
    EXPECT_EQ(Run({"dunp", File("a")}), 2);
    EXPECT_THAT(err, StartsWith("unknown command dunp"));

    // A stream without a buffer fails on each write, like a full disk. The dump must then not
    // report success. Run() brings its own streams, so the tool is called directly.
    std::ostream full(nullptr);
    std::ostringstream complaint;
    EXPECT_EQ(RunGameData({"dump", File("a")}, full, complaint), 2);
}

TEST_F(Tool, Dumps) {
    EXPECT_EQ(Run({"dump", File("a"), "towers[Dart].range"}), 0);
    EXPECT_EQ(out, "towers[Dart].range = 32\n");
    EXPECT_EQ(Run({"dump", File("a"), "towers[0]"}), 0);
    // The output repeats the path as it was asked for, by index here and by name above.
    EXPECT_THAT(out, HasSubstr("\ntowers[0].range = 32\n"));
    EXPECT_THAT(out, HasSubstr("\ntowers[0].towerSet = \"Primary\"\n"));
    EXPECT_THAT(out, HasSubstr("\ntowers[0].icon = null\n"));
    EXPECT_EQ(Run({"dump", File("a")}), 0);
    // Tack is reachable in two places. The second one prints the path of the first instead of the
    // whole tower again.
    EXPECT_THAT(out, HasSubstr("\nchildDependants_[Tack] = towers[Tack]\n"));
    // In turn: an index past the end, a misspelled field, a missing dot, an open bracket, a member
    // and an index of a plain number, a leading dot, and a step into a null.
    for (const char* path : {"towers[2]", "towers[Dart].rang", "towers[Dart]range", "towers[", "cash.x", "cash[0]",
                             ".cash", "towers[Dart].icon.x"}) {
        EXPECT_EQ(Run({"dump", File("a"), path}), 1) << path;
    }
}

TEST_F(Tool, ShowsWhatModifiersMakeOfAMatch) {
    // The tower subscribes to the bundle Far through its ApplyModModel; without that entry the
    // range would stay 32. The cash modifier concerns the whole match.
    const Ref<GameModel> game = Make<GameModel>("", [](GameModel& m) {
        m.towers = {Make<TowerModel>("Dart", [](TowerModel& t) {
            t.range = 32;
            t.tiers = {0, 0, 0};
            t.mods = {Make<ApplyModModel>("", [](ApplyModModel& a) { a.mod = "Far"; })};
        })};
        for (const Text id : {"Red", "Blue"})
            m.quorbs = AddElementToArray(m.quorbs, Make<QuorbModel>(id, [&](QuorbModel& q) { q.id = id; }));
        m.mods = {Make<ModModel>("Far", [](ModModel& b) {
            b.toggles = {"FarSight"};
            b.mutatorMods = {Make<RangeModModel>("", [](RangeModModel& r) { r.additive = 8; }),
                             Make<StartingCashModModel>("", [](StartingCashModModel& c) { c.changeBase = 850; })};
        })};
        m.roundSets = {Make<RoundSetModel>("", [](RoundSetModel& set) {
            set.sceneName = "DefaultRoundSet";
            // Units are spread evenly from start to end, both included: 3 from 0 to 25 come at 0,
            // 12.5 and 25. A single one comes in the middle, so 10 to 12 gives 11.
            const auto group = [](Text unit, float start, float end, int count) {
                return Make<QuorbGroupModel>(
                    "", [&](QuorbGroupModel& g) { g.quorb = unit, g.start = start, g.end = end, g.count = count; });
            };
            set.rounds = {Make<RoundModel>(
                "", [&](RoundModel& r) { r.groups = {group("Red", 0, 25, 3), group("Blue", 10, 12, 1)}; })};
        })};
    });
    FlatFileCodeGen::Generate(*game, File("b"));
    EXPECT_EQ(Run({"match", File("b"), "FarSight"}), 0);
    // Changes against the file come first, then the rounds. The two groups are merged by time, and
    // 12.5 is printed as 13.
    EXPECT_EQ(out,
              "cash: 650 -> 850\ntowers[Dart].range: 32 -> 40\ncash 850\nlives 150\n"
              "round 1: 0 Red\nround 1: 11 Blue\nround 1: 13 Red\nround 1: 25 Red\n");
    // The list of choices shows the toggle FarSight and not the bundle's name, Far.
    EXPECT_EQ(Run({"match", File("b"), "Nobody"}), 2);
    EXPECT_THAT(err, EndsWith("\"Nobody\"; there are: FarSight\n"));
}

TEST_F(Tool, PatchesAndCompares) {
    folder.Write("json", R"({"cash": 700, "towers": {"Tack": {"range": 2.5, "tiers": [0, 2]}}})");
    EXPECT_EQ(Run({"patch", File("a"), File("json"), File("new")}), 0);
    // A patch of cash is written all the same, so this is a warning and the exit code stays 0.
    EXPECT_THAT(err, StartsWith("warning: every match starts anew with cash;"));
    EXPECT_EQ(Run({"compare", File("a"), File("new")}), 1);
    EXPECT_EQ(out, "cash: 650 -> 700\ntowers[Tack].range: 1 -> 2.5\ntowers[Tack].tiers: null -> Int32Array[2]\n");
    EXPECT_EQ(Run({"compare", File("a"), File("a")}), 0);
    EXPECT_EQ(out, "");

    const std::vector<std::uint8_t> good = ReadFile(File("new"));
    // A misspelled field, a missing brace, and a null inside a list. The first two also hold a
    // valid change of cash, yet the file from the earlier patch must stay byte for byte as it was:
    // one error and nothing is written.
    for (const char* json :
         {R"({"cash": 800, "cahs": 1})", R"({"cash": 800)", R"({"towers": {"[1]": {"targetTypes": [null]}}})"}) {
        folder.Write("json", json);
        EXPECT_EQ(Run({"patch", File("a"), File("json"), File("new")}), 1) << json;
        EXPECT_NE(err, "");
        EXPECT_EQ(ReadFile(File("new")), good);
    }

    // The frozen file passes check, and a patch that would spoil it is refused. File a failed
    // check from the start, and its two tiers were accepted above.
    folder.Write("json", R"({"towers": {"[0]": {"tiers": [0]}}})");
    EXPECT_EQ(Run({"patch", frozen::File(), File("json"), File("new")}), 1);
    EXPECT_THAT(err, HasSubstr("tiers has 1 entries and needs 3"));
}

TEST_F(Tool, WritesTheSample) {
    EXPECT_EQ(Run({"sample", File("new")}), 0);
    // The sample is filled to exercise the format, so match refuses it, while dump reads it
    // without such a demand.
    EXPECT_EQ(Run({"match", File("new")}), 2);  // no match can be made of it
    EXPECT_THAT(err, StartsWith("unsound game data"));
    EXPECT_EQ(Run({"dump", File("new"), "cash"}), 0);
}

}  // namespace
}  // namespace authoring
