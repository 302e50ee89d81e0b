// The maps of content/, played with a few made-up units and towers.

#include <set>

#include "engine/objects/VistaHelpers.h"
#include "maps/MapCheck.h"
#include "maps/TestMap.h"
#include "models/game/Difficulty.h"
#include "models/game/SaveData.h"
#include "models/mods/GameModeModModels.h"
#include "models/towers/FootprintModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/show/RangeMesh.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"
#include "util/Constants.h"

namespace maps {
namespace {

using models::AreaType;
using simulation::SmallMatch;

// Opens a map by id, puts a match on it and lets tests place towers, sell obstacles and send
// units. The destructor also fails any test during which an error was logged; its message is built
// only on failure, so front() is not called on an empty log.
struct ShippedMapsTest : testing::Test {
    ~ShippedMapsTest() override { EXPECT_EQ(log.Count(util::LogLevel::Error), 0) << log.Entries().front().message; }

    // Starts afresh: the old match goes before the map it plays on. The only round is empty, so
    // units come from the tests alone. For reverse play the map is hung below the game model
    // first, because the mutation is given nothing but the game.
    void Open(Text id, bool inReverse = false) {
        match.reset();
        loader.ClearMap();
        match.emplace([&](SmallMatch& m) {
            m.map = loader.LoadNow(id);
            m.SetUnits({simulation::Unit("Small"), simulation::Unit("Snail", [](models::QuorbModel& unit) {
                            unit.isRozu = true;
                            unit.tags = {"Rozus"};
                        })});
            m.SetRounds({{}});
            if (!inReverse) return;
            m.game->AddChildDependant(m.map.Get());
            models::Make<models::ReverseModel>("")->MutateGame(*m.game, *m.game);
        });
    }
    // As a saved match comes back.
    void Reopen() {
        // The save must be taken before Open, which throws the match away. The map always comes
        // back forwards, even if it was opened in reverse.
        const auto save = Saved();
        Open(loader.currentMapName);
        Ground().SetSaveData(save);
    }
    models::MapSaveData Saved() {
        models::MapSaveData save;
        Ground().GetSaveData(save);
        return save;
    }

    simulation::Map& Ground() { return *match->sim.map; }
    // Asks the rules about a tower made up for the question; nothing is placed.
    bool CanPlace(Vector2 at, float radius = 6, AreaType type = AreaType::land) {
        return Ground().CanPlace(at, *simulation::TowerOf("Any", [&](models::TowerModel& m) {
                                     m.radius = radius;
                                     m.areaTypes = {type};
                                 }));
    }
    // Looks an obstacle up by its objecName. An unknown name counts as a failure but does not end
    // the test.
    void Sell(Text name) {
        for (simulation::Removeable* obstacle : Ground().GetRemoveableObjects()) {
            if (obstacle->Definition().objecName == name) return (void)Ground().SellRemoveable(*obstacle, true, -1);
        }
        ADD_FAILURE() << "there is no " << name.View();
    }
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) stage.RunFrame();
    }
    // Waits 200 frames so that fades and animations can end, then looks at the object's own active
    // flag and alpha. The path starts below Layout and must exist.
    bool Shows(std::string_view path) {
        RunFrames(200);
        const Object* object = loader.currentMap->FindChild("Layout/" + std::string(path));
        return object->IsActive() && object->GetPose().alpha > 0;
    }

    // The names of the paths taken, each followed by a space, and the number of ticks spent on the
    // map.
    struct Walk {
        std::string paths;
        int length = 0;  // on the map
    };
    // It makes one unit a tick.
    Walk Send(Text kind = "Small", int round = 1, int number = 0) {
        // The unit can be gone after any tick, so it is kept by handle and asked for anew each
        // time.
        const simulation::Handle<simulation::Quorb> unit(
            match->Rounds().Emit(match->game->GetQuorb(kind), round, number));
        Walk walk;
        Vector3 last = unit.Get()->Position();
        // The path starts as null, so the first one is written down too. The limit of 2000 ends
        // the walk of a unit that never leaves the map.
        for (const simulation::Path* path = nullptr; unit.Get() && !unit.Get()->IsDestroyed() && walk.length < 2000;
             match->Run()) {
            if (std::exchange(path, unit.Get()->path) != unit.Get()->path)
                walk.paths += std::string(path->def->pathId.View()) + ' ';
            const Vector3 at = unit.Get()->Position();
            // Compares with the position one tick ago and stores the new one in the same step.
            // Even where paths meet, a unit may not move 2 or more in a tick.
            EXPECT_LT(at.Distance(std::exchange(last, at)), 2) << "a jump on " << walk.paths;
            // The bool adds 1 on the map and 0 off it, so stretches outside do not count.
            walk.length += simulation::Map::IsPointOnMap(at);
        }
        return walk;
    }

    // Members die in reverse order: the match goes before the loader, and both before the stage,
    // the device and the loop.
    async::Loop loop{{.virtualClock = true}};
    engine::NullDevice device;
    // As the tools have it: without what only the display knows.
    engine::Stage stage{
        {.documents = "content", .assets = &engine::BuiltAssets(), .device = &device, .skipsUnknownClasses = true}};
    util::CapturedLog log;
    MapLoader loader{MapSet::FindOrLoad()};
    std::optional<SmallMatch> match;
};

TEST_F(ShippedMapsTest, PassTheCheck) {
    engine::xml::Faults faults;
    CheckMaps(faults);
    EXPECT_THAT(faults.Lines(), testing::IsEmpty());
}

TEST_F(ShippedMapsTest, AreAboutAsLongAsTheirGroupBothWays) {
    for (const MapDetails* details : MapSet::FindOrLoad().Maps()) {
        SCOPED_TRACE(details->id.View());
        int lengths[2];
        for (const bool inReverse : {false, true}) {
            Open(details->id, inReverse);
            // At speed 1 a tick is one unit of length, which lets the count of ticks stand for the
            // length of the way.
            match->sim.map->mapWideQuorbSpeed = 1;
            lengths[inReverse] = Send().length;
        }
        // A rating of 3, for example, asks for 300, so 225 to 375 will do.
        EXPECT_NEAR(lengths[0], 600 - 100 * match->map->difficulty->difficultyRating, 75);
        EXPECT_NEAR(lengths[0], lengths[1], 10);
    }
}

TEST_F(ShippedMapsTest, EveryDivisionGivesEachPlaceToOnePlayer) {
    for (const char* division : {"HORIZONTAL", "VERTICAL", "DIAGONAL_LR", "DIAGONAL_RL", "FREE_FOR_ALL"}) {
        const Ref<models::MapModel> map = loader.LoadNow("Workshop", division);
        for (const models::CoopAreaLayoutModel* layout : map->coopAreaLayouts) {
            const auto& areas = layout->areaModels;
            // Four places near the corners and one close to the middle but off both axes. A count
            // of exactly 1 rules out gaps as well as overlaps.
            for (const Vector2 at :
                 {Vector2(-149, -110.3f), {149, -115.3f}, {149, 110.3f}, {-149, 115.3f}, {3, 1.1f}}) {
                const auto hasIt = [&](const auto* area) { return area->polygon->IsPointInside(at); };
                EXPECT_EQ(std::count_if(areas.begin(), areas.end(), hasIt), 1) << division;
            }
            for (const models::CoopAreaModel* area : areas) {
                std::vector<Ref<util::Polygon>> triangles;  // its overlay, which needs the corners in the right order
                area->polygon->TriangulatePolygon(triangles);
                // A polygon of n corners splits into n - 2 triangles, so a rectangle gives 2.
                EXPECT_EQ(triangles.size(), area->polygon->points.size() - 2) << division;
                EXPECT_TRUE(area->polygon->IsPointInside(area->marker)) << division;
            }
        }
        loader.ClearMap();
    }
}

TEST_F(ShippedMapsTest, WhatIsPaintedIsWhatTheRulesSee) {
    Open("TownCentre");
    // Dividing by the scale gives a radius that comes to 19 once the scale is applied.
    EXPECT_TRUE(CanPlace({-24, 30}, 19 / util::Constants::towerPlaceOverlapRadiusScale));  // for the tutorial
    EXPECT_FALSE(CanPlace({-57, 13.5f}) || CanPlace({21, -66}) || CanPlace({104, 66}));    // road, hall, pond
    EXPECT_TRUE(CanPlace({104, 66}, 6, AreaType::water));
    // The line runs from x = -20 to 62 at y = -66, so the hall at (21, -66) lies halfway along it.
    EXPECT_FALSE(Ground().IsTargetLineClear({-20, -66, 7}, {62, -66, 20}));
    // Taken beside the hall, where the view is blocked. The sum stops being finite if either
    // coordinate does, so one test covers both.
    for (const Vector3 corner :
         simulation::RangeMesh::GetMeshStatically(match->sim, {-20, -66, 7}, 90, false).verticies)
        ASSERT_TRUE(std::isfinite(corner.x + corner.y));

    Open("Peninsula");
    // The spot is tight: a radius of 6 fits and 7 does not.
    EXPECT_TRUE(CanPlace({-38, -76}) && !CanPlace({-38, -76}, 7) && !CanPlace({20, 70}));

    Open("DevaVorod");
    EXPECT_FALSE(CanPlace({-25, 28}, 1) || CanPlace({-42, -42}));  // where the road crosses itself; a tree
    Sell("AppleTree1");
    // This looks at once, without Shows, whose 200 frames would outlast the fall.
    EXPECT_TRUE(loader.currentMap->FindChild("Layout/AppleTree1/Falling")->IsActive());
    EXPECT_FALSE(Shows("AppleTree1/Falling"));  // a little later
    // A tree already sold must come back as remains, with its ground free.
    Reopen();
    EXPECT_TRUE(CanPlace({-42, -42}) && !Shows("AppleTree1/Standing") && Shows("AppleTree1/Remains"));
}

TEST_F(ShippedMapsTest, CoveredStretchesShelterUnits) {
    // Looks for a sheltering segment within 5 of x on the first path. It reads the segments on
    // each call, so it sees what a sale changes.
    const auto shelters = [&](float x) {
        return std::ranges::any_of(match->PathAt(0).segments, [x](const simulation::PathSegment& segment) {
            return segment.quorbsInvulnerable && std::abs(segment.point.x - x) < 5;
        });
    };
    Open("MillPond");
    // The covered stretch lies at -6; the open places are 36 to either side. The next map is
    // probed the same way around -78.
    EXPECT_TRUE(shelters(-6) && !shelters(-42) && !shelters(30));
    Open("FrostCellar");
    EXPECT_TRUE(shelters(-78) && !shelters(-114) && !shelters(-42));
    Sell("Roof");
    EXPECT_FALSE(shelters(-78));
}

TEST_F(ShippedMapsTest, UnitsTakeTheWaysThatAreOpen) {
    Open("Workshop");
    EXPECT_EQ(Send().paths, "Feed Short Out ");
    match->sim.SetCash(1000, -1);
    Ground().gizmos[0]->OnInteract(-1);
    EXPECT_EQ(Send().paths, "Feed Long Out ");

    Open("Hedgerows");
    // Three units, so that each of up to three ways can have its turn. The set sorts the ways and
    // drops repeats, so it does not matter which came first.
    const auto ways = [&] { return std::set{Send().paths, Send().paths, Send().paths}; };
    EXPECT_THAT(ways(), ElementsAre("Lane North Out ", "Lane South Out "));
    // Briar stands between these two points; the same line must be clear after the sale.
    EXPECT_FALSE(Ground().IsTargetLineClear({-30, 6, 7}, {30, 6, 20}));
    Sell("Briar");
    EXPECT_THAT(ways(), testing::Contains("Lane ShortCut Out "));
    EXPECT_TRUE(Ground().IsTargetLineClear({-30, 6, 7}, {30, 6, 20}));

    Open("SnailGate");
    EXPECT_TRUE(Send().paths == "Path " && Shows("WeakWall/Standing"));
    // The order matters: the snail has to walk through before the wall can be down. Small units
    // keep to Path even then, as the lines after Reopen show.
    EXPECT_TRUE(Send("Snail").paths == "SnailTrail " && !Shows("WeakWall/Standing"));
    Reopen();
    EXPECT_TRUE(!Shows("WeakWall/Standing") && Send().paths == "Path " && Send("Snail").paths == "SnailTrail ");

    Open("Terraces");
    // The unit's number picks west or east, and the next round swaps inner and outer.
    EXPECT_EQ(Send("Small", 2, 0).paths + Send("Small", 2, 1).paths, "InnerWest OuterEast ");
    EXPECT_EQ(Send("Small", 3, 0).paths + Send("Small", 3, 1).paths, "OuterWest InnerEast ");
}

TEST_F(ShippedMapsTest, TheMotorCarriesUnitsBackThroughAJunction) {
    Open("Workshop");
    match->sim.SetCash(1000, -1);
    const simulation::Quorb& unit = match->Put(match->game->GetQuorb("Small"), 10, 3);
    ASSERT_EQ(unit.path->def->pathId, "Out");
    Ground().gizmos[1]->OnInteract(-1);
    match->Run(60);
    EXPECT_EQ(unit.path->def->pathId, "Short");
    // The unit starts 10 along Out. Of the 60 ticks, 10 take it back to the junction at x = 44 and
    // 50 carry it on along Short, to -6.
    EXPECT_NEAR(unit.Position().x, 44 - 50, 1);
}

TEST_F(ShippedMapsTest, SignsPointTheWayFromTheStart) {
    for (const bool inReverse : {false, true}) {
        Open("Terraces", inReverse);
        RunFrames(2);
        EXPECT_EQ(engine::VistaHelpers::FindObject(*loader.currentMap, "WestSign")->GetPose().turn.z,
                  inReverse ? 180 : 0);
    }
}

TEST_F(ShippedMapsTest, TheMeadowFloodsAndDrains) {
    const Vector2 edge{-44, 10}, middle{0, 3};
    Open("SluiceMeadow");
    EXPECT_NE(Send("Small", 1).paths, Send("Small", 2).paths);
    // The edge and the middle change apart: at 20 both are flooded, and at 45 the edge is dry
    // again while the middle stays wet.
    const struct {
        int round;
        AreaType atEdge, inMiddle;
    } cases[] = {{19, AreaType::land, AreaType::land},
                 {20, AreaType::water, AreaType::water},
                 {45, AreaType::land, AreaType::water}};
    for (const auto& [round, atEdge, inMiddle] : cases) {
        SCOPED_TRACE(round);
        match->Rounds().SetRound(round - 1);  // it counts from 0
        // Looks once at the running match and once after a restore, which must give the same
        // ground and pictures. The next case goes on from the restored match.
        for (const bool isRestored : {false, true}) {
            if (isRestored) Reopen();
            EXPECT_TRUE(CanPlace(edge, 6, atEdge) && CanPlace(middle, 6, inMiddle));
            EXPECT_EQ(Shows("LakePicture"), round == 20);
            EXPECT_EQ(Shows("PuddlePicture"), round == 45);
        }
    }
    loader.ResetMap();
    EXPECT_FALSE(Shows("PuddlePicture"));

    Open("SluiceMeadow");
    match->Rounds();
    // Starting at 31 skips the rounds in which the flood comes, yet the ground must be as after 20
    // and before 45. The difficulty has to be in the list before it is asked for by id.
    match->game->difficultyModels = {
        models::Make<models::DifficultyModel>("", [](auto& m) { m.id = "Late", m.startRound = 31; })};
    match->sim.InitialiseDifficulty("Late");
    EXPECT_TRUE(CanPlace(middle, 6, AreaType::water) && Shows("LakePicture"));
}

TEST_F(ShippedMapsTest, BarrelsComeAndStayAwayOnceSold) {
    // The line passes through (15, 5), where the barrels will stand.
    const auto blocks = [&] { return !Ground().IsTargetLineClear({-5, 5, 7}, {35, 5, 20}); };
    Open("FrostCellar");
    EXPECT_FALSE(blocks() || Shows("Barrels1/Delivery1/Load1"));
    const Vector2 lake{-85, 60};
    match->Place(*simulation::TowerOf("Raft",
                                      [](models::TowerModel& m) {
                                          // Gives the raft a square of 18 by 18 on which the Dart
                                          // can stand in the middle of the lake.
                                          m.behaviors = {models::Make<models::AddMakeshiftAreaModel>("", [](auto& a) {
                                              a.points = {{-9, -9, 0}, {9, -9, 0}, {9, 9, 0}, {-9, 9, 0}};
                                          })};
                                      }),
                 lake);
    match->Run();
    const simulation::Tower& onRaft = match->Place(*simulation::TowerOf("Dart"), lake);
    match->Rounds().SetRound(15);
    // The coming of the barrels must not disturb a tower that stands on another tower's area.
    EXPECT_EQ(Ground().GetSelection(lake, 1), &onRaft);
    Reopen();
    EXPECT_TRUE(blocks() && Shows("Barrels1/Delivery1/Load1") && Ground().GetSelection({15, 5}, 1));
    Sell("Barrels1");
    // The round that brings the barrels is long reached, but a sale must outlast the restore.
    Reopen();
    EXPECT_FALSE(blocks() || Shows("Barrels1/Delivery1/Load1"));
}

}  // namespace
}  // namespace maps
