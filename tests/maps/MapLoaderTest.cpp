/*
 * Checks that map documents written in XML become the models a match plays with: paths, splitters,
 * music, areas, removables, coop divisions and events. A test hands the stage a document, loads it
 * by map id and compares the models with what was written. Positions change on the way, from x and
 * z on the ground with y as height to x and -z with the height in z. The later tests cover loads
 * that must fail or be cleared, objects shown for holidays, and the check that lists a map's
 * faults.
 */
#include "maps/MapCheck.h"
#include "maps/TestMap.h"
#include "models/display/DisplayModels.h"

namespace maps {
namespace {

using models::AreaType;
using models::MapModel;
using MapLoaderTest = MapTest;

constexpr float kTangent = 1.7320508f;  // of the camera's tilt

TEST_F(MapLoaderTest, ABareMapGetsTheDefaults) {
    const Ref<MapModel> map = LoadMap(R"(
        <Path name="In" exitSplitter="Fork"><with.PolyLineNodes points="0,0 9,4"/></Path>
        <Path name="Out" entrySplitter="Fork" isActive="false">
          <with.PolyLineNodes points="9,4 20,4"/><LeakPoint position="12 3 4"/>
        </Path>
        <Path name="Lineless"/>
        <RozuOnlySplitter name="Fork" paths="Out In" rozuOnlyPath="true false"/>)");
    EXPECT_EQ(map->mapName, "Small");
    EXPECT_EQ(map->mapWideQuorbSpeed, 1);
    EXPECT_FALSE(map->gizmos || map->musicModel || Find("Data"));
    EXPECT_THAT(NamesOf(map->areas), ElementsAre("AreaModel_BaseArea"));
    EXPECT_EQ(map->areas[0]->type, AreaType::land);
    // In has no entrySplitter and so begins the way forwards; Out has no exitSplitter and begins
    // the way back. Lineless has neither, which puts it in both lists.
    EXPECT_THAT(NamesOf(map->spawner->forwardSplitter->paths), ElementsAre("In", "Lineless"));
    EXPECT_THAT(NamesOf(map->spawner->reverseSplitter->paths), ElementsAre("Out", "Lineless"));

    const models::PathModel &in = *map->paths[0], &out = *map->paths[1];
    EXPECT_EQ(in.points[1].point, Vector3(9, -4, 0));
    EXPECT_EQ(in.spawnPoint, Vector3::invalid);
    // From 12 3 4, x stays 12 and the height 3 moves to z. The written z of 4 gives y = -4, and
    // the height takes off another 3 / 1.732, which makes about -5.732.
    EXPECT_LT(out.leakPoint.Distance({12, -4 - 3 / kTangent, 3}), 0.001f);
    EXPECT_TRUE(in.isActive && !out.isActive && in.exitModel == out.entryModel);
    // Flags pair with paths by position: Out is listed first and takes the first flag, true.
    EXPECT_TRUE(models::As<models::RozuOnlySplitterModel>(in.exitModel)->rozuOnlyPath[0]);
    EXPECT_EQ(log.CountOf("Path has no PointSource, name:Lineless"), 1);
}

TEST_F(MapLoaderTest, MusicNeedsAllThreeTracks) {
    const std::string two = "<Map musicTrackSlow='Sounds/Chop' musicTrackMedium='Sounds/Flood' ";
    AddDocument("Small", two + "><Object name='Data'/></Map>");
    AddDocument("Hard", two + "musicTrackFast='Sounds/Crumble'><Object name='Data'/></Map>");
    MapLoader own(MapSet::FindOrLoad());
    // Two tracks out of three give no music model at all, not one with a gap.
    EXPECT_FALSE(own.LoadNow("Small")->musicModel);
    const Ref<MapModel> map = own.LoadNow("Hard");
    EXPECT_THAT(NamesOf(map->musicModel->musicTrackNames),
                ElementsAre("Sounds/Chop", "Sounds/Flood", "Sounds/Crumble"));
    // Lengths stand in the order of the names, so index 1 is the medium track, Flood.
    EXPECT_NEAR(map->musicModel->musicTrackLengths[1], 2.2f, 0.1f);
    EXPECT_EQ(map->difficulty->difficultyRating, 3);
    EXPECT_EQ(MapSet::FindOrLoad().Find("Harder")->Index, 1);
}

TEST_F(MapLoaderTest, AreasAreNumberedAndBelongToTheirRemovable) {
    const Ref<MapModel> map = LoadMap(R"(
        <BaseArea type="water"/>
        <Removeable name="Rock" modPathQuorbScale="1.5" modPathRozuScale="big" modPathQuorbInvulnerabilitySet="FALSE">
          <Area name="Pointless"/>
          <Area name="Tall" type="unplaceable" isBlocker="true" isDisabled="true" filterInTowerSizes="small, XL,">
            <with.PolyLineNodes/>
            <Object position="0 3 0"/><Object position="20 3 0"/><Object position="20 3 20"/><Object position="0 3 20"/>
          </Area>
        </Removeable>
        <Removeable name="Ghost" position="5 0 6"/>
        <Area name="Asleep" active="false"/>
        <Area name="Lifted"><with.PolyLineNodes points="1,2 9,2 9,9" height="30"/></Area>)");
    // Pointless yields no model but still uses up number 1, so Tall is 2 and Lifted is 3. Asleep
    // is inactive and takes no number.
    ASSERT_THAT(NamesOf(map->areas), ElementsAre("AreaModel_BaseArea", "AreaModel_Tall", "AreaModel_Lifted"));
    EXPECT_EQ(log.CountOf("Area has no points. Name: Pointless"), 1);
    EXPECT_EQ(map->areas[0]->type, AreaType::water);

    const models::AreaModel &tall = *map->areas[1], &lifted = *map->areas[2];
    EXPECT_TRUE(tall.id == 2 && tall.height == 3 && lifted.id == 3 && lifted.height == 30);
    // Tall gets its height of 3 from its nodes, which shifts y by 3 / 1.732. Lifted has its height
    // as an attribute of the line, and its points stay where they were written, at y = -2.
    EXPECT_NEAR(tall.polygon->points[0].y, -3 / kTangent, 0.001f);
    EXPECT_NEAR(lifted.polygon->points[0].y, -2, 0.001f);
    EXPECT_THAT(NamesOf(tall.filterInTowerSizes), ElementsAre("small", "XL"));
    // The loop below would pass on an empty list, so there must be a blocker first.
    ASSERT_GT(map->blockers.Length(), 0);
    for (const models::BlockerModel* blocker : map->blockers)
        EXPECT_TRUE(blocker->parentId == 2 && blocker->circle->position.z == 3 && blocker->isDisabled);

    const models::RemoveableModel& rock = *map->removeables[0];
    EXPECT_THAT(std::vector(rock.ids.begin(), rock.ids.end()), ElementsAre(1, 2));
    // The middle of Tall's square from 0 to 20, with its height in z; unlike the polygon's points,
    // y is not shifted by the height.
    EXPECT_EQ(rock.position, Vector3(10, -10, 3));
    EXPECT_TRUE(rock.objecName == "Rock" && rock.textKey == "Removable Cost");
    // 'big' is no number: the load goes on, and the value tests as false.
    EXPECT_TRUE(rock.modPathQuorbScale == 1.5f && !rock.modPathRozuScale);
    EXPECT_TRUE(rock.modPathQuorbInvulnerability == false && !rock.modPathRozuInvulnerability);
    // With no area to take a middle from, the object's own position counts: 5 0 6 becomes (5, -6,
    // 0).
    EXPECT_EQ(map->removeables[1]->position, Vector3(5, -6, 0));
    EXPECT_EQ(log.CountOf("Ghost: it has no area"), 1);
}

TEST_F(MapLoaderTest, AChallengeMayAskForAnotherDivision) {
    EXPECT_EQ(LoadMap("")->coopAreaLayouts[0]->areaLayoutType, models::AreaLayoutType::FREE_FOR_ALL);
    std::vector<std::string> prototypes;
    // Listening starts between the two loads, so the list holds only what loading with division B
    // announces.
    loader->Listen(Surroundings::Get().onPrototype, [&](Text id, Object&) { prototypes.emplace_back(id.View()); });
    const Ref<MapModel> map = loader->LoadNow("Small", "B");
    const models::CoopAreaModel& area = *map->coopAreaLayouts[0]->areaModels[0];
    EXPECT_EQ(area.areaIndex, 2);
    EXPECT_EQ(area.marker, Vector2(8, -9));
    EXPECT_THAT(area.polygon->points, ElementsAre(Vector2(5, -7), Vector2(3, -4), Vector2(1, -2)));
    const models::CoopAreaWhiteLineModel& line = *map->coopAreaLayouts[0]->whitelineModels[0];
    EXPECT_EQ(line.position, Vector2(1, -2));
    EXPECT_NEAR(line.rotation, 90, 0.01f);
    EXPECT_EQ(line.display->display, "MapSet:coopLayouts/B/Four/Line");
    EXPECT_THAT(prototypes, ElementsAre("MapSet:coopLayouts/B/Four/Line"));
}

TEST_F(MapLoaderTest, EventsNameTheirPartsAndKeepNoVisualThatDies) {
    AddDocument("Small", R"(<Map>
        <Object name="Data">
          <MapEvent name="Change" triggers="Late Off Sold" actions="Open" vistaActions="Doomed Living"/>
          <AfterRoundTrigger name="Late" round="7"/>
          <MapTrigger name="Off"/>
          <RemoveableSoldTrigger name="Sold" removeable="Handle"/>
          <CreateAreaAction name="Open" area="Field"/>
          <PlayAnimationAction name="Doomed"/>
        </Object>
        <PlayAnimationAction name="Living"/>
        <Removeable name="Handle" removeableObject="Shed"><Area name="Field"><with.PolyLineNodes points="0,0 1,0 1,1"/></Area></Removeable>
        <HideObjectOnRemoveableSold name="Shed"/></Map>)");
    // This replaces the fixture's loader, so the ResetMap further down reaches the loader that
    // holds this map.
    const Ref<MapModel> map = loader.emplace(MapSet::FindOrLoad()).LoadNow("Small");
    ASSERT_THAT(NamesOf(map->mapEvents), ElementsAre("MapEventModel_Change", "MapEventModel_Shed"));
    const models::MapEventModel &change = *map->mapEvents[0], &sale = *map->mapEvents[1];
    // Off is a plain MapTrigger and yields no model, which leaves Late at index 0 and Sold at 1.
    ASSERT_EQ(change.triggers.Length(), 2);
    // Doomed sits below Data and is dropped; Living sits outside it and stays.
    EXPECT_EQ(change.vistaActions.size(), 1u);
    EXPECT_EQ(models::As<models::CreateAreaActionModel>(change.actions[0])->areaName, map->areas[1]->name);
    // Handle points to Shed through removeableObject, so its model is named after Shed. The
    // written trigger and the one that HideObjectOnRemoveableSold makes must both use that name.
    for (models::MapTriggerModel* trigger : {change.triggers[1], sale.triggers[0]})
        EXPECT_EQ(models::As<models::RemoveableSoldTriggerModel>(trigger)->removableName, "RemoveableModel_Shed");
    EXPECT_TRUE(sale.oneTimeEvent && sale.saveId == map->removeables[0]->objecName);

    // It hides its own object, and a restart finds it all the same.
    sale.PerformActions();
    EXPECT_FALSE(Find("Shed")->IsActive());
    loader->ResetMap();
    EXPECT_TRUE(Find("Shed")->IsActive());
}

TEST_F(MapLoaderTest, AFaultyMapRejectsTheLoadAndLeavesNothing) {
    // The first four cases fail by what is asked for, whatever Small contains. Data must be a
    // direct child of Map, so a grandchild of that name is not enough. In the last three the
    // faulty element is itself called Data, which gets the load past that rule and on to the fault
    // meant.
    const struct {
        const char *map, *division, *document, *message;
    } cases[] = {
        {"../Small", "DEFAULT", "", "there is no map '../Small'"},
        {"Odd", "DEFAULT", "", "there is no difficulty 'Tricky'"},
        {"Small", "C", "", "there is no division 'C'"},
        {"Hard", "DEFAULT", "", "there is no scene 'Hard'"},
        {"Small", "DEFAULT", "<Object/>", "its scene has no Map"},
        {"Small", "DEFAULT", "<Map><Object><Object name='Data'/></Object></Map>", "a map needs a child named Data"},
        {"Small", "DEFAULT", "<Map><MapEvent name='Data'/></Map>", "maps/Small.xml:1: Data: an event needs a trigger"},
        {"Small", "DEFAULT", "<Map><MapGizmo name='Data'/></Map>", "a gizmo needs an area"},
        {"Small", "DEFAULT", "<Map><CreateAreaAction name='Data' area='None'/></Map>", "CreateAreaAction.area"},
    };
    MapLoader own(MapSet::FindOrLoad());
    for (const auto& [map, division, document, message] : cases) {
        AddDocument("Small", document);
        const auto load = own.Load(map, division);
        RunFrames();
        ASSERT_TRUE(load.IsRejected()) << message;
        EXPECT_THAT(async::MessageOf(load.Error()), HasSubstr(message));
        // A rejected load must leave neither a scene on the stage nor a current map in the loader.
        EXPECT_FALSE(stage.FindScene("Small") || own.currentMap) << message;
    }
}

TEST_F(MapLoaderTest, ClearingTakesTheSceneAwayOrStopsItsLoad) {
    Write("");
    MapLoader own(MapSet::FindOrLoad());
    // After 1 frame the load has finished and ClearMap removes its scene. After 0 frames ClearMap
    // comes first, and the load must stay unresolved even when two more frames have run.
    for (const int frames : {1, 0}) {
        const auto load = own.Load("Small");
        load.IgnoreErrors();
        RunFrames(frames);
        own.ClearMap();
        RunFrames(2);
        EXPECT_EQ(load.IsResolved(), frames == 1);
        EXPECT_FALSE(stage.FindScene("Small"));
    }
}

TEST_F(MapLoaderTest, HolidaysDressTheMap) {
    const std::string skins = R"(
        <EnableEventObjects name="Winter" eventNames="Halloween Christmas"><Object name="objects" active="false"/></EnableEventObjects>
        <DisableEventObjects eventNames="Race" objects="Quiet" active="false"/><Object name="Quiet"/>
        <SwapEventObject name="Plain" eventNames="FourthOfJuly" display="Fancy"/><Object name="Fancy" active="false"/>)";
    // Lower-case 'christmas' matches the written Christmas. No event here matches FourthOfJuly, so
    // Plain stays and Fancy remains hidden.
    LoadMap(skins, {"christmas", "race"});
    EXPECT_TRUE(Find("objects")->IsActive() && !Find("Quiet")->IsActive() && Find("Plain") &&
                !Find("Fancy")->IsActive());
    // With a capital, 'Christmas' does not match, and Winter goes as a whole. '4thOfJuly' does
    // match FourthOfJuly, so Fancy takes the place of Plain.
    LoadMap(skins, {"Christmas", "4thOfJuly"});
    EXPECT_TRUE(!Find("Winter") && Find("Quiet")->IsActive() && !Find("Plain") && Find("Fancy")->IsActive());
}

TEST_F(MapLoaderTest, TheCheckNamesWhatWouldSpoilAMatch) {
    // One document holds many faults: In ends at 0,0 while Out begins at 0,9, Fork leads only to
    // the inactive Out, the ground is all water, and Blank has no points.
    Write(R"(<BaseArea type="water"/>
        <Path name="In" exitSplitter="Fork"><with.PolyLineNodes points="-170,0 0,0"/></Path>
        <Path name="Out" isActive="false"><with.PolyLineNodes points="0,9 90,9"/></Path>
        <Splitter name="Fork" paths="Out"/><Area name="Blank"/>)");
    AddDocument("Stray", "");
    engine::xml::Faults faults;
    CheckMaps(faults);
    // Each expected text needs to be part of some line; further faults in the list do no harm.
    for (const char* expected :
         {"maps/Small.xml:1: Small: forwards, Out is a dead end", "in reverse, Out is a dead end",
          "SplitterModel_Fork leads to no active path", "Out does not begin where In ends", "towers can stand on In",
          "there is no room for a tower", "Area has no points. Name: Blank", "there is no music",
          "maps/Stray.xml:1: this map is not in the MapSet", "there is no scene 'Hard'",
          "too few maps to unlock Harder"}) {
        EXPECT_THAT(faults.Lines(), testing::Contains(HasSubstr(expected)));
    }
}

}  // namespace
}  // namespace maps
