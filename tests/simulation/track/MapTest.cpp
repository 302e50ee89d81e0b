/*
 * Checks a map's ground, obstacles, events and machines: which area counts at a point, where
 * towers fit, what blocks the sight, and what changes all this during a match. The Field tests set
 * towers straight on the map and ask CanPlace about others. The Changes tests use one map whose
 * parts hang together: selling an obstacle changes the ground and a path, and sets off an event
 * that opens another path. Some tests build a second simulation on the same definitions, to show
 * that these are left alone and that a save brings the state back.
 */
#include "simulation/track/Map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/game/SaveData.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/MapEvents.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"
#include "simulation/units/Spawner.h"
#include "util/CapturedLog.h"

namespace simulation {
namespace {

using testing::ElementsAre;
constexpr AABB kField{{-150, -116}, {150, 116}};

// The footprint is a circle with the tower's own radius, 8 unless told otherwise.
Ref<TowerModel> TowerType(Array<Text> ground, float radius = 8) {
    return Make<TowerModel>("Tower", [&](TowerModel& m) {
        m.baseId = "Tower";
        m.radius = radius;
        m.placeableArea = ground;
        m.footprint = Make<CircleFootprintModel>("", [&](auto& f) { f.radius = radius; });
    });
}
// Both widths are full ones: a box of 40 reaches 20 to either side.
Ref<TowerModel> BoxType(float x, float y) {
    const Ref<TowerModel> type = TowerType({"land"});
    type->footprint = Make<RectangleFootprintModel>("", [&](auto& f) { f.xWidth = x, f.yWidth = y; });
    return type;
}
// Puts a tower on the map without a purchase and without asking whether it fits.
Tower& Stand(SmallMatch& match, TowerModel& type, Vector3 at) {
    Entity& own = match.sim.factory.Create<Entity>();
    // Added before the tower, so that the tower has its position from the moment it is made.
    own.AddBehavior<TransformBehavior>().SetPosition(at);
    auto& tower = static_cast<Tower&>(*own.AddBehaviorFromModel(type, true));
    // The ground compares its own age with this, so a tower without the date could be taken for
    // older than it is.
    tower.createdAt = match.sim.time.elapsed;
    return tower;
}

// Land everywhere, a lake and a hill on it, a cliff of 5.01 and a blocker.
class Field : public testing::Test {
protected:
    // The last area is disabled and covers the whole field. It does not count until a test brings
    // it in by name.
    Field()
        : match([](SmallMatch& m) {
              m.map->areas = {
                  Ground("land", AreaType::land, kField), Ground("lake", AreaType::water, {{0, 0}, {60, 60}}),
                  Ground("hill", AreaType::track, {{-60, 0}, {-20, 40}},
                         [](AreaModel& a) { a.height = 5, a.renderHeightOffset = 2; }),
                  Ground("cliff", AreaType::track, {{-140, 0}, {-100, 40}}, [](AreaModel& a) { a.height = 5.01f; }),
                  Ground("gone", AreaType::unplaceable, kField, [](AreaModel& a) { a.isDisabled = true; })};
          }),
          map(*match.sim.map) {
        // One tick moves the clock on. A tower placed at the same moment as the ground could not
        // be told to be younger.
        match.Run();  // towers are younger than the ground
    }
    SmallMatch match;
    Map& map;
    const Ref<TowerModel> land = TowerType({"land"}), water = TowerType({"water"}), both = TowerType({"land", "water"});
};

TEST_F(Field, IsTheHighestOrTheLatestOfEquals) {
    EXPECT_EQ(map.GetAreaAt({10, 5}), AreaType::water);
    EXPECT_EQ(map.GetAreaAt({-30, 10}), AreaType::track);
    // The height of the hill and its render offset together, 5 + 2.
    EXPECT_EQ(map.GetTerainHeight({-30, 10}), 7);
    EXPECT_EQ(map.GetAreaAt({200, 0}), AreaType::unplaceable);
    EXPECT_EQ(map.GetTerainHeight({200, 0}), 0);
    // The map keeps its areas from the highest to the lowest, the later of equals first: cliff,
    // hill, lake, land. So 2 and 3 are the lake and the land.
    EXPECT_THAT(map.GetOrderedAreaListForTowerPosition(nullptr, {10, 5, 0}), ElementsAre(map.areas[2], map.areas[3]));
    // The circle reaches from -11 to 1. That touches the lake, which starts at 0, but not the
    // hill, which ends at -20.
    EXPECT_THAT(map.GetAllAreasOfTypeThatTouchCircle({-5, 30}, 6), ElementsAre(map.areas[2], map.areas[3]));
}

TEST_F(Field, TakesTheTowersThatFit) {
    // What counts is a circle of three quarters of the radius, 6 for a radius of 8. From -5 it
    // reaches 1 into the lake, from -6.1 it ends just short of it. From -15 it reaches the hill,
    // which is 5 higher and refuses both kinds. From -95 it reaches the cliff, which is 5.01
    // higher and is left out. From 147 it passes the edge of the field at 150.
    const struct {
        Vector2 at;
        TowerModel& type;
        bool isAllowed;
    } cases[] = {
        {{100, -50}, *land, true},  {{100, -50}, *water, false}, {{30, 25}, *water, true},
        {{30, 25}, *land, false},   {{-5, 30}, *land, false},   // three quarters of the radius reach over the shore
        {{-6.1f, 30}, *land, true}, {{-5, 30}, *both, true},    // not a border for those
        {{3, 30}, *water, false},   {{-15, 20}, *both, false},  // 5 higher counts, more does not
        {{-95, 20}, *both, true},   {{147, 0}, *land, false},    {{151, 0}, *both, false},
    };
    for (const auto& c : cases) EXPECT_EQ(map.CanPlace(c.at, c.type), c.isAllowed) << c.at.x << " " << c.at.y;
}

TEST_F(Field, IsFreeWhereNoOtherTowerStands) {
    const Ref<TowerModel> box = BoxType(40, 10);
    Stand(match, *land, {100, -50, 0});
    Stand(match, *box, {0, -50, 0});
    const auto can = [&](float x, float y, TowerModel& type) { return map.CanPlace({x, y}, type); };
    // Two radii of 8 need 16 between the centres, and towers that just touch are allowed.
    EXPECT_TRUE(!can(115.9f, -50, *land) && can(116, -50, *land));
    // Half the box and the radius make 20 + 8 = 28.
    EXPECT_TRUE(!can(27.9f, -50, *land) && can(28.1f, -50, *land));
    // Two boxes side by side need 40, half of each.
    EXPECT_TRUE(!can(39.9f, -50, *box) && can(40.1f, -50, *box));
    // Along the short side it is 5 + 8 = 13, measured from -50.
    EXPECT_TRUE(!can(100, -62.9f, *box) && can(100, -63.1f, *box));
    // This flag belongs to the tower being placed: it may stand on others.
    box->footprint->ignoresTowerOverlap = true;
    EXPECT_TRUE(can(100, -50, *box));
    // This one belongs to the tower that stands there: others may be placed on it. The box on the
    // map shares the definition, so the change reaches it.
    box->footprint->doesntBlockTowerPlacement = true;
    EXPECT_TRUE(can(0, -50, *land));

    // The zone keeps towers out entirely, so 10 + 8 = 18 is needed, and here touching is still
    // refused.
    const Ref<BlockerZone> zone = map.AddBlockerZone({100, 50, 0}, 10, false);
    EXPECT_TRUE(!can(118, 50, *land) && can(118.1f, 50, *land));
    // Turned round, the zone holds towers inside. With a radius of 20 the centre must be nearer
    // than 20 - 8 = 12.
    zone->inverse = true;
    zone->radius = 20;
    EXPECT_TRUE(can(111, 50, *land) && !can(112, 50, *land));
    map.RemoveBlockerZone(*zone);
    EXPECT_TRUE(can(112, 50, *land));
}

TEST_F(Field, OpenedByATowerClosesWithIt) {
    // Within 20 units the water now takes towers that need land.
    const Ref<PlacementZone> zone = map.CreatePlacementZone(AreaType::land, AreaType::water, {30, 25, 0}, 20, nullptr);
    EXPECT_TRUE(map.CanPlace({30, 25}, *land));
    // 21 units from the centre, so beyond the zone and still in the lake.
    EXPECT_FALSE(map.CanPlace({30, 46}, *land));
    Tower& tower = Stand(match, *land, {30, 25, 0});
    // The tower that is passed along is left out of the search for others, so it does not stand in
    // its own way.
    EXPECT_TRUE(map.CanPlace({30, 25}, *land, &tower));
    map.DestroyPlacementZone(*zone, &tower);
    // Without the zone the tower no longer fits where it stands.
    EXPECT_FALSE(map.CanPlace({30, 25}, *land, &tower));
    EXPECT_TRUE(map.placementZones.empty());
}

TEST_F(Field, AddedUnderATowerDoesNotCountForIt) {
    Tower& tower = Stand(match, *land, {100, -50, 0});
    // Higher than the land, so it is on top at the tower's place.
    Area& added =
        map.CreateArea(*Ground("new", AreaType::water, {{80, -70}, {120, -30}}, [](AreaModel& a) { a.height = 1; }));
    EXPECT_EQ(map.areas[2], &added);  // below hill and cliff
    EXPECT_FALSE(map.CanPlace({100, -50}, *land));
    // For a tower passed along, ground that is younger than the tower is skipped. A new tower at
    // the same spot finds the water.
    EXPECT_TRUE(map.CanPlace({100, -50}, *land, &tower));
    map.DestroyArea(added, nullptr, false);
    // Read before the next tick, while the reference still names the destroyed area.
    EXPECT_TRUE(added.IsDestroyed());
    EXPECT_EQ(map.areas.Count(), 4);
    // Has to exist before the calls whose messages are counted.
    CapturedLog log;
    // The name is that of the definition, type first. The area lies at the height of the land but
    // is later, so it wins.
    map.CreateAreaFromExistingModel("AreaModel_gone");
    EXPECT_EQ(map.GetAreaAt({100, -50}), AreaType::unplaceable);
    // An unknown name changes nothing and leaves one message in the log.
    map.CreateAreaFromExistingModel("nothing");
    EXPECT_EQ(log.CountOf("CreateAreaFromExistingModel - no model matches name: nothing"), 1);
}

TEST(Maps, ShareTheGroundAmongPlayers) {
    const auto layout = [](AreaLayoutType type) {
        return Make<CoopAreaLayoutModel>("", [&](CoopAreaLayoutModel& m) {
            m.areaLayoutType = type;
            // One area with index 1, the square from 0 to 50 to the upper right.
            m.areaModels = {Make<CoopAreaModel>("", [](CoopAreaModel& a) {
                a.areaIndex = 1;
                a.polygon = new Polygon({{0, 0}, {0, 50}, {50, 50}, {50, 0}});
            })};
        });
    };
    using enum AreaLayoutType;
    SmallMatch match([&](SmallMatch& m) { m.map->coopAreaLayouts = {layout(PLAYERS_4), layout(PLAYERS_2)}; });
    Map& map = *match.sim.map;
    InputManager& player = match.sim.GetInputManager(-1);
    // The player may build in area 0, not in area 1.
    player.validCoopAreas = std::make_shared<std::vector<int>>(std::vector<int>{0});
    // No layout is in use yet, so the point inside area 1 is allowed.
    EXPECT_TRUE(map.CheckCoopPlacement({25, 20}, player));
    // Three players get the layout for four, the next one with room for them. For five there is
    // none, and the areas no longer count.
    for (const auto& [players, type] : {std::pair{5, NOT_CO_OP}, {2, PLAYERS_2}, {0, PLAYERS_2}, {3, PLAYERS_4}}) {
        map.SetNumberPlayers(players);
        EXPECT_EQ(map.coopLayoutModelToUse ? map.coopLayoutModelToUse->areaLayoutType : NOT_CO_OP, type);
    }
    // The loop ended with the layout for four in use, so area 1 is closed to this player. The
    // other point lies in no area and stays open.
    EXPECT_FALSE(map.CheckCoopPlacement({25, 20}, player));
    EXPECT_TRUE(map.CheckCoopPlacement({-25, 20}, player));
}

TEST(Maps, BlockTheSightOfThoseBelow) {
    SmallMatch match([](SmallMatch& m) {
        // Both walls are 10 high and have the id that the circle below names as its parent.
        const auto wall = [](AreaModel& a) { a.isBlocker = true, a.height = 10, a.id = 7; };
        m.map->areas = {Ground("wall", AreaType::unplaceable, {{10, 0}, {20, 50}}, wall),
                        Ground("other", AreaType::unplaceable, {{40, 0}, {50, 50}}, wall)};
        m.map->blockers = {
            Make<BlockerModel>("", [](BlockerModel& b) { b.parentId = 7, b.circle = new Circle(4, {15, 25, 10}); })};
    });
    Map& map = *match.sim.map;
    Vector2 out;
    // The line runs from right to left. Of the sides it crosses, the one nearest its start counts,
    // at 50.
    EXPECT_TRUE(map.FindBlockerIntersection({100, 20, 0}, {-100, 20, 0}, out));
    EXPECT_EQ(out, Vector2(50, 20));
    // The height at the start decides: from 9 the wall of 10 blocks, however high the other end
    // is.
    EXPECT_TRUE(map.IsBlockerIntersecting({0, 20, 9}, {30, 20, 99}));
    // From 10, level with the top, the view is free.
    EXPECT_TRUE(map.IsTargetLineClear({0, 20, 10}, {30, 20, 0}));
    EXPECT_TRUE(map.IsTargetLineClear({0, 60, 0}, {30, 60, 0}));
    EXPECT_FALSE(map.FindBlockerIntersection({0, 60, 0}, {30, 60, 0}, out));
    // If nothing is hit, the result is the end of the line.
    EXPECT_EQ(out, Vector2(30, 60));

    std::vector<BlockerEdge> edges;
    map.GetBlockerEdges({0, 20, 0}, edges);
    EXPECT_EQ(edges.size(), 6u);  // the last side of each stays open
    std::vector<BlockerWall> walls;
    map.GetBlockerWalls({0, 20, 0}, walls);
    std::vector<int> sides;
    for (const BlockerWall& wall : walls) sides.push_back(wall.side);
    // Unlike the edges, the walls cover all four sides of both areas, so there are eight.
    EXPECT_THAT(sides, ElementsAre(-1, 1, 0, 0, -1, 1, 0, 0));

    ASSERT_EQ(map.blockers.Count(), 1);
    // Taken before the area goes, since the blocker can no longer be asked for its entity
    // afterwards.
    const Handle<Entity> circle = map.blockers[0]->entity;
    int changes = 0;
    // Counts the events. Removing an area together with the circle on it should raise a single
    // one.
    map.OnBlockersChanged.Add([&changes] { ++changes; });
    map.DestroyArea(*map.areas[0], nullptr, false);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(map.blockers.Count(), 0);
    EXPECT_FALSE(circle);  // nothing of it stays behind
}

// ---- what changes a map ---------------------------------------------------------------------------------------------

class Changes : public testing::Test {
protected:
    // The parts find each other by id and name: an obstacle by its area's id and the "tunnel" of
    // the path, the event by the full name of the obstacle, the motor by the name of its area.
    Changes()
        : match([](SmallMatch& m) {
              m.map->paths = {Track("Path", {{-100, 0, 0}, {-50, 0, 0}, {100, 0, 0}},
                                    [](PathModel& p) {
                                        p.points[0].id = "tunnel";
                                        p.points[0].quorbsInvulnerable = p.points[1].quorbsInvulnerable = true;
                                        p.points[1].id = "tunnel";
                                    }),
                              Track("Detour", {{-100, 9, 0}, {100, 9, 0}}, [](PathModel& p) { p.isActive = false; })};
              m.map->spawner =
                  Make<PathSpawnerModel>("", [](auto& s) { s.forwardSplitter = Junction({"Path", "Detour"}); });
              m.map->areas = {
                  Ground("land", AreaType::land, kField),
                  Ground("rock", AreaType::unplaceable, {{0, 0}, {20, 20}},
                         [](AreaModel& a) { a.id = 1, a.height = 1; }),
                  Ground("pond", AreaType::unplaceable, {{50, 0}, {70, 20}},
                         [](AreaModel& a) { a.id = 2, a.height = 1; }),
                  Ground("lever", AreaType::unplaceable, {{0, 50}, {20, 70}}, [](AreaModel& a) { a.height = 1; })};
              // If destroy is set, the area goes and the land under it counts again. If not, the
              // area stays and takes on the given type.
              const auto obstacle = [](Text name, int area, bool destroy, AreaType type) {
                  return Make<RemoveableModel>(name, [&](RemoveableModel& r) {
                      r.objecName = name;
                      r.isActive = true;
                      r.removealCost = 100;
                      r.destroyArea = destroy;
                      r.defaultType = type;
                      r.ids.Add(area);
                      r.modPathId = "tunnel";
                      r.modPathQuorbInvulnerability = false;
                  });
              };
              m.map->removeables = {obstacle("Rock", 1, true, AreaType::land),
                                    obstacle("Pond", 2, false, AreaType::water)};
              // When the rock is gone, the detour opens.
              m.map->mapEvents = {Make<MapEventModel>("Rock", [](MapEventModel& e) {
                  e.oneTimeEvent = true;
                  e.triggers = {
                      Make<RemoveableSoldTriggerModel>("t", [](auto& t) { t.removableName = "RemoveableModel_Rock"; })};
                  e.actions = {
                      Make<PathActiveActionModel>("a", [](auto& a) { a.setActiveToo = true, a.pathName = "Detour"; })};
              })};
              // The duration is half a second, 30 ticks of round time.
              m.map->gizmos = {Make<MapGizmoModel>("Motor", [](MapGizmoModel& g) {
                  g.areaName = "lever";
                  g.behaviors = {Make<WorkshopReverseMotorModel>("Motor", [](auto& b) {
                      b.duration = 0.5f;
                      b.firstUseCost = 10;
                      b.roundCost = 100;
                      b.roundsPerCostTier = 5;
                      b.costPerTimesUsed = 50;
                      b.globalMapSpeedSet = -2;
                  })};
              })};
          }),
          map(*match.sim.map) {
        // Enough for one obstacle at 100 and a few starts of the motor.
        match.sim.SetCash(200, -1);
    }

    // Looks at the path in the running match, not at its definition.
    bool IsTunnelSafe() { return match.PathAt(0).segments[0].quorbsInvulnerable; }
    // Counts among the obstacles that are left. Once the rock is sold, 0 is the pond.
    Removeable& Obstacle(int i) { return *map.GetRemoveableObjects()[i]; }
    SmallMatch match;
    Map& map;
};

TEST_F(Changes, ObstaclesAreSoldWithWhatHangsOnThem) {
    EXPECT_EQ(map.GetSelection({10, 5}, 5), &Obstacle(0));
    EXPECT_EQ(map.GetSelection({10, 60}, 5), map.gizmos[0]);
    EXPECT_EQ(map.GetSelection({10, -60}, 5), nullptr);
    EXPECT_TRUE(IsTunnelSafe());
    // A handle, as the obstacle is gone after the sale.
    const Handle<Entity> rock = Obstacle(0).entity;
    EXPECT_TRUE(map.SellRemoveable(Obstacle(0), false, -1));
    EXPECT_FALSE(rock);
    // The price of 100 is taken from the 200.
    EXPECT_EQ(match.sim.GetCash(-1), 100);
    EXPECT_FALSE(IsTunnelSafe());
    EXPECT_EQ(map.GetAreaAt({10, 5}), AreaType::land);
    // Nobody opened the detour directly. The sale set off the map event that did it.
    EXPECT_TRUE(match.PathAt(1).isActive);

    // One short of the price, so the sale is refused and the pond stays.
    match.sim.SetCash(99, -1);
    EXPECT_FALSE(map.SellRemoveable(Obstacle(0), false, -1));
    // With true the obstacle goes without payment, and the 99 are untouched.
    EXPECT_TRUE(map.SellRemoveable(Obstacle(0), true, -1));
    EXPECT_EQ(match.sim.GetCash(-1), 99);
    // The pond's area was kept and has turned into water.
    EXPECT_EQ(map.GetAreaAt({60, 10}), AreaType::water);
}

// A match that is started over plays on the same definitions.
TEST_F(Changes, LeaveTheDefinitionsAlone) {
    map.SellRemoveable(Obstacle(0), true, -1);
    map.gizmos[0]->OnInteract(-1);
    EXPECT_EQ(map.mapWideQuorbSpeed, -2);
    // Built on the same game and map after both have been changed in play. Each value checked
    // below would be wrong if the first match had written to the definitions.
    Simulation again;
    again.Initialise(*match.game, 1, 0);
    again.InitialiseMap(*match.map);
    EXPECT_EQ(again.map->mapWideQuorbSpeed, 1);
    EXPECT_TRUE(again.map->pathManager->paths[0]->segments[0].quorbsInvulnerable);
    EXPECT_FALSE(again.map->pathManager->paths[1]->isActive);
}

TEST_F(Changes, MachinesRunWhileRoundsDo) {
    MapGizmo& motor = *map.gizmos[0];
    EXPECT_EQ(motor.GetDisplayMessage().textKey, "Reverse Motor Cost");
    EXPECT_EQ(motor.GetDisplayMessage().value, 10);
    motor.OnInteract(-1);
    // The first use has a price of its own, 10 out of the 200.
    EXPECT_EQ(match.sim.GetCash(-1), 190);
    EXPECT_EQ(motor.GetDisplayMessage().textKey, "Machine Time Remaining");
    EXPECT_EQ(motor.GetDisplayMessage().value, 1);  // half a second, rounded up
    EXPECT_FALSE(motor.IsInteractable());
    // More ticks than the machine's duration, but without a round its clock stands still.
    match.Run(40);
    EXPECT_EQ(map.mapWideQuorbSpeed, -2);  // no round, no time
    // The round's clock is moved by hand. At 29 the machine still runs, at 30 its half second is
    // over and the speed is normal again.
    match.sim.roundTime.elapsed = 29;
    match.Run();
    EXPECT_EQ(map.mapWideQuorbSpeed, -2);
    match.sim.roundTime.elapsed = 30;
    match.Run();
    EXPECT_EQ(map.mapWideQuorbSpeed, 1);
    // One use so far adds 50, and the first rounds cost one tier of 100.
    EXPECT_EQ(motor.GetActivateCost(), 50 + 100);
    map.spawner->SetRound(12);
    // Five rounds make a tier, so round 12 lies in the third: 50 + 300 = 350.
    EXPECT_EQ(motor.GetActivateCost(), 50 + 100 * 3);
}

TEST_F(Changes, ComeBackWithTheSavedMatch) {
    map.SellRemoveable(Obstacle(0), true, -1);
    map.gizmos[0]->OnInteract(-1);
    MapSaveData save;
    map.GetSaveData(save);
    EXPECT_THAT(save.activeRemoveablesByName, ElementsAre(Text("Pond")));
    // The save records that the trigger has fired, so the event does not have to happen again.
    EXPECT_TRUE(save.mapEventSaveData.Find("Rock")->triggerSaveData.Find("RemoveableSoldTriggerModel1")->bool1);

    Simulation again;
    again.Initialise(*match.game, 1, 0);
    again.InitialiseMap(*match.map);
    // The new map is set up in full first, and the save is then laid over it: the rock is removed,
    // the detour opened, the motor set running.
    again.map->SetSaveData(save);
    EXPECT_EQ(again.map->GetRemoveableObjects().size(), 1u);
    EXPECT_TRUE(again.map->pathManager->paths[1]->isActive);
    EXPECT_EQ(again.map->mapWideQuorbSpeed, -2);
    MapSaveData second;
    again.map->GetSaveData(second);
    EXPECT_EQ(second.gizmoSaveData[0].data[0].int1, 1);  // restoring is no use of the machine
    // No round time has passed, so all 30 ticks are still left.
    EXPECT_EQ(second.gizmoSaveData[0].data[0].int2, 30);
}

TEST(MapEvents, OfARestoredMatchMakeTheirGroundOnceAndKeepTheTowersOnIt) {
    SmallMatch match([](SmallMatch& m) {
        m.map->areas = {Ground("land", AreaType::land, kField),
                        Ground("pond", AreaType::water, {{0, 0}, {90, 40}}, [](AreaModel& a) { a.isDisabled = true; })};
        m.map->mapEvents = {Make<MapEventModel>("Rain", [&](MapEventModel& e) {
            e.oneTimeEvent = true;
            e.triggers = {Make<AfterRoundTriggerModel>("t", [](auto& t) { t.round = 2; })};
            e.actions = {Make<CreateAreaActionModel>("a", [&](auto& a) { a.areaName = m.map->areas[1]->name; })};
        })};
    });
    Map& map = *match.sim.map;
    // The clock and round of a match restored late, well past the round the event waits for.
    match.sim.time.elapsed = 900;
    map.spawner->SetRound(5);
    // Even with nothing in the save the round alone brings the pond, and just once: land and pond
    // make two areas.
    map.SetSaveData({});
    EXPECT_EQ(map.areas.Count(), 2);

    // The one stood there before the rain, the other came for the water.
    const Ref<TowerModel> onLand = TowerType({"land"}), onWater = TowerType({"water"});
    // Stand dates both towers at 900, so their real dates are set by hand afterwards.
    Tower &hut = Stand(match, *onLand, {20, 20, 0}), &boat = Stand(match, *onWater, {70, 20, 0});
    hut.createdAt = 100;
    boat.createdAt = 500;
    // Dated at 900 the pond would be younger than both towers and would not count for the boat.
    // Its date has to fall between the two, so that the hut keeps its land and the boat has its
    // water.
    map.DateRestoredAreas();
    EXPECT_TRUE(map.CanPlace({20, 20}, *onLand, &hut));
    EXPECT_TRUE(map.CanPlace({70, 20}, *onWater, &boat));
}

TEST(MapEvents, WaitForTheirRoundsAndForAllTriggers) {
    const auto after = [](int round) { return Make<AfterRoundTriggerModel>("t", [&](auto& t) { t.round = round; }); };
    // The text names both the event and the path it opens.
    const auto event = [&](bool once, bool all, Text path) {
        return Make<MapEventModel>(path, [&](MapEventModel& e) {
            e.oneTimeEvent = once;
            e.allTriggersRequired = all;
            // Conditions for two different rounds. One event waits for both, the other is content
            // with either.
            e.triggers = {after(2), after(4)};
            e.actions = {Make<PathActiveActionModel>("a", [&](auto& a) { a.setActiveToo = true, a.pathName = path; })};
        });
    };
    SmallMatch match([&](SmallMatch& m) {
        const std::vector<Vector3> points{{0, 0, 0}, {50, 0, 0}};
        m.map->paths = {Track("all", points), Track("any", points)};
        m.map->mapEvents = {event(true, true, "all"), event(false, false, "any")};
    });
    Spawner& spawner = *match.sim.map->spawner;
    std::string opened;
    for (int round = 0; round < 6; ++round) {
        // Closed again before every round, so an open path shows that the event ran in this very
        // round.
        match.PathAt(0).isActive = match.PathAt(1).isActive = false;
        spawner.SetRound(round);
        // Raised by hand, as no units are sent and no round is really played.
        spawner.OnRoundEnd.Raise();
        opened += match.PathAt(0).isActive ? "A" : "";
        opened += match.PathAt(1).isActive ? "a" : "";
        opened += ' ';
    }
    // Rounds count from 1 in the definition. The repeated event answers every later round too.
    EXPECT_EQ(opened, " a a Aa a a ");
}

TEST(MapEvents, ChangeGroundAndObstaclesBeforeAUnitOfTheirKindComes) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Small"), Unit("Large", [](QuorbModel& unit) { unit.tags = {"Rozus"}; })});
        m.map->areas = {Ground("land", AreaType::land, kField), Ground("pond", AreaType::water, {{0, 20}, {40, 60}})};
        // The price is far out of reach, so the gate can go only because the event takes no
        // payment.
        m.map->removeables = {Make<RemoveableModel>("Gate", [](auto& r) { r.removealCost = 99999; }),
                              Make<RemoveableModel>("Chest", [](auto& r) { r.isActive = false; })};
        // Read from the definitions, since these full names are what actions and triggers compare.
        const Text gate = m.map->removeables[0]->name, chest = m.map->removeables[1]->name;
        m.map->mapEvents = {
            Make<MapEventModel>(
                "Break",
                [&](MapEventModel& e) {
                    e.triggers = {Make<PreQuorbSpawnTriggerModel>("t", [](auto& t) { t.quorbTag = "Rozus"; })};
                    e.actions = {
                        Make<SellRemoveableActionModel>("a", [&](auto& a) { a.removeableName = gate; }),
                        Make<DestroyAreaActionModel>("b", [&](auto& a) { a.areaName = m.map->areas[1]->name; })};
                }),
            Make<MapEventModel>("Behind", [&](MapEventModel& e) {
                // Set off by the other event, so one unit starts a chain: the gate goes, and the
                // chest behind it becomes active.
                e.triggers = {Make<RemoveableSoldTriggerModel>("t", [&](auto& t) { t.removableName = gate; })};
                e.actions = {Make<RemovableActiveActionModel>(
                    "a", [&](auto& a) { a.removeableName = chest, a.setActiveToo = true; })};
            })};
    });
    const Map& map = *match.sim.map;
    // This unit does not have the tag, so both obstacles stay. The inactive chest is counted as
    // well.
    match.Rounds().Emit(match.game->GetQuorb("Small"), 0, 0);
    EXPECT_EQ(map.GetRemoveableObjects().size(), 2u);
    for (int again = 0; again < 2; ++again) {  // the second finds nothing left to do
        match.Rounds().Emit(match.game->GetQuorb("Large"), 0, 0);
        ASSERT_EQ(map.GetRemoveableObjects().size(), 1u);
        EXPECT_TRUE(map.GetRemoveableObjects()[0]->isActive);
        // The pond has been destroyed, and the land beneath it counts.
        EXPECT_EQ(map.GetAreaAt({20, 40}), AreaType::land);
    }
}

TEST(MapMachines, SendUnitsTheLongWayWhileTheyRun) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        m.map->paths = {Track("short", {{0, 0, 0}, {50, 0, 0}}),
                        Track("long", {{0, 0, 0}, {90, 0, 0}}, [](PathModel& p) { p.isActive = false; })};
        m.map->gizmos = {Make<MapGizmoModel>("Core", [](MapGizmoModel& g) {
            g.behaviors = {Make<WorkshopPowerCoreModel>("Core", [](auto& b) {
                // 10.5 seconds are 630 ticks.
                b.duration = 10.5f;
                b.normalPathNames = {"short"};
                b.extendedPathNames = {"long"};
            })};
        })};
    });
    // In sandbox the machine's time passes without a started round, unlike that of the motor
    // above.
    match.sim.SetSandbox(true);
    MapGizmo& core = *match.sim.map->gizmos[0];
    // Sends a unit and tells which path it was given.
    const auto way = [&] { return match.Rounds().Emit(match.game->GetQuorb("Unit"), 0, 0)->path->def->pathId; };
    core.OnInteract(-1);
    match.Run(29);
    // Parts of a second are rounded up: 601 ticks are a little over 10 seconds and show as 11. One
    // tick later exactly 10 are left.
    EXPECT_EQ(core.GetDisplayMessage().value, 11);  // 601 of 630 ticks are left
    match.Run();
    EXPECT_EQ(core.GetDisplayMessage().value, 10);
    // 29 + 1 + 599 = 629 ticks, so the machine is in its last one and units still take the long
    // way.
    match.Run(599);
    EXPECT_EQ(way(), "long");
    match.Run();
    EXPECT_EQ(way(), "short");
}

}  // namespace
}  // namespace simulation
