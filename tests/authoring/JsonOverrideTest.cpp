/*
 * Tests how JSON text is laid over a live game model: keys choose fields or elements, values are
 * converted, and what does not fit is reported while the rest is still applied. Each test starts
 * from a fixture game with two towers and one product and changes it in place through
 * JsonOverride. The last test looks at JsonNodeTree, the parsed form of the text, by itself.
 */
#include "authoring/JsonOverride.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"

namespace authoring {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Override : public testing::Test {
protected:
    // Uses a new JsonOverride each time, with no classes registered; a test that needs a handler
    // or a class makes its own.
    std::vector<std::string> Apply(std::string_view json) { return JsonOverride().Override(*game, json); }

    CapturedLog log;
    // Must stay above game, whose initializer reads it: members are initialized in the order they
    // are declared. Both towers get this one array, so that a write into it would show up in the
    // other tower.
    Array<int> tiers{1, 2, 3};
    Ref<GameModel> game = Make<GameModel>("", [this](GameModel& m) {
        m.towers = {Make<TowerModel>("Dart", [this](TowerModel& t) { t.tiers = tiers; }),
                    Make<TowerModel>("Tack", [this](TowerModel& t) {
                        t.baseId = "T";
                        t.tiers = tiers;
                    })};
        m.products = {Make<ProductModel>("Coins")};
    });
};

TEST_F(Override, ChangesWhatIsNamed) {
    // Elements are chosen by index ("[0]"), by a field ("baseId=T") or by name. The footprint is
    // the one part that fails, as nothing says which class to make, and everything around it is
    // still applied.
    EXPECT_THAT(Apply(R"({
        "cash": "651", "maxTowerCount": 2.5, "towerSellEnabled": false, "gameMode": "",
        "towers": {
            "[0]": {"range": 50, "tiers": [7], "behaviors": []},
            "baseId=T": {"range": 60, "footprint": {"doesntBlockTowerPlacement": true}, "mods": [{"mod": "m"}, {"target": "t"}]}
        },
        "products": {"ProductModel_Coins": {"stores": [1, 4]}},
        "upgradesByName": {"New": {"cost": 5}},
        "trackArrowModel": {"displayModel": {"positionOffset": {"y": 1.5}}}
    })"),
                ElementsAre(HasSubstr("no FootprintModel can be made")));
    EXPECT_EQ(game->cash, 651);
    // A fraction given for an int is cut off: 2.5 becomes 2.
    EXPECT_EQ(game->maxTowerCount, 2);
    EXPECT_FALSE(game->towerSellEnabled);
    EXPECT_EQ(game->gameMode, "");
    EXPECT_EQ(game->towers[0]->range, 50);
    EXPECT_EQ(game->towers[1]->range, 60);
    // A list replaces the array by a new one and does not write into the old.
    EXPECT_EQ(game->towers[0]->tiers.Length(), 1);
    EXPECT_EQ(game->towers[1]->tiers.Length(), 3);  // the old array, which both had
    // An empty list makes an empty array and not a null.
    EXPECT_TRUE(game->towers[0]->behaviors);
    EXPECT_EQ(game->towers[1]->mods[1]->target, "t");
    EXPECT_EQ(game->products[0]->stores.Count(), 2);
    // A missing key is created here, whereas an unknown name in towers is an error (see the table
    // of errors below).
    EXPECT_EQ(game->upgradesByName.Find("New")->cost, 5);
    EXPECT_EQ(game->trackArrowModel->displayModel->positionOffset.y, 1.5f);

    // stores is added to and not replaced: 1 and 4 are there, and 2 makes three.
    Apply(R"({"products": {"ProductModel_Coins": {"stores": [2]}}})");
    EXPECT_EQ(game->products[0]->stores.Count(), 3);
}

TEST_F(Override, TakesADigitForAName) {
    game->towers[0]->name = "1";
    // A bare 1 is taken as a name and finds the first tower; only brackets make it an index, and
    // spaces inside them do no harm.
    EXPECT_THAT(Apply(R"({"towers": {"1": {"range": 7}, "[ 1 ]": {"range": 8}}})"), ElementsAre());
    EXPECT_EQ(game->towers[0]->range, 7);
    EXPECT_EQ(game->towers[1]->range, 8);
}

TEST_F(Override, MakesTheClassThatTheOwnerNames) {
    JsonOverride withClasses;
    // When a FootprintModel has to be made, the owner's icon decides its class. Dart's "round" is
    // registered; Tack's "flat" is not and gives the one error.
    withClasses.AddInheritance(FootprintModel::info, "icon").AddClass("round", CircleFootprintModel::info);
    EXPECT_THAT(withClasses.Override(*game, R"({"towers": {"Dart": {"icon": "round", "footprint": {"radius": 3}},
                                                          "Tack": {"icon": "flat", "footprint": {"radius": 3}}}})"),
                ElementsAre(HasSubstr("icon names no class")));
    const auto* footprint = As<CircleFootprintModel>(game->towers[0]->footprint);
    ASSERT_TRUE(footprint);
    EXPECT_EQ(footprint->radius, 3);
}

TEST_F(Override, ReportsWhatItCannotApplyAndGoesOn) {
    // Each text also sets cash to 1, mostly after the faulty part, to show that the work goes on.
    // 3000000000 is more than an int can hold. In the last case the text breaks off, and what was
    // read before still counts.
    const struct {
        const char* json;
        const char* error;
    } cases[] = {
        {R"({"towers": {"Bomb": {"range": 1}}, "cash": 1})", "Couldn't find: towers[Bomb]"},
        {R"({"towers": {"[2]": {"range": 1}}, "cash": 1})", "Couldn't find: towers[2]"},
        {R"({"towers": {"[-1]": {"range": 1}}, "cash": 1})", "Couldn't find: towers[-1]"},
        {R"({"wings": {"range": 1}, "cash": 1})", "Property not found: Skipping wings"},
        {R"({"wings": 3, "cash": 1})", "Property not found: Skipping wings"},
        {R"({"gameMode": null, "cash": 1})", "Unknown type: Null at gameMode"},
        {R"({"gameMode": 3, "cash": 1})", "another type"},
        {R"({"maxTowerCount": 3000000000, "cash": 1})", "another type"},
        {R"({"maxTowerCount": {}, "cash": 1})", "a value belongs here"},
        {R"({"towers": 3, "cash": 1})", "an object belongs here"},
        {R"({"towers": {"Dart": {"tiers": [1, [2]]}}, "cash": 1})", "a value belongs here: towers[Dart].tiers[1]"},
        {R"({"towers": {"1": {"range": 1}}, "cash": 1})", "Couldn't find: towers[1]"},
        {R"({"cash": 1, )", "parse error"},
    };
    for (const auto& wrong : cases) {
        // Set back each time, or the 1 from the case before would let this one pass.
        game->cash = 0;
        EXPECT_THAT(Apply(wrong.json), ElementsAre(HasSubstr(wrong.error))) << wrong.json;
        EXPECT_EQ(game->cash, 1) << wrong.json;
    }
    // Depth has a limit, so 100000 brackets end in a message and not in a stack overflow. The
    // second message comes because the root is no object.
    EXPECT_THAT(Apply(std::string(100000, '[')), ElementsAre(HasSubstr("nested too deep"), HasSubstr("no object")));
    EXPECT_THAT(Apply("[1]"), ElementsAre(HasSubstr("no object")));
}

TEST_F(Override, TellsEachErrorAsItComes) {
    JsonOverride patch;
    std::vector<float> cashByThen;
    // The handler notes the cash at the moment of each error: 1 at wings, 3 at legs. So fields are
    // applied in the order of the text, and a repeated key counts again instead of being merged
    // beforehand.
    patch.OnError.Add([&](const std::string&) { cashByThen.push_back(game->cash); });
    EXPECT_EQ(patch.Override(*game, R"({"cash": 1, "wings": 2, "cash": 3, "legs": 4})").size(), 2u);
    EXPECT_THAT(cashByThen, ElementsAre(1, 3));
    // The result belongs to one call; the two errors from before do not come back.
    EXPECT_THAT(patch.Override(*game, "{}"), ElementsAre());
}

TEST(JsonNodeTree, PrintsThePathsOfItsValuesInTheOrderOfTheDocument) {
    JsonNodeTree tree;
    std::vector<std::string> errors, lines;
    tree.BuildNodes(R"({"b": {"list": [1, {"on": true}]}, "a": "x"})", errors);
    const CapturedLog log;
    // Starts from a nested node on purpose: GetRoot() must climb to the top, or the line for a
    // would be missing.
    JsonNodeTree::DebugPrint(tree.rootNode->childNodes[0]->childNodes[0]->GetRoot());
    for (const CapturedLog::Entry& entry : log.Entries()) lines.push_back(entry.message);
    // O is an object, P a property with its name, and A an array with its length: both elements of
    // list show A(2), so the number is no index. b comes before a, as in the text.
    EXPECT_THAT(lines,
                ElementsAre("O.P(b).O.P(list).A(2). = 1", "O.P(b).O.P(list).A(2).O.P(on). = true", "O.P(a). = x"));
}

}  // namespace
}  // namespace authoring
