/*
 * Tests what a player is told before placing a tower and what placing it costs.
 * QueryPlacementPosition previews the range and the supports at a place and leaves the match as it
 * was, while CreateTowerAt checks place and cash and then really builds. The last part follows
 * experience from the input manager through DrainXp, which hands it over and empties the store.
 */
#include <gtest/gtest.h>

#include "models/towers/MutationModels.h"
#include "models/towers/SupportModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/objects/MatchState.h"

namespace simulation {
namespace {

void AddGrass(SmallMatch& match) { match.map->areas = {Ground("Grass", AreaType::land, {{-150, -116}, {150, 116}})}; }

TEST(Placement, ShowsWhatTheSupportsOfThePlaceWouldDo) {
    // Drum and Flag differ in name, but their supports share one mutatorId and are unique, so a
    // tower near both gains from one of them only.
    const auto giver = [](const char* name) {
        return TowerOf(name, [&](TowerModel& t) {
            t.range = 40;
            const auto support = Make<RangeSupportModel>(name, [](RangeSupportModel& m) {
                m.multiplier = 0.5f;
                m.mutatorId = "RangeBuff";
                m.isUnique = true;
            });
            t.behaviors = {support};
            t.AddChildDependant(support.Get());
        });
    };
    SmallMatch match([&](SmallMatch& m) {
        AddGrass(m);
        const auto immune = TowerOf("Immune", [](TowerModel& t) {
            t.range = 20;
            // It lists "Range" while the supports use "RangeBuff", so the immunity has to match on
            // a part of the id and not on the whole.
            const auto immunity =
                Make<MutationImunityTowerModel>("i", [](MutationImunityTowerModel& i) { i.mutationIds = {"Range"}; });
            t.AddChildDependant(immunity.Get());
        });
        m.Sell({giver("Drum"), giver("Flag"), TowerOf("Dart", [](TowerModel& t) { t.range = 20; }), immune});
    });
    match.Place(*match.game->towers[0], {0, 50});
    match.Place(*match.game->towers[1], {10, 50});
    match.Run();
    TowerModel &dart = *match.game->towers[2], &immune = *match.game->towers[3];
    const InputManager& input = match.sim.GetInputManager(-1);

    // The corners are relative to the tower, so the greatest x is the range itself: 30 at {5, 70},
    // and not 35.
    const auto reach = [](const PlacementQuery& query) {
        float reach = 0;
        for (const Vector3& corner : query.meshes[0].verticies) reach = std::max(reach, corner.x);
        return reach;
    };
    const std::uint64_t before = match.Hash();
    // This place is about 21 from each giver, within their range of 40. One support makes 20 * 1.5
    // = 30, where both together would give more.
    const PlacementQuery inside = input.QueryPlacementPosition({5, 70}, dart);
    EXPECT_EQ(inside.supportBuffs.size(), 1u);  // of one id only the first
    EXPECT_TRUE(inside.supportBuffs[0].canCurrentlyBuff);
    EXPECT_NEAR(reach(inside), 30, 0.1);
    EXPECT_TRUE(inside.positionValid);
    const PlacementQuery outside = input.QueryPlacementPosition({100, -60}, dart);
    EXPECT_TRUE(outside.supportBuffs.empty());
    EXPECT_NEAR(reach(outside), 20, 0.1);
    EXPECT_TRUE(input.QueryPlacementPosition({5, 70}, immune).supportBuffs.empty());
    // Drum already stands here.
    EXPECT_FALSE(input.QueryPlacementPosition({0, 50}, dart).meshes[0].isValid);
    // The query must leave no trace, neither in the hash of the match nor in the range of the
    // shared tower model.
    EXPECT_EQ(match.Hash(), before);
    EXPECT_EQ(dart.range, 20);
}

TEST(Placement, NeedsTheMoneyUnlessTheTowerIsReadyMade) {
    SmallMatch match([](SmallMatch& m) {
        AddGrass(m);
        m.game->cash = 99;
        m.Sell({TowerOf("Dart", 100)});
    });
    TowerModel& dart = *match.game->towers[0];
    InputManager& input = match.sim.GetInputManager(-1);
    // The last argument marks a tower as ready made. With 99 in hand a tower for 100 is refused,
    // and the same tower passes once it is ready made. The place still has to be free, as the
    // third call shows.
    EXPECT_FALSE(input.CreateTowerAt({0, 50}, dart, false));
    EXPECT_TRUE(input.CreateTowerAt({0, 50}, dart, true));
    EXPECT_FALSE(input.CreateTowerAt({0, 50}, dart, true));  // taken
    match.sim.SetCash(100, -1);
    EXPECT_TRUE(input.CreateTowerAt({30, 50}, dart, false));
    EXPECT_EQ(match.sim.GetCash(-1), 0);

    // Whom a temple has sold comes back as he was.
    match.sim.SetCash(100, -1);
    const Ref<TowerModel> risen = Clone(dart);
    match.sim.heroOverride["Dart"] = risen;
    EXPECT_TRUE(input.CreateTowerAt({60, 50}, dart, false));
    // The tower must use the very model that was put in heroOverride. The dart passed in would
    // look the same, so the models are compared by identity.
    EXPECT_EQ(match.All<Tower>().back()->rootModel, risen);

    input.DistributeXp(50);
    EXPECT_EQ(input.xp.account, 50);
    // Three towers of this kind stand by now, yet the 50 are entered once under their common id.
    EXPECT_EQ(*input.xp.towers.Find("Dart"), 50);
    EXPECT_EQ(match.sim.DrainXp(-1).account, 50);
    EXPECT_EQ(input.xp.towers.Count(), 0);
}

}  // namespace
}  // namespace simulation
