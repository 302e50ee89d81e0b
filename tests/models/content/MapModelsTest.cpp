/*
 * Checks the models that make up a map: areas, tracks, removables, arrows, splitters and events.
 * The tests cover what is worked out or repaired when a model is made, such as names, default
 * texts, ids and per-tick values. They also pin down, class by class, which parts a clone shares
 * with its source and which differences equality overlooks, since these rules vary between the
 * classes.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"

namespace models {
namespace {

TEST(Maps, RepairTheirListsAndTexts) {
    const Ref<AreaModel> open = Make<AreaModel>("a", [](AreaModel& m) {
        // A list that begins with "{empty}" becomes empty, even with "small" after it. The other
        // list has the marker in second place and keeps both entries.
        m.filterInTowerSizes = {"{empty}", "small"};
        m.filterOutSpecificTowers = {"Dart", "{empty}"};
    });
    EXPECT_EQ(open->filterInTowerSizes.Length(), 0);
    EXPECT_EQ(open->filterOutSpecificTowers.Length(), 2);
    // A list that was not filled in becomes an empty one, so readers need no null check.
    EXPECT_FALSE(Make<AreaModel>("b")->filterInTowerSizes.IsNull());

    EXPECT_EQ(Make<RemoveableModel>("r", [](RemoveableModel& m) { m.textKey = ""; })->textKey, "Removable Cost");
    EXPECT_EQ(Make<MusicModel>("MusicModel")->name, "MusicModel");
    EXPECT_EQ(Make<MapModel>("x")->name, "MapModel_Map");
    // A map cannot be cloned this way; the result is a null reference.
    EXPECT_FALSE(Make<MapModel>("x")->Clone());
}

TEST(Maps, TracksKnowTheirBareName) {
    const Ref<PathModel> path =
        Make<PathModel>("Track1", [](PathModel& m) { m.points = {PointInfo{.id = "p", .distance = 3}}; });
    EXPECT_EQ(path->pathId, "Track1");
    EXPECT_EQ(path->name, "PathModel_Track1");
    const Ref<PathModel> copy = Clone(*path);
    // The copy must start from the bare name. Taking the prefixed one would give it the path id
    // "PathModel_Track1".
    EXPECT_EQ(copy->pathId, "Track1");
    EXPECT_TRUE(CompareArrays(copy->points, path->points));
    // Cloned points have equal content but lie in another array, so the paths differ.
    EXPECT_FALSE(copy->IsEqual(path.Get()));
    // Equality is one-sided here: a path without points equals one that has them, but not the
    // other way round.
    copy->points = nullptr;
    EXPECT_TRUE(copy->IsEqual(path.Get()));
    EXPECT_FALSE(path->IsEqual(copy.Get()));
}

TEST(Maps, CopiesShareShapesAndTakeOptionalValuesAlong) {
    const Ref<AreaModel> area =
        Make<AreaModel>("a", [](AreaModel& m) { m.polygon = new Polygon({{0, 0}, {0, 1}, {1, 0}}); });
    // Both kinds of clone point to the same polygon object, which is not duplicated even for a new
    // match.
    EXPECT_EQ(Clone(*area)->polygon, area->polygon);
    EXPECT_EQ(Clone(*area, CopyFor::NewMatch)->polygon, area->polygon);
    EXPECT_TRUE(Clone(*area)->IsEqual(area.Get()));
    area->polygon = new Polygon(area->polygon->points);
    EXPECT_FALSE(Clone(*area)->IsEqual(Make<AreaModel>("b").Get()));

    // Zero is a value that was set and must not be confused with an absent one. The copy keeps it,
    // leaves the quorb scale absent, and stops being equal once its own value is reset.
    const Ref<RemoveableModel> tree = Make<RemoveableModel>("t", [](RemoveableModel& m) { m.modPathRozuScale = 0.0f; });
    const Ref<RemoveableModel> copy = Clone(*tree);
    EXPECT_EQ(copy->modPathRozuScale, 0.0f);
    EXPECT_FALSE(copy->modPathQuorbScale);
    EXPECT_TRUE(copy->ids.IsSameAs(tree->ids));
    EXPECT_TRUE(copy->IsEqual(tree.Get()));
    copy->modPathRozuScale.reset();
    EXPECT_FALSE(copy->IsEqual(tree.Get()));

    const Ref<CoopAreaModel> half = Make<CoopAreaModel>("", [](CoopAreaModel& m) { m.marker = {1, 2}; });
    EXPECT_EQ(Clone(*half)->marker, (Vector2{1, 2}));
    // The marker is copied but not compared, so an area without one still counts as equal.
    EXPECT_TRUE(half->IsEqual(Make<CoopAreaModel>("").Get()));
}

TEST(Maps, ArrowsMoveByWholeUnitsATick) {
    const Ref<TrackArrowModel> arrow = Make<TrackArrowModel>("", [](TrackArrowModel& m) {
        m.speed = -150;
        m.rate = 1.5f;
        m.subRate = 0.1f;
    });
    // Speed is divided by sixty and loses its fraction: -150 / 60 = -2.5 becomes -2.
    EXPECT_EQ(arrow->speedFrames, -2);
    // 1.5 s gives 89 and not 90, while 0.1 s gives a full 6, so the loss is not a fixed one tick.
    EXPECT_EQ(arrow->rateFrames, 89);
    EXPECT_EQ(arrow->subRateFrames, 6);
}

TEST(Splitters, AreEqualByTheirPathsAlone) {
    const auto fill = [](SplitterModel& m) { m.paths = {"a", "b"}; };
    const Ref<SplitterModel> plain = Make<SplitterModel>("s", fill);
    const Ref<AlternateRoundSplitterModel> rounds = Make<AlternateRoundSplitterModel>("s", fill);
    // The class is not compared either: a plain splitter equals an alternating one with the same
    // paths.
    EXPECT_TRUE(plain->IsEqual(rounds.Get()));
    EXPECT_FALSE(plain->IsEqual(Make<SplitterModel>("s").Get()));
    // A plain splitter clones its path array, while the alternating one shares it with its copy.
    EXPECT_FALSE(Clone(*plain)->paths.IsSameAs(plain->paths));
    EXPECT_TRUE(Clone(*rounds)->paths.IsSameAs(rounds->paths));
}

// Saved matches hold these ids.
TEST(MapEvents, NumberTheirTriggersByClass) {
    const Ref<MapEventModel> event = Make<MapEventModel>("Event1", [](MapEventModel& m) {
        // Each class has its own counter starting at 1, in list order, so the third trigger
        // becomes number 2 of its class. Inserting or moving a trigger would shift the ids of
        // later ones of that class.
        m.triggers = {Make<AfterRoundTriggerModel>("a"), Make<RemoveableSoldTriggerModel>("b"),
                      Make<AfterRoundTriggerModel>("c")};
    });
    EXPECT_EQ(event->saveId, "Event1");
    EXPECT_EQ(event->name, "MapEventModel_Event1");
    EXPECT_EQ(event->triggers[0]->saveId, "AfterRoundTriggerModel1");
    EXPECT_EQ(event->triggers[1]->saveId, "RemoveableSoldTriggerModel1");
    EXPECT_EQ(event->triggers[2]->saveId, "AfterRoundTriggerModel2");
    EXPECT_FALSE(event->triggers[0]->Clone());
}

}  // namespace
}  // namespace models
