/*
 * Checks how towers come to stand on the map: which ground takes them, what the ground does to
 * their height, and what goes with them when they are sold or upgraded. The tests place towers
 * made from definitions put together on the spot and then ask the map, the display objects or the
 * behaviors for the result. Place puts a tower down, while CanPlace only asks. What has to follow
 * directly from a sale or an upgrade is checked without a Run in between.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/towers/FootprintModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {
namespace {

// Land below the track, water above it.
void SetGround(SmallMatch& match) {
    match.map->areas = {Ground("Meadow", AreaType::land, {{-150, -116}, {150, 0}}),
                        Ground("Lake", AreaType::water, {{-150, 0}, {150, 116}})};
}

TEST(Placement, ThingsStandAlongTheWholeTrackUntilTheTowerLeaves) {
    SmallMatch match([](SmallMatch&) {});
    const auto bushes = Make<PlaceAlongTrackModel>("", [](PlaceAlongTrackModel& m) {
        m.objectToPlace1Path = m.objectToPlace2Path = m.objectToPlace3Path = m.objectToPlace4Path = "Bush";
        // Equal minimum and maximum take the chance out of spacing, scale and offset, so the
        // expected positions can be computed.
        m.spacingMin = m.spacingMax = 30;
        m.scaleMin = m.scaleMax = 2;
        m.offsetMin = m.offsetMax = 5;
    });
    Tower& tower = match.Place(*TowerWith("Gardener", {bushes}), {0, 40});
    std::vector<float> along;
    const auto look = [&] {
        along.clear();
        for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>()) {
            if (shown.node.ObjectId() != "Bush") continue;
            const Vector3 at = shown.node.Position();
            along.push_back(at.x);
            const int step = static_cast<int>(along.size());
            // Expected point on the track: the first thing is at x = -70, the sixth at 80, and the
            // seventh would be at 110 but is held at the end, 100.
            const Vector3 point{Min(-100 + 30.0f * static_cast<float>(step), 100.0f), 0, 0};
            EXPECT_NEAR(Math::Sqrt(at.DistanceSquared2(point)), 5, 0.01f) << step;
            EXPECT_EQ(shown.node.Scale().x, 2);
        }
    };
    look();
    EXPECT_EQ(along.size(), 7u);  // six, and one at the end
    // No Run follows the sale, so the things have to be gone as soon as SellTower returns.
    match.sim.SellTower(tower, -1);
    look();
    EXPECT_EQ(along.size(), 0u);
}

TEST(Placement, OnWaterATowerStandsHigher) {
    SmallMatch match(SetGround);
    match.Run();  // ground counts for towers that are younger
    const auto type =
        TowerWith("Buoy", {Make<PlacementAreaTypeHeightSettingModel>("", [](auto& m) { m.waterHeight = 2; })});
    EXPECT_EQ(match.Place(*type, {0, 50}).Position().z, 2);
    // The position handed in has the height in it already; 2 and not 4 shows that it is not added
    // a second time.
    EXPECT_EQ(match.sim.towerManager->CreateTower(*type, {20, 50, 2}, -1, true, false).Position().z, 2);  // restored
    EXPECT_EQ(match.Place(*type, {0, -50}).Position().z, 0);
}

TEST(Placement, IceCarriesLandTowersUntilItMelts) {
    SmallMatch match(SetGround);
    match.Run();
    const auto land = TowerOf("Dart");
    const auto ice = [](float radius) {
        return TowerWith("Ice", {Make<FreezeNearbyWaterModel>("", [=](FreezeNearbyWaterModel& m) {
                             m.radius = radius;
                             m.freezeAsset = "Floe";
                         })});
    };
    EXPECT_FALSE(match.sim.map->CanPlace({0, 50}, *land));
    // From {0, 20} a radius of 40 reaches y = 60, so {0, 50} is frozen, and {0, 70} is not until
    // the radius is 60.
    Tower& freezer = match.Place(*ice(40), {0, 20});
    EXPECT_TRUE(match.sim.map->CanPlace({0, 50}, *land));
    EXPECT_FALSE(match.sim.map->CanPlace({0, 70}, *land));
    freezer.UpdateRootModel(*ice(60));
    EXPECT_TRUE(match.sim.map->CanPlace({0, 70}, *land));

    // A handle turns false once its tower is gone, where a reference would dangle.
    const Handle<Tower> onIce = &match.Place(*land, {0, 50});
    match.sim.SellTower(freezer, -1);
    EXPECT_FALSE(onIce);
    EXPECT_FALSE(match.sim.map->CanPlace({0, 50}, *land));
}

TEST(Placement, AMakeshiftAreaGoesWithItsTower) {
    // The dart can stand on land only and goes with the deck in both cases; the frog can stand on
    // water too, so it goes only when the flag asks for it.
    for (const bool isAllSold : {false, true}) {
        SmallMatch match(SetGround);
        const auto land = TowerOf("Dart");
        const auto amphibian =
            TowerOf("Frog", [](TowerModel& m) { m.radius = 5, m.placeableArea = {"Land", "Water"}; });
        Tower& raft =
            match.Place(*TowerOf("Raft",
                                 [&](TowerModel& m) {
                                     m.placeableArea = {"Water"};
                                     m.behaviors = {Make<AddMakeshiftAreaModel>("Deck", [&](AddMakeshiftAreaModel& a) {
                                         // The points count from the tower, so with the raft at
                                         // {0, 20} the deck covers y = 30 to 70 and holds both {0,
                                         // 50} and {20, 50}.
                                         a.points = {{-30, 10, 0}, {30, 10, 0}, {30, 50, 0}, {-30, 50, 0}};
                                         a.newAreaType = AreaType::land;
                                         a.destroyTowersOnAreaWhenSold = isAllSold;
                                     })};
                                 }),
                        {0, 20});
        match.Run();
        EXPECT_TRUE(match.sim.map->CanPlace({0, 50}, *land));
        const Handle<Tower> onDeck = &match.Place(*land, {0, 50});
        const Handle<Tower> frog = &match.Place(*amphibian, {20, 50});
        match.sim.SellTower(raft, -1);
        EXPECT_FALSE(onDeck);
        EXPECT_EQ(!frog, isAllSold);
        EXPECT_EQ(match.sim.map->GetAreaAt({0, 50}), AreaType::water);
    }
}

TEST(Placement, IgnoredKindsOfTowers) {
    SmallMatch match([](SmallMatch&) {});
    // One fitting name in the list is enough, as Dart after Ice shows. The word all still needs at
    // least one name: with an empty list the answer is no.
    const struct {
        const char* ignored;
        Array<Text> names;
        bool isIgnored;
    } cases[] = {{"Land", {"", "water"}, true}, {"Land", {"water"}, false},      {"Water", {"water"}, true},
                 {"all", {"Dart"}, true},       {"Dart", {"Ice", "Dart"}, true}, {"all", Array<Text>(0), false}};
    for (const auto& c : cases) {
        Tower& tower = match.Place(
            *TowerWith("Wall", {Make<IgnoreTowersBlockerModel>("", [&](auto& m) { m.filteredTowers = {c.ignored}; })}),
            {0, 40});
        EXPECT_EQ(tower.entity->GetBehavior<IgnoreTowersBlocker>()->FilterTowers(c.names), c.isIgnored) << c.ignored;
    }
}

TEST(Placement, AHutMayStandOverATowerThatIgnoresIt) {
    SmallMatch match(SetGround);
    match.Run();
    // A yard can name the hut by its base id or by the kind of ground the hut is placed on; naming
    // Water leaves the spot taken.
    for (const auto& [ignored, isFree] : {std::pair{"Hut", true}, {"Land", true}, {"Water", false}}) {
        Tower& tower = match.Place(
            *TowerWith("Yard", {Make<IgnoreTowersBlockerModel>("", [&](auto& m) { m.filteredTowers = {ignored}; })}),
            {0, -50});
        const auto hut = TowerOf("Hut", [](TowerModel& m) { m.placeableArea = {"Land"}; });
        EXPECT_EQ(match.sim.map->CanPlace({0, -50}, *hut), isFree) << ignored;
        // Without the sale the yard of this case would still stand there and decide the next one.
        match.sim.SellTower(tower, -1);
        match.Run();
    }
}

TEST(Placement, ShotsAndDisplaysGrowWithTheRange) {
    SmallMatch match([](SmallMatch&) {});
    // The display scale is range / displayRadius, 60 / 40 = 1.5 and 80 / 40 = 2; the shot radius
    // is range + offset, 60 + 3 = 63 and 80 + 3 = 83.
    const auto type = [](float range) {
        const auto weapon = Make<WeaponModel>("Ring", [](WeaponModel& m) {
            m.rate = 1;
            m.emission = Make<SingleEmissionModel>("");
            m.projectile = Shot();
            m.behaviors = Array<WeaponBehaviorModel>(0);
        });
        return TowerWith(
            "Tack",
            {AttackOf(100, Array<Model>(0), [&](AttackModel& m) { m.weapons = {weapon}; }),
             Make<DisplayModel>("Circle", [](DisplayModel& m) { m.display = "Ring"; }),
             Make<LinkDisplayScaleToTowerRangeModel>("", [](auto& m) { m.displayPath = "Ring", m.displayRadius = 40; }),
             Make<LinkProjectileRadiusToTowerRangeModel>(
                 "", [](auto& m) { m.projectileModel = Shot(), m.projectileRadiusOffset = 3; })},
            range);
    };
    const auto narrow = type(60), wide = type(80);
    Tower& tower = match.Place(*narrow, {0, 40});
    Tower& other = match.Place(*narrow, {50, 40});
    const auto expect = [](Tower& tower, float scale, float radius) {
        EXPECT_EQ(tower.entity->GetBehaviorInDependants<Weapon>()->Definition().projectile->radius, radius);
        bool isFound = false;
        tower.entity->ForEachBehaviorInDependants<DisplayBehavior>([&](DisplayBehavior& shown) {
            if (!shown.model) return;
            isFound = true;
            EXPECT_EQ(shown.node.scaleOffset.y, scale);
        });
        EXPECT_TRUE(isFound);
    };
    expect(tower, 1.5f, 63);
    // Both towers were made from one definition, so other shows whether the change stays with the
    // tower that was updated.
    tower.UpdateRootModel(*wide);
    expect(tower, 2, 83);
    expect(other, 1.5f, 63);
    EXPECT_EQ(narrow->GetDescendant<WeaponModel>()->projectile->radius, 2);  // the shared definition
}

}  // namespace
}  // namespace simulation
