#include "simulation/show/RangeMesh.h"

#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/show/CoopManager.h"

namespace simulation {
namespace {

constexpr int kLine = 6;  // vertices of a spoke

TEST(RangeMesh, IsARingOfSpokes) {
    SmallMatch match([](SmallMatch&) {});
    const Mesh mesh = RangeMesh::GetMeshStatically(match.sim, {10, 0, 0}, 40, false);
    ASSERT_EQ(mesh.verticies.size(), 300u);
    EXPECT_EQ(mesh.triangles.size(), 900u);
    EXPECT_EQ(mesh.verticies[1], Vector3(0, 39, 0));  // seen up to the rim
    EXPECT_EQ(mesh.verticies[4], Vector3(0, 40, 0));
    EXPECT_EQ(mesh.uvs[4].x, 1);
    EXPECT_EQ(mesh.triangles[1], 294);  // the first spoke joins the last one
    EXPECT_EQ(RangeMesh::GetMeshStatically(match.sim, {0, 0, 0}, 0.5f, false).verticies[3], Vector3(0, 0, 0));
}

// A block of 20 x 20 in the north, from 20 to 40.
Ref<AreaModel> Block() {
    return Ground("Block", AreaType::unplaceable, {{-10, 20}, {10, 40}}, [](AreaModel& m) {
        m.height = 50;
        m.isBlocker = true;
    });
}

TEST(RangeMesh, StopsAtWhatStandsInTheWay) {
    SmallMatch match([](SmallMatch& m) { m.map->areas = {Block()}; });
    const auto north = [&](float range, bool ignoreBlockers) {
        return RangeMesh::GetMeshStatically(match.sim, {0, 0, 0}, range, ignoreBlockers);
    };
    const Mesh mesh = north(60, false);
    EXPECT_GT(mesh.verticies.size(), 300u);  // two more spokes for every corner that throws a shadow
    EXPECT_EQ(mesh.verticies.size() % (2 * kLine), 0u);
    EXPECT_EQ(mesh.verticies[1], Vector3(0, 20, 0));
    EXPECT_EQ(mesh.uvs[4].x, 0.4f);
    EXPECT_EQ(north(60, true).verticies.size(), mesh.verticies.size());
    EXPECT_EQ(north(60, true).verticies[1], Vector3(0, 59, 0));
    EXPECT_EQ(north(15, false).verticies[1], Vector3(0, 14, 0));  // too far away to matter
}

// The area of the triangles, which all lie on the ground.
float AreaOf(const Mesh& mesh) {
    float area = 0;
    for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const Vector3 a = mesh.verticies[mesh.triangles[i]], b = mesh.verticies[mesh.triangles[i + 1]],
                      c = mesh.verticies[mesh.triangles[i + 2]];
        area += std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)) / 2;
    }
    return area;
}

TEST(RangeMesh, OfTheWholeMapIsWhatLiesBehindThings) {
    SmallMatch open([](SmallMatch&) {});
    EXPECT_NEAR(AreaOf(GlobalRangeMesh::CalculateVisibilityPolygon(open.sim, {0, 0, 0}, 500)), 0, 1);
    SmallMatch match([](SmallMatch& m) {
        m.map->areas = {Block()};
        // Only a polygon that comes back to its first corner has an edge on each side.
        m.map->areas[0]->polygon = new Polygon({{-10, 20}, {-10, 40}, {10, 40}, {10, 20}, {-10, 20}});
    });
    // Behind a wall from (-10, 20) to (10, 20) up to 191: a trapezium of 20 and 191 wide, 171 high.
    EXPECT_NEAR(AreaOf(GlobalRangeMesh::CalculateVisibilityPolygon(match.sim, {0, 0, 0}, 500)), (20 + 191) / 2.0f * 171,
                50);
}

TEST(CoopAreas, BelongToOneOrToAll) {
    const auto area = [](int index) {
        return Make<CoopAreaModel>("", [&](CoopAreaModel& m) {
            m.areaIndex = index;
            m.polygon = new Polygon({{0, 0}, {0, 10}, {10, 10}, {10, 0}});
        });
    };
    SmallMatch match([&](SmallMatch& m) {
        m.map->coopAreaLayouts = {Make<CoopAreaLayoutModel>("", [&](CoopAreaLayoutModel& layout) {
            layout.areaLayoutType = AreaLayoutType::PLAYERS_2;
            layout.areaModels = {area(0), area(1), area(2)};
        })};
        m.players = {{.playerNumber = 0}, {.playerNumber = 1}};
    });
    match.sim.GetPlacementAreaInventory(0) = {0, 2};
    match.sim.GetPlacementAreaInventory(1) = {2};
    match.sim.map->coopLayoutModelToUse = Ref<CoopAreaLayoutModel>(match.map->coopAreaLayouts[0]);
    const std::vector<AreaIndicator> owners = match.sim.coopManager->GetCoopPlayerIndicators(match.players);
    ASSERT_EQ(owners.size(), 3u);
    EXPECT_EQ(owners[0].playerNumber, 0);
    EXPECT_EQ(owners[1].playerNumber, -1);
    EXPECT_FALSE(owners[1].isFreeForAll);
    EXPECT_EQ(owners[2].playerNumber, -1);
    EXPECT_TRUE(owners[2].isFreeForAll);

    auto& mesh = match.sim.entity->AddBehavior<CoopPlacementMesh>();
    mesh.BuildYourCoopMesh({0, 2});
    EXPECT_EQ(mesh.mesh.triangles.size(), 12u);  // two triangles for each area
    mesh.BuildCoopMesh({0, 2});
    EXPECT_EQ(mesh.mesh.triangles.size(), 6u);

    match.sim.GetPlacementAreaInventory(1) = {1, 2};
    match.sim.RemovePlayer(1);
    EXPECT_EQ(match.sim.GetInputManager(0).coopMeshYours->mesh.triangles.size(), 18u);
    EXPECT_TRUE(match.sim.GetInputManager(0).coopMesh->mesh.triangles.empty());
}

}  // namespace
}  // namespace simulation
