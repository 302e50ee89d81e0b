#include <gmock/gmock.h>

#include <climits>

#include "app/hud/BuffIndicatorUi.h"
#include "app/hud/QuorbMenu.h"
#include "app/hud/StatDisplays.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/hud/UpgradeRow.h"
#include "loader/GameModelLoader.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerModel.h"
#include "util/GameFiles.h"

namespace app {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

const models::GameModel& ShippedGame() {
    static const auto& game =
        *new util::Ref(loader::GameModelLoader(ASSET_FOLDER "/" + std::string(util::kGameDataFile)).Load());
    return *game;
}

TEST(UpgradePaths, TwoAreOpenAndOneOfThemBeyondTheSecondTier) {
    const struct {
        std::array<int, 3> tiers;
        std::array<bool, 3> closed;
    } cases[] = {{{0, 0, 0}, {false, false, false}}, {{5, 0, 0}, {false, false, false}},
                 {{1, 1, 0}, {false, false, true}},  {{2, 0, 2}, {false, true, false}},
                 {{3, 1, 0}, {false, false, true}},  {{3, 2, 0}, {false, true, true}},
                 {{2, 0, 4}, {true, true, false}}};
    for (const auto& [tiers, closed] : cases)
        for (int path = 0; path < 3; ++path)
            EXPECT_EQ(IsPathClosed(tiers, path), closed[path]) << tiers[0] << tiers[1] << tiers[2] << " path " << path;
}

TEST(Counters, TheRoundIsTheOneThatRunsOrRanLast) {
    const std::pair<RoundCount, const char*> cases[] = {
        {{.current = 0, .end = 39, .b4FirstWave = true}, "1/40"},
        {{.current = 4, .end = 39, .roundsActive = true}, "5/40"},
        {{.current = 5, .end = 39}, "5/40"},
        {{.current = 45, .end = 39}, "45"},
        {{.current = 5, .end = 39, .isSandbox = true}, "5"},
        {{.current = 3, .end = 19, .roundsActive = true, .isRace = true, .spawned = 3, .sentEarly = 2}, "6/20"}};
    for (const auto& [count, text] : cases) EXPECT_EQ(count.ToText(), text);
}

TEST(Sandbox, ReadsItsFields) {
    const struct {
        const char *count, *spacing;
        int units, ticks;
    } cases[] = {{"2", "10", 2, 59}, {"8", "7", 8, 42}, {"-8", "-7", 8, 42}, {"", "", 1, 0}, {"0", "0", 1, 0}};
    for (const auto& one : cases) {
        const SpawnOrder order = SpawnOrder::Read(one.count, one.spacing);
        EXPECT_EQ(order.count, one.units) << one.count;
        EXPECT_EQ(order.TicksBetween(), one.ticks) << one.count;
    }
}

TEST(Sandbox, NoOrderIsBeyondMemoryOrTheClock) {
    for (const char* huge : {"2000000000", "-2147483648"}) {
        const SpawnOrder order = SpawnOrder::Read(huge, huge);
        EXPECT_EQ(order.count, 10000);
        EXPECT_NEAR(order.TicksBetween(), 60000, 1);
        EXPECT_LT(std::int64_t{order.TicksBetween()} * order.count, INT_MAX);
    }
}

std::vector<std::string> Listed(QuorbVariant variant) {
    std::vector<std::string> ids;
    for (const models::QuorbModel* quorb : ListSandboxQuorbs(ShippedGame(), variant)) ids.emplace_back(quorb->id);
    return ids;
}

TEST(Sandbox, ListsEachKindOnceFromSmallToLarge) {
    const std::vector<std::string> ids = Listed({});
    ASSERT_GE(ids.size(), 17u);
    EXPECT_THAT(std::vector(ids.end() - 7, ids.end()),
                ElementsAre("Rainbow", "Ceramic", "Rozu", "Rir", "Vizi", "ZozCamo", "Dud"));
    EXPECT_LT(std::ranges::find(ids, "Red"), std::ranges::find(ids, "Blue"));
    EXPECT_LT(std::ranges::find(ids, "Black"), std::ranges::find(ids, "White"));  // as many layers
}

TEST(Sandbox, EachKindTakesTheVariantsThatItHas) {
    EXPECT_THAT(Listed({.camo = true, .regen = true, .fortified = true}),
                IsSupersetOf({"RedRegrowCamo", "LeadRegrowFortifiedCamo", "RozuFortified", "ZozFortifiedCamo"}));
}

TEST(Buffs, OfOneKindAreCountedUpToTheirLimit) {
    const auto grouped = [](std::initializer_list<int> stackLimits, int unavailable = 0) {
        std::vector<simulation::BuffQuery> groups;
        for (const int limit : stackLimits)
            GroupBuff(groups, {.buffIndicator = models::BuffIndicatorModel::Of("Icon", "Buff", false, limit),
                               .unavailableBuffCount = unavailable});
        EXPECT_EQ(groups.size(), 1u);
        return std::pair(groups[0].availableBuffCount, groups[0].unavailableBuffCount);
    };
    EXPECT_EQ(grouped({5, 5}), std::pair(2, 0));
    EXPECT_EQ(grouped({2, 2, 2}), std::pair(2, 0));
    EXPECT_EQ(grouped({2, 2, 3}), std::pair(3, 0));  // the highest limit counts
    EXPECT_EQ(grouped({0, 0}), std::pair(0, 0));     // it does not stack
    EXPECT_EQ(grouped({5}, 2), std::pair(0, 2));
    EXPECT_EQ(grouped({5, 5, 5}, 2), std::pair(0, 5));
}

TEST(TowerDetails, ATowerThatDoesNothingHasFourLines) {
    const auto tower = models::Make<models::TowerModel>("Post", [](models::TowerModel& m) {
        m.radius = 6;
        m.range = 32.5f;
        m.placeableArea = {"Land", "Water"};
    });
    EXPECT_THAT(TowerSelectionMenu::GetCutDownTowerDetails(*tower),
                testing::MatchesRegex("[^\n]*Post\n-Tower Size: 6 - \\([a-zA-Z]+\\)\n"
                                      "-Tower Placeable Area: Land Water \n-Tower Circle Radius: 32.5\n"));
}

TEST(TowerDetails, GoDownToShotsAndTheEffectsOfAbilities) {
    const std::string details =
        TowerSelectionMenu::GetCutDownTowerDetails(*ShippedGame().GetTower("DartVezado", 0, 0, 4));
    for (const char* line : {"\n-Attck Name: ", "\n---Rate: ", "\n----Pierce: ", "\n----Damage Type: Sharp\n",
                             "percent cooldown: 0%\n--Ability Name: VezadoFanClubModel\n--Damage Type: "})
        EXPECT_THAT(details, HasSubstr(line));
}

}  // namespace
}  // namespace app
