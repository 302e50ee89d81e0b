/*
 * Checks the reader and the writer of the game data file against each other and against files put
 * together by hand in FileSketch. Numbers in the file refer to slots: collections take the first
 * ones, records the next, and links fill the collections afterwards. The tests cover the fixed
 * format, classes added in the trailer, the messages for damaged files, and the loading that runs
 * beside the caller. Load and Refusal carry most of them, the first for a graph, the second for
 * the text of the error.
 */
#include "loader/GameModelLoader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "FileSketch.h"
#include "TakeApart.h"
#include "loader/FlatFileCodeGen.h"
#include "loader/GameModelLoad.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace models {

// Classes that no file in use knows, with every kind of reference.
class Island final : public Model {
public:
    DEFINITION(Island, Model)
    Ref<Model> one;
    // Both fields are given the same array in the tests, to see that one array is still one after
    // reading.
    Array<Island> islands, sameIslands;
    List<Island> listed;
    Dictionary<Island> byKey;
    Dictionary<AssetPathModel> paths;
    Array<float> numbers, sameNumbers;
    std::int64_t date;
    int used;
    // The file has no place for an array of AreaType, so it must stay null except where the
    // refusal of the writer is tested.
    Array<AreaType> areas;

    void StartValues() { used = -1; }
};
DEFINE_MODEL(Island, "Tests") {
    FIELDS(one, islands, sameIslands, listed, byKey, paths, numbers, sameNumbers, date, used, areas);
    // The file gets the start value -1 in place of the current one. An island written with 5 is
    // read back with -1.
    f.StoredAsStartValue({used});
}

}  // namespace models

namespace loader {
namespace {

using testing::HasSubstr;

Ref<Object> Load(std::vector<std::uint8_t> bytes) {
    GameModelLoader loader;
    loader.SetBytes(std::move(bytes));
    return loader.LoadRoot();
}

// Returns the message of a GameDataError, or "" if the bytes could be read. Other exceptions pass
// through and fail the test. The graph is taken apart because its objects may refer to each other
// in a circle.
std::string Refusal(std::vector<std::uint8_t> bytes) {
    try {
        TakeApart(Load(std::move(bytes)));
    } catch (const GameDataError& error) { return error.what(); }
    return "";
}

// The first tower has the second one among its behaviours.
Ref<TowerModel> TwoTowers() {
    return Make<TowerModel>("One", [](TowerModel& one) {
        one.cost = 200;
        one.tiers = {2, 0, 1};
        // A null text and an empty one are different in the file, so both are here.
        one.placeableArea = {nullptr, "abc", ""};
        one.targetTypes = {TargetType("First", true)};
        // The second tower shares the array of the first and does not copy it, so the file must
        // hold it once.
        one.behaviors = {Make<TowerModel>("Two", [&](TowerModel& two) { two.tiers = one.tiers; })};
    });
}

FileSketch SketchOfTwoTowers() {
    FileSketch sketch;
    // Slot 0 for null, five collections and two records make 8.
    sketch.slots = 8;
    sketch.sections["Int32[]"].Int(1).Int(3).Int(2).Int(0).Int(1);              // slot 1
    sketch.sections["String[]"].Int(1).Int(3).Null().String("abc").String("");  // slot 2
    sketch.sections["Model[]"].Int(1).Int(1);                                   // slot 3
    sketch.sections["TargetType[]"].Int(1).Int(1).Bare("First").Byte(1);        // slot 4
    sketch.sections["Model<>"].Int(1).Int(1);                                   // slot 5
    sketch.records["TowerModel"] = 2;                                           // slots 6 and 7
    Bytes& run = sketch.runs["TowerModel"].Int(6).Int(2);
    // The 5 is the slot of the list with the child definitions, and the 0 says that the second
    // tower has none.
    run.Int(5).String("One").Int(0).String("Two");  // first what all definitions have, of both
    for (const bool first : {true, false}) {
        run.String("Towers/Dart").String("Vezado").Float(first ? 200 : 100);                  // display ..
        run.Float(0.7f).Float(0.7f * 0.7f).Float(1).Byte(0).Byte(0).Int(0);                   // radius .. tier
        // Both towers name slot 1 here, which is how the shared tiers are kept as one array.
        run.Int(1).String("Primary").Int(first ? 2 : 0).Null().Null().Null().Int(0).Byte(0);  // tiers ..
                                                                                              // ignoreTowerForSelection
        run.Int(first ? 3 : 0).Int(0).Byte(0).Int(0).Int(0).Int(first ? 4 : 0).Byte(0).Byte(0).Byte(0);  // behaviors ..
                                                                                                         // isPowerTower
        run.Float(1).Int(0).Null().Float(-999);  // animationSpeed ..
    }
    // A link step has the number of collections, then for each its slot and those of its elements.
    // How many elements there are is known from the section. Here the array in slot 3 receives the
    // tower in slot 7.
    sketch.links["Model[]"].Int(1).Int(3).Int(7);
    sketch.links["Model<>"].Int(1).Int(5).Int(7);
    sketch.root = 6;
    return sketch;
}

TEST(GameDataFile, IsWrittenByteForByteInTheFixedFormat) {
    EXPECT_EQ(FlatFileCodeGen::Write(*TwoTowers()), SketchOfTwoTowers().Write());
}

// Reader and writer go by the same plan, so a change of it fails no other test, but every file that exists.
TEST(GameDataFile, KeepsItsFixedSequence) {
    const Plan& plan = Plan::Fixed();
    std::string names;
    // The hash covers the names in their order, so adding, removing or moving one changes it.
    for (const Plan::Set& section : plan.sections) names += section.name + " ";
    for (const Plan::Record& record : plan.records) names += record.name + " ";
    for (const Plan::Set& link : plan.links) names += link.name + " ";
    EXPECT_EQ(Text(names).Hash(), 0x8d26e9f0u) << "new classes come in by the trailer, not through PlanTables.inc";
}

TEST(GameDataFile, ComesBackAsItWas) {
    const Ref<TowerModel> one(Load(SketchOfTwoTowers().Write()));
    EXPECT_EQ(one->name, "One");
    EXPECT_EQ(one->cost, 200);
    EXPECT_TRUE(one->placeableArea[0].IsNull());
    EXPECT_EQ(one->placeableArea[1], "abc");
    EXPECT_EQ(one->placeableArea[2], "");
    EXPECT_EQ(one->targetTypes[0], TargetType("First", true));
    EXPECT_EQ(one->targetTypes[0].intID, 0);
    const TowerModel* two = one->GetDescendant<TowerModel>();
    ASSERT_TRUE(two);
    // The tower is reached through the child definitions and through the behaviours, and both must
    // lead to the same object.
    EXPECT_EQ(two, one->behaviors[0]);
    EXPECT_TRUE(two->tiers.IsSameAs(one->tiers));  // one array, not two equal ones
    EXPECT_EQ(FlatFileCodeGen::Write(*one), SketchOfTwoTowers().Write());
}

TEST(GameDataFile, ReadsWhatOtherWritersMayPutThere) {
    EXPECT_FALSE(Load(FileSketch().Write()));  // no root

    FileSketch sketch = SketchOfTwoTowers();
    sketch.slots = 1000000000;  // announced, never filled
    // Bytes 0 to 7 of the run are its start and count, so these are the low bytes of the first
    // field. They turn slot 5 into 65535, which lies within the announced slots but is never
    // filled, and the field is read as null.
    sketch.runs["TowerModel"].bytes[8] = 0xff;
    sketch.runs["TowerModel"].bytes[9] = 0xff;            // the first registry in a slot that stays empty
    sketch.links["UpgradeModel{}"].Int(1).Int(0).Int(0);  // nothing, for no dictionary
    std::vector<std::uint8_t> file = sketch.Write();
    file.push_back(7);  // behind the root slot anything may follow
    EXPECT_FALSE(Ref<TowerModel>(Load(file))->childDependants_);
}

TEST(GameDataFile, AddsClassesAtTheEnds) {
    const Ref<Island> root = Make<Island>("root", [](Island& m) {
        m.islands = {Make<Island>("a"), nullptr, Make<Island>("b", [](Island& b) { b.used = 5; })};
        m.sameIslands = m.islands;
        // A capacity of 0 makes an empty list that still has to grow with the first Add.
        m.listed = List<Island>::WithCapacity(0);
        m.listed.Add(m.islands[2]);
        m.byKey = Dictionary<Island>::Make();
        m.byKey.Set("key", m.islands[0]);
        // An empty key with a null value is an entry like any other, hence the count of 2 after
        // reading.
        m.byKey.Set("", nullptr);
        m.paths = Dictionary<AssetPathModel>::Make();
        m.paths.Set("x", Make<AssetPathModel>("p", [](AssetPathModel& p) { p.assetPath = "somewhere"; }).Get());
        m.numbers = {1.5f, -0.0f};
        m.sameNumbers = m.numbers;
        m.date = 637134336000000000;
    });
    root->islands[0]->one = root.Get();  // a circle

    const std::vector<std::uint8_t> file = FlatFileCodeGen::Write(*root);
    const Ref<Island> read(Load(file));
    EXPECT_EQ(read->islands.Length(), 3);
    EXPECT_FALSE(read->islands[1]);
    EXPECT_TRUE(read->islands.IsSameAs(read->sameIslands));
    EXPECT_TRUE(read->numbers.IsSameAs(read->sameNumbers));
    EXPECT_EQ(read->islands[0]->one, read.Get());
    EXPECT_EQ(read->islands[2]->used, -1);
    EXPECT_EQ(read->listed[0], read->islands[2]);
    EXPECT_EQ(read->byKey.Find("key"), read->islands[0]);
    EXPECT_EQ(read->byKey.Count(), 2);
    EXPECT_EQ(read->paths.Find("x")->assetPath, "somewhere");
    EXPECT_EQ(read->date, 637134336000000000);
    // Writing the graph that was read gives the same bytes, so nothing was lost or put in another
    // order.
    EXPECT_EQ(FlatFileCodeGen::Write(*read), file);

    // What is fixed stays where it is: the sections of the added classes come behind those of their kind.
    Plan plan = Plan::Fixed();
    // The places below are those after all four additions. Each added section moves the ones
    // behind it by one, so the list's place already counts the added array.
    for (const Added kind : {Added::Array, Added::List, Added::Dictionary, Added::Record}) plan.Add(kind, Island::info);
    EXPECT_EQ(plan.sections[50].name, "Island");
    EXPECT_EQ(plan.sections[55].name, "Island");
    EXPECT_EQ(plan.sections[60].name, "Island");
    EXPECT_EQ(plan.links[44].name, "Island");
    EXPECT_EQ(plan.records[591].name, "Island");
    // Both graphs hold the circle from root to its first island and back, so counted references
    // alone would never free them.
    TakeApart(root);
    TakeApart(read);
}

TEST(GameDataFile, RefusesDamageAndSaysWhere) {
    struct Case {
        // Only a part of the message is needed, the one that tells the place and the cause.
        const char* message;
        void (*damage)(FileSketch&);
    };
    const Case cases[] = {
        {"start: 0 slots", [](FileSketch& f) { f.slots = 0; }},
        {"more objects than the 7 slots", [](FileSketch& f) { f.slots = 7; }},
        {"slot 8 of 8", [](FileSketch& f) { f.root = 8; }},
        {"slot -1 of 8", [](FileSketch& f) { f.root = -1; }},
        {"a count of 2147483647", [](FileSketch& f) { f.sections["TowerModel[]"].Int(0x7fffffff); }},
        {"collections of Int32: a length of 1000000",
         [](FileSketch& f) { f.sections["Int32[]"] = Bytes().Int(1).Int(1000000); }},
        {"collections of Model: a length of -3", [](FileSketch& f) { f.sections["Model[]"] = Bytes().Int(1).Int(-3); }},
        {"bytes of content are to follow",  // each length alone would fit
         [](FileSketch& f) {
             // The 100 arrays of 1,000 elements need 100,000 slot numbers of 4 bytes, or 400,000
             // bytes, so the sum of the lengths has to be checked too.
             Bytes& section = f.sections["TowerModel[]"].Int(100);
             for (int i = 0; i < 100; ++i) section.Int(1000);
         }},
        {"records of GameModel: a count of 1000", [](FileSketch& f) { f.records["GameModel"] = 1000; }},
        {"bytes of content are to follow",  // and each count of records
         [](FileSketch& f) {
             // The slots are raised as well, or else the 1,400 records would already fail for lack
             // of slots.
             f.slots = 10000;
             f.records = {{"SoundModel", 700}, {"AssetPathModel", 700}};
         }},
        {"fields of TowerModel: 3 records from slot 6", [](FileSketch& f) { f.runs["TowerModel"].bytes[4] = 3; }},
        {"fields of TowerModel in slot 6, childDependants_: an array of Model where a list of Model belongs",
         [](FileSketch& f) { f.runs["TowerModel"].bytes[8] = 3; }},
        {"elements of Model: a Int32Array where an array of Model belongs",
         [](FileSketch& f) { f.links["Model[]"] = Bytes().Int(1).Int(1); }},
        {"elements of Model: slot 0 holds nothing to fill",
         [](FileSketch& f) { f.links["Model[]"] = Bytes().Int(1).Int(0); }},
        {"elements of Model: a StringArray where a Model belongs",
         [](FileSketch& f) { f.links["Model<>"] = Bytes().Int(1).Int(5).Int(2); }},
        {"the list in slot 5 is filled twice",
         [](FileSketch& f) { f.links["Model<>"] = Bytes().Int(2).Int(5).Int(7).Int(5).Int(7); }},
        {"child definitions \"One\": its child definition 0 is absent",
         [](FileSketch& f) { f.links["Model<>"] = Bytes().Int(1).Int(5).Int(0); }},
        {"child definitions \"One\": it stands among its own",
         [](FileSketch& f) { f.links["Model<>"] = Bytes().Int(1).Int(5).Int(6); }},
    };
    for (const Case& damaged : cases) {
        // Each case starts from a fresh sketch, so damage does not add up.
        FileSketch sketch = SketchOfTwoTowers();
        damaged.damage(sketch);
        EXPECT_THAT(Refusal(sketch.Write()), HasSubstr(damaged.message));
    }

    std::vector<std::uint8_t> added = FlatFileCodeGen::Write(*Make<Island>("root"));
    // The trailer holds the full names of added classes. Changing a letter keeps the length, so
    // the name is read properly and then found to be unknown.
    const std::string name = "Tests.Island";
    *std::search(added.begin(), added.end(), name.begin(), name.end()) = 'B';
    EXPECT_THAT(Refusal(added), HasSubstr("trailer: this program has no class \"Bests.Island\""));
}

TEST(GameDataFile, RefusesDefinitionsNestedWithoutEnd) {
    Ref<TowerModel> tower = Make<TowerModel>("deepest");
    // The lambda still sees the previous tower, since the new one is assigned only after Make
    // returns. This nests 2,001 towers, which can be written but not read.
    for (int i = 0; i < 2000; ++i) tower = Make<TowerModel>("", [&](TowerModel& m) { m.behaviors = {tower}; });
    EXPECT_THAT(Refusal(FlatFileCodeGen::Write(*tower)), HasSubstr("nested without end"));
}

// Whatever bytes come, the result is a graph or a GameDataError.
TEST(GameDataFile, SurvivesAnyDamage) {
    const Ref<Island> root = Make<Island>("root", [](Island& m) {
        m.one = TwoTowers();
        m.islands = {Make<Island>("a"), Make<Island>("b")};
        m.byKey = Dictionary<Island>::Make();
        m.byKey.Set("key", m.islands[0]);
        m.AddChild(m.islands);
    });
    const std::vector<std::uint8_t> good = FlatFileCodeGen::Write(*root);
    // The whole file must be readable first, or the refusals below would prove nothing.
    EXPECT_EQ(Refusal(good), "");
    // Cuts the file at each 11th byte, and at each single one within the last 300. The subtraction
    // is unsigned, so the file must be longer than that.
    for (std::size_t length = 0; length < good.size(); length += length < good.size() - 300 ? 11 : 1) {
        EXPECT_NE(Refusal({good.begin(), good.begin() + static_cast<std::ptrdiff_t>(length)}), "") << length;
    }
    // The fixed seed makes a failure come back in the next run.
    std::mt19937 random(1);
    for (std::size_t i = 0; i < good.size(); ++i) {
        std::vector<std::uint8_t> damaged = good;
        // The number is from 1 to 255 and never 0, so the byte surely changes.
        damaged[i] ^= static_cast<std::uint8_t>(1 + random() % 255);
        // The result is not compared, because a changed number or letter may still make a readable
        // file. What must not happen is a crash or another kind of exception.
        Refusal(damaged);
        damaged[random() % good.size()] = static_cast<std::uint8_t>(random());
        Refusal(damaged);
    }
}

TEST(GameDataFile, NamesThePlaceOfWhatItCannotHold) {
    // Changes the inner tower and returns the message of the writer, or "" if it wrote the file.
    // The inner one is used so that the message has a path to show.
    const auto refusal = [](auto&& change) {
        const Ref<TowerModel> root = TwoTowers();
        change(static_cast<TowerModel&>(*root->behaviors[0]));
        try {
            FlatFileCodeGen::Write(*root);
        } catch (const GameDataError& error) { return std::string(error.what()); }
        return std::string();
    };
    EXPECT_EQ(refusal([](TowerModel& two) { two.targetTypes = {TargetType()}; }),
              "cannot write behaviors[Two].targetTypes: a target type without id");
    EXPECT_EQ(refusal([](TowerModel& two) {
                  // An island can stand among the behaviours, but its areas cannot be stored.
                  // Without a name it appears in the path as Island_.
                  two.behaviors = {Make<Island>("", [](Island& m) { m.areas = {AreaType::land}; })};
              }),
              "cannot write behaviors[Two].behaviors[Island_].areas: the file has no place for a AreaTypeArray");
}

TEST(GameDataFile, ReplacesAGoodFileOnlyByAGoodOne) {
    const CapturedLog log;
    const TemporaryFolder folder;
    const std::string file = folder.PathOf("game-data");
    const Ref<GameModel> game = Make<GameModel>("", [](GameModel& m) { m.towers = {TwoTowers()}; });
    FlatFileCodeGen::Generate(*game, file);
    const std::vector<std::uint8_t> good = ReadFile(file);

    // This target type has no id, so writing fails after a good file is already in place. That
    // file must keep its bytes.
    game->towers[0]->targetTypes[0] = TargetType();
    EXPECT_THROW(FlatFileCodeGen::Generate(*game, file), GameDataError);
    EXPECT_EQ(ReadFile(file), good);
    // The game has no round sets, and it is loaded without the check for something to play.
    EXPECT_EQ(GameModelLoader(file).LoadUnchecked()->towers[0]->name, "One");
}

// Only classes with a section of their own can be referred to. A class that the file knows must not have a field that
// it cannot hold.
TEST(GameDataFile, HasAPlaceForEveryStoredField) {
    const Plan& plan = Plan::Fixed();
    const auto hasSet = [&](const FieldInfo& field, std::initializer_list<SetKind> kinds) {
        // A section of a derived class also counts as a place for the field. Plain sections have
        // no element class, hence the test for null.
        return std::any_of(plan.sections.begin(), plan.sections.end(), [&](const Plan::Set& set) {
            return set.element && set.element->IsA(*field.target) &&
                   std::count(kinds.begin(), kinds.end(), set.kind) > 0;
        });
    };
    // Arrays and lists of plain values need a class from this list. AreaType is not among them.
    const std::vector<const ClassInfo*> plain = {&ValueArray<int>::info,        &ValueArray<float>::info,
                                                 &ValueArray<Text>::info,       &ValueArray<Vector3>::info,
                                                 &ValueArray<TargetType>::info, &ValueArray<RoundBounds>::info,
                                                 &ValueList<Text>::info,        &ValueList<StoreFilter>::info};
    for (const Plan::Record& record : plan.records) {
        for (const FieldInfo& field : record.info->AllFields()) {
            if (field.storing != Storing::Stored) continue;
            bool hasPlace = false;
            switch (field.kind) {
                case FieldKind::Array: hasPlace = hasSet(field, {SetKind::Array}); break;
                case FieldKind::List: hasPlace = hasSet(field, {SetKind::List}); break;
                case FieldKind::Dictionary: hasPlace = hasSet(field, {SetKind::Dictionary}); break;
                case FieldKind::ValueArray:
                case FieldKind::ValueList: hasPlace = std::count(plain.begin(), plain.end(), field.target) > 0; break;
                case FieldKind::Object:
                    hasPlace = std::any_of(plan.records.begin(), plan.records.end(),
                                           [&](const Plan::Record& other) { return other.info->IsA(*field.target); });
                    break;
                // The kinds before Live in the enum are taken as stored directly in the record, so
                // a new kind must be put on the right side of it.
                default: hasPlace = field.kind < FieldKind::Live;
            }
            EXPECT_TRUE(hasPlace) << record.name << "." << field.Name();
        }
    }
}

TEST(GameModelLoad, HandsOverTheResultOrTheFailure) {
    const auto take = [](std::vector<std::uint8_t> bytes) {
        // The loading goes on beside this thread, so Take is called only once IsDone says so. Take
        // returns the game or throws the error of the loading.
        GameModelLoad load(FlatFileCodeGen::CreateGameModelLoader(std::move(bytes)));
        while (!load.IsDone()) std::this_thread::yield();
        return load.Take();
    };
    const auto game = Make<GameModel>("", [](GameModel& m) {
        // The name counts: with "Other" in place of DefaultRoundSet the same game is refused
        // below.
        m.roundSets = {Make<RoundSetModel>("", [](RoundSetModel& set) { set.sceneName = "DefaultRoundSet"; })};
    });
    EXPECT_EQ(take(FlatFileCodeGen::Write(*game))->roundSets.Length(), 1);
    game->roundSets[0]->sceneName = "Other";
    EXPECT_THROW(take(FlatFileCodeGen::Write(*game)), GameDataError);  // readable, but nothing to play
    // A file without a root is no error and gives null, while no bytes at all are refused.
    EXPECT_FALSE(take(FileSketch().Write()));
    EXPECT_THROW(take({}), GameDataError);
    EXPECT_THROW(take(SketchOfTwoTowers().Write()), GameDataError);  // another root
}

}  // namespace
}  // namespace loader
