/*
 * Checks how a track turns a distance into a place, how junctions hand units from one track to the
 * next, and how the best target of each kind is found. Tests on a map give SmallMatch a callback
 * that sets the map's tracks, then fetch them with match.PathAt, whose index follows the order of
 * that list; a PathImpl is built from points alone. The order of calls matters at junctions, since
 * asking for a way on can use up a turn. Targets are gathered by manager.Process from the units
 * put on the tracks, so it has to run before they are looked up.
 */
#include "simulation/track/Path.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/track/PathImpl.h"
#include "simulation/track/Splitter.h"
#include "util/CapturedLog.h"
#include "util/MatchRandom.h"

namespace simulation {
namespace {

using testing::ElementsAre;

// A place comes from its stretch alone. It must be, to the bit, what a walk along the track finds that notes a point
// every hundredth of a unit.
TEST(Paths, PlacesAreThoseOfAWalkAlongTheTrack) {
    MatchRandom random(3);
    std::vector<Vector3> points{{-160, 3, 0}};
    for (int i = 0; i < 60; ++i) {
        const Vector3 last = points.back();
        const auto next = [&](float most) { return static_cast<float>(random.NextDouble() - 0.3) * most; };
        // Each ninth step, the first included, repeats the last point. This puts stretches of no
        // length into the track, which the lookup has to pass over without dividing by zero.
        points.push_back(i % 9 == 0 ? last : Vector3{last.x + next(12), last.y + next(7), last.z + next(1)});
    }
    SmallMatch match([&](SmallMatch& m) { m.map->paths = {Track("Path", points)}; });
    const Path& path = match.PathAt(0);

    std::vector<float> length{0};
    // Added up in floats from the first point on, because the total is compared below without
    // tolerance; another order or a wider type could round differently.
    for (std::size_t i = 1; i < points.size(); ++i) length.push_back(length.back() + points[i - 1].Distance(points[i]));
    ASSERT_EQ(path.totalPathLength, length.back());
    const int count = TruncToInt(path.totalPathLength / 0.01f);
    std::size_t k = 1;
    for (int j = 0; j < count; ++j) {
        const float distance = 0.01f * static_cast<float>(j);
        while (distance >= length[k]) ++k;
        const float t = (distance - length[k - 1]) / (length[k] - length[k - 1]);
        const Vector3 expected = points[k - 1] * (1 - t) + points[k] * t;
        // Asks half a hundredth past the noted point and still expects that point itself: places
        // change in steps of 0.01. Asking in the middle of a step keeps rounding from tipping the
        // answer into a neighbouring one.
        const QuickPointInfo info = path.DistanceToPointInfo(distance + 0.005f);
        ASSERT_TRUE(info.point.Equals(expected)) << distance;
        // The turn is that of the whole stretch seen from above, so a climb in z does not alter
        // it.
        ASSERT_EQ(info.rotation, Math::CapAngle((points[k].ToVector2() - points[k - 1].ToVector2()).Rotation()));
    }
    // The very end of the track yields the last noted point, number count - 1, and not the last
    // corner.
    EXPECT_TRUE(path.DistanceToPoint(path.totalPathLength)
                    .Equals(path.DistanceToPoint(0.01f * static_cast<float>(count) - 0.005f)));
}

TEST(Paths, BeginAndEndWhereTheMapSaysOrAtItsBorder) {
    // x runs from -160 to 160, so the border is crossed after 10 and after 310 units.
    const std::vector<Vector3> points{{-160, 0, 0}, {-120, 0, 0}, {120, 0, 0}, {160, 0, 0}};
    SmallMatch match([&](SmallMatch& m) {
        m.map->paths = {Track("border", points), Track("given", points, [](PathModel& p) {
                            // This point is a corner 40 units along, hence the exact spawnDist of
                            // 40 below.
                            p.spawnPoint = {-120, 0, 0};
                            p.leakPoint = {160, 0, 0};  // the last point is not looked at
                        })};
    });
    EXPECT_NEAR(match.PathAt(0).spawnDist, 10, 0.011);
    EXPECT_NEAR(match.PathAt(0).leakDist, 310, 0.011);
    EXPECT_EQ(match.PathAt(1).spawnDist, 40);
    // The same 310 as on the track without a leakPoint: the given one has no effect, so the border
    // decides.
    EXPECT_NEAR(match.PathAt(1).leakDist, 310, 0.011);

    const Path& path = match.PathAt(1);
    // Only the very beginning and the spawn distance are shown to count as the start; 39, which
    // lies between them, does not.
    EXPECT_TRUE(path.IsStartOfMap(0) && path.IsStartOfMap(40) && !path.IsStartOfMap(39));
    EXPECT_TRUE(path.IsEndOfMap(320) && path.IsEndOfMap(path.leakDist) && !path.IsEndOfMap(300));
    // Segments are 7 long and only whole ones are made: 320 / 7 gives 45, and the last 5 units
    // belong to none.
    EXPECT_EQ(path.segments.size(), 45u);  // 315 of 320 units
    // Segment 1 covers 7 to 14, so its centre is 10.5. Counted from x = -160, it reaches from -153
    // to -146 with its middle at -149.5. Its point lies 2 above the track.
    EXPECT_EQ(path.segments[1].centre, 10.5f);
    EXPECT_NEAR(path.segments[1].MinPoint().x, -153, 0.011);
    EXPECT_NEAR(path.segments[1].MaxPoint().x, -146, 0.011);
    EXPECT_EQ(path.segments[1].point, Vector3(-149.5f, 0, 2));
    float distance = 500;
    // Changes its argument in place: 500 is past the end and is pulled back to leakDist, not to
    // the full length of 320.
    path.DistanceToPointSTL(distance);
    EXPECT_EQ(distance, path.leakDist);
}

TEST(Paths, OfTheirOwnGoThroughTheirPoints) {
    const PathImpl path({{0, 0, 0}, {3, 4, 0}, {3, 4, 10}});
    EXPECT_EQ(path.Length(), 15);
    EXPECT_EQ(path.DistanceToPoint(2.5f), Vector3(1.5f, 2, 0));
    // The first stretch is 5 long, so 9 lies 4 units up the second, which only climbs.
    EXPECT_EQ(path.DistanceToPoint(9), Vector3(3, 4, 4));
    // A path of this kind gives its last point for every distance tried outside it, even a
    // negative one, whereas a track of the map gives its start for -1.
    for (const float outside : {-1.0f, 15.0f, 99.0f}) EXPECT_EQ(path.DistanceToPoint(outside), Vector3(3, 4, 10));
}

TEST(Paths, OfTheirOwnAreCrossedAsSeenFromAbove) {
    // A square of 40 whose first side climbs by 30, and so is 50 long; its second comes down again.
    const PathImpl loop({{0, 0, 0}, {40, 0, 30}, {40, 40, 0}, {0, 40, 0}, {0, 0, 0}});
    std::vector<Vector2> crossings;
    loop.FindIntersections({-24, 10}, {104, 10}, crossings);
    // Crossings come in the order of the path, not of the line: the line meets x = 0 first, but
    // the path gets to the side at x = 40 earlier.
    EXPECT_EQ(crossings, (std::vector<Vector2>{{40, 10}, {0, 10}}));
    EXPECT_TRUE(loop.IsPointInside({30, 10}));
    EXPECT_FALSE(loop.IsPointInside({50, 30}));
    EXPECT_EQ(loop.GetClosestPoint({55, 10}), Vector2(40, 10));

    const struct {
        Vector2 centre;
        float radius;
        std::vector<DistanceBracket> inside;
    } cases[] = {{{20, 0}, 8, {{15, 35}}},
                 {{40, 0}, 8, {{40, 60}}},               // around a corner
                 {{0, 0}, 8, {{0, 10}, {172, 180}}},     // both ends
                 {{40, 0}, 40, {{0, 100}, {180, 180}}},  // three corners on the circle
                 {{20, 20}, 8, {}},
                 {{20, 20}, 99, {{0, 180}}}};
    for (const auto& [centre, radius, inside] : cases) {
        std::vector<DistanceBracket> found;
        loop.FindDistanceSegmentsInCircle(centre, radius, found);
        ASSERT_EQ(found.size(), inside.size()) << centre.x << " " << radius;
        for (std::size_t i = 0; i < found.size(); ++i) {
            EXPECT_NEAR(found[i].Centre(), inside[i].Centre(), 0.001f);
            EXPECT_NEAR(found[i].Length(), inside[i].Length(), 0.001f);
        }
    }
}

TEST(Paths, BadDistancesAreHeldAndReportedOnce) {
    SmallMatch match([](SmallMatch&) {});
    const Path& path = match.PathAt(0);
    CapturedLog log;
    EXPECT_EQ(path.DistanceToPoint(-0.009f), Vector3(-100, 0, 0));
    // Slightly below zero is held at the start without a report; only the -1 below is logged, and
    // asking for it again adds no second entry.
    EXPECT_TRUE(log.Entries().empty());
    EXPECT_EQ(path.DistanceToPoint(-1), Vector3(-100, 0, 0));
    path.DistanceToPoint(-1);
    EXPECT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(log.CountOf("DistanceToPointInfo Value too small. Dist: -1"), 1);
}

// Three tracks of 100 units: A leads to B and C in turn, both lead on to D.
class Junctions : public testing::Test {
protected:
    Junctions()
        : match([](SmallMatch& m) {
              const auto track = [](Text id, float y, Ref<SplitterModel> entry, Ref<SplitterModel> exit) {
                  return Track(id, {{-50, y, 0}, {50, y, 0}},
                               [&](PathModel& p) { p.entryModel = entry, p.exitModel = exit; });
              };
              m.map->paths = {
                  track("A", 0, nullptr, Junction({"B", "C"})), track("B", 10, Junction({"A"}), Junction({"D"})),
                  track("C", 20, Junction({"A"}), Junction({"D"})), track("D", 30, Junction({"B", "C"}), nullptr)};
          }) {}
    // Writes the distance left on the track reached back into the argument, so callers set it anew
    // before each walk. A walk also takes a turn at the junctions it passes.
    Text Walk(int from, float& distance) { return match.PathAt(from).DistanceToPath(distance, nullptr).def->pathId; }
    SmallMatch match;
};

TEST_F(Junctions, SendUnitsOnInTurnAndStopAtTheEnds) {
    float distance = 130;
    EXPECT_EQ(Walk(0, distance), "B");
    EXPECT_EQ(distance, 30);
    distance = 130;
    EXPECT_EQ(Walk(0, distance), "C");
    // A's turn is back at B: 250 less the 100 of A leaves 150, and less the 100 of B leaves 50 on
    // D.
    distance = 250;  // each junction is that of the track reached
    EXPECT_EQ(Walk(0, distance), "D");
    EXPECT_EQ(distance, 50);
    distance = 1000;
    EXPECT_EQ(Walk(1, distance), "D");
    EXPECT_EQ(distance, 100);
    // Backwards from B the walk enters A at its end, 100 - 130 = -30, and A has no entry, so it is
    // held at 0.
    distance = -130;
    EXPECT_EQ(Walk(1, distance), "A");
    EXPECT_EQ(distance, 0);

    // A, one of B and C, and D: 100 each.
    EXPECT_EQ(match.PathAt(0).MaxDistUntilLeak(), 300);
    std::vector<Path*> ends;
    match.PathAt(0).GetLeakPaths(ends);
    // D is listed once for each way that leads to it, through B and through C; the list for the
    // round below names it once.
    EXPECT_THAT(ends, ElementsAre(&match.PathAt(3), &match.PathAt(3)));
    EXPECT_THAT(match.Rounds().GetLeakPathsForRound(0), ElementsAre(&match.PathAt(3)));
    distance = 110;
    // The destination picks the exit here, not the turn. For D, which both exits reach, the router
    // names B, the first listed.
    EXPECT_EQ(&match.PathAt(0).DistanceToPathTowardsDestinationPath(distance, &match.PathAt(2)), &match.PathAt(2));
    EXPECT_EQ(match.PathAt(0).exitRouter->RoutToDestPath(&match.PathAt(3)), &match.PathAt(1));
}

TEST_F(Junctions, WithoutAnOpenTrackAreTheEnd) {
    Map& map = *match.sim.map;
    map.ChangePathActiveness("B", false);
    map.UpdateActivePaths();
    float distance = 130;
    EXPECT_EQ(Walk(0, distance), "C");
    map.ChangePathActiveness("C", false);
    map.UpdateActivePaths();
    distance = 130;
    // A still has an exit junction, but no open track behind it, so the walk stays on A at its
    // full length and that counts as the end of the map.
    EXPECT_EQ(Walk(0, distance), "A");
    EXPECT_EQ(distance, 100);
    EXPECT_TRUE(match.PathAt(0).IsEndOfMap(distance));
}

TEST(Paths, MayLeadIntoACircle) {
    SmallMatch match([](SmallMatch& m) {
        const auto track = [](Text id, Ref<SplitterModel> exit) {
            return Track(id, {{-50, 0, 0}, {50, 0, 0}},
                         [&](PathModel& p) { p.entryModel = Junction({"A", "B"}), p.exitModel = exit; });
        };
        m.map->paths = {track("A", Junction({"B", "out"})), track("B", Junction({"A"})), track("out", nullptr)};
    });
    // A and then out, or A and then B: a track already on the way is not counted again, otherwise
    // the circle would add up for ever.
    EXPECT_EQ(match.PathAt(0).MaxDistUntilLeak(), 200);
    EXPECT_EQ(match.PathAt(1).MaxDistUntilLeak(), 300);  // round to A and out
    std::vector<Path*> ends;
    match.PathAt(1).GetLeakPaths(ends);
    EXPECT_THAT(ends, ElementsAre(&match.PathAt(2)));
    EXPECT_EQ(match.PathAt(0).exitRouter->RoutToDestPath(nullptr), nullptr);
    // At this size a float cannot register the loss of 100, so taking off track lengths would
    // never bring the distance down. The walk needs some other limit to finish.
    float distance = 1e30f;
    match.PathAt(1).DistanceToPath(distance, nullptr);  // comes to an end
    distance = -1e30f;
    match.PathAt(1).DistanceToPath(distance, nullptr);
    EXPECT_EQ(distance, 0);
}

TEST(Splitters, ChooseByRoundByNumberAndByClass) {
    const Array<Text> all{"A", "B", "C"};
    SmallMatch match([&](SmallMatch& m) {
        m.map->paths = {Track("A", {{0, 0, 0}, {9, 0, 0}}), Track("B", {{0, 0, 0}, {9, 0, 0}}),
                        Track("C", {{0, 0, 0}, {9, 0, 0}})};
    });
    const auto make = [&](Ref<SplitterModel> def) {
        // The kind of definition decides which splitter is made. Init gives it the path manager,
        // through which its track names can be found, and UpdateActivePaths then takes in which
        // tracks are open.
        const Ref<Splitter> splitter = Splitter::GetSplitter(*def);
        splitter->Init(*match.sim.map->pathManager);
        splitter->UpdateActivePaths();
        return splitter;
    };
    const Ref<QuorbModel> small = Unit("Small"), big = Unit("Big", [](QuorbModel& m) { m.isRozu = true; });
    const auto spawns = [](Splitter& splitter, int round, const QuorbModel* unit = nullptr) {
        std::string names;
        // Follows the result without a check, so SpawnRout has to name a track even where the
        // definition has none to offer.
        for (int i = 0; i < 4; ++i) names += splitter.SpawnRout(i, round, unit)->def->pathId.View();
        return names;
    };
    const auto possible = [](Splitter& splitter, int round) {
        std::string names;
        for (const Path* path : splitter.PossibleRoutsForRound(round)) names += path->def->pathId.View();
        return names;
    };

    const auto plain = make(Junction(all)), byNumber = make(Junction<AlternateQuorbsSplitterModel>(all));
    const auto byRound = make(Junction<AlternateRoundSplitterModel>(all));
    EXPECT_EQ(spawns(*plain, 7), "ABCA");
    EXPECT_EQ(spawns(*byNumber, 7), "ABCA");
    // 7 % 3 is 1, so all units of the round take B.
    EXPECT_EQ(spawns(*byRound, 7), "BBBB");
    EXPECT_EQ(possible(*byRound, 7), "B");
    // In C++ -1 % 3 is -1, so a plain remainder would index before the list.
    EXPECT_EQ(possible(*byRound, -1), "A");  // before the first round
    EXPECT_EQ(byRound->GetNumberOfUniqueRounds(), 3);

    const auto groups = [&](Array<int> sizes) {
        return make(
            Make<AlternateRoundMultiPathSplitterModel>("j", [&](auto& m) { m.paths = all, m.groupPaths = sizes; }));
    };
    const auto byGroup = groups({2, 1});
    // The sizes cut the list into A, B and then C. Round 4 takes group 0 and alternates inside it;
    // round 5 takes group 1, which holds C alone.
    EXPECT_EQ(spawns(*byGroup, 4) + spawns(*byGroup, 5), "ABABCCCC");
    EXPECT_EQ(byGroup->GetNumberOfUniqueRounds(), 2);

    const auto byClass =
        make(Make<RozuOnlySplitterModel>("j", [&](auto& m) { m.paths = all, m.rozuOnlyPath = {false, true, false}; }));
    EXPECT_EQ(spawns(*byClass, 0, small.Get()), "ACAC");
    EXPECT_EQ(spawns(*byClass, 0, big.Get()), "BBBB");
    EXPECT_EQ(byClass->Rout(small.Get()), &match.PathAt(0));
    // The big unit between the two small ones does not use up their turn: they still get A and
    // then C.
    EXPECT_EQ(byClass->Rout(big.Get()), &match.PathAt(1));
    EXPECT_EQ(byClass->Rout(small.Get()), &match.PathAt(2));
    match.PathAt(1).isActive = false;
    byClass->UpdateActivePaths();
    // With the track reserved for them closed, big units share the others.
    EXPECT_EQ(spawns(*byClass, 0, big.Get()), "ACAC");

    // What the definition gets wrong is reported, and units find a way all the same.
    CapturedLog log;
    // The sizes ask for four tracks where three exist. Round 1 falls back on all open tracks, and
    // B is still closed from above, hence A and C.
    EXPECT_EQ(spawns(*groups({2, 2}), 1), "ACAC");
    const auto lost = make(Junction({"nowhere"}));
    EXPECT_EQ(log.Entries().size(), 2u);
    EXPECT_EQ(lost->Rout(nullptr), nullptr);
    // Rout finds nothing for an unknown name, while SpawnRout falls back on the map's first track.
    EXPECT_EQ(spawns(*lost, 0), "AAAA");
}

// ---- targets --------------------------------------------------------------------------------------------------------

class Targets : public testing::Test {
protected:
    Targets()
        : match([](SmallMatch& m) {
              m.map->paths = {Track("long", {{-100, 0, 0}, {100, 0, 0}}), Track("short", {{-100, 50, 0}, {20, 50, 0}})};
          }),
          manager(*match.sim.map->pathManager) {}
    const Quorb* Best(const TargetType& type, int without = 0) {
        // The keys for leaving out a class are added to the number of the target type, and both
        // can be added at once.
        const QuorbTargetProxy* found = manager.targets.Find(type.intID + without);
        return found ? found->quorb.Get() : nullptr;
    }
    const Ref<QuorbModel> small = Unit("Small", [](QuorbModel& m) { m.danger = 1; });
    const Ref<QuorbModel> big = Unit("Big", [](QuorbModel& m) { m.danger = 9, m.isRozu = true; });
    const Ref<QuorbModel> hidden = Unit("Hidden", [](QuorbModel& m) { m.danger = 5, m.isCamo = true; });
    // Members are set up in the order declared, so match has to stand before manager, which refers
    // into its map. The models above it outlive it.
    SmallMatch match;
    PathManager& manager;
};

TEST_F(Targets, AreTheBestOfEachKindOnAllTracks) {
    manager.Process(0);
    EXPECT_EQ(Best(TargetType::first), nullptr);
    // With no units at all, both "only" flags hold, as nothing contradicts them.
    EXPECT_TRUE(!manager.hasQuorbs && manager.onlyHasRozus && manager.onlyHasCamo);

    const Quorb& far = match.Put(*small, 30);
    EXPECT_FALSE(manager.HasQuorb());
    match.Put(*small, 30);  // met later
    EXPECT_TRUE(manager.HasQuorb());
    const Quorb& front = match.Put(*big, 80);
    const Quorb& near = match.Put(*hidden, 90, 1);  // 30 to go, on the short track
    manager.Process(0);
    const int rozu = PathManager::NonRozuKey, camo = PathManager::NonCamoKey;
    // First means the least distance left, not the most travelled: near has 30 to go, front 120
    // and far 170.
    EXPECT_EQ(Best(TargetType::first), &near);
    EXPECT_EQ(Best(TargetType::first, camo), &front);
    // Two small units stand at 30; on a tie the one put there first wins.
    EXPECT_EQ(Best(TargetType::first, rozu + camo), &far);
    EXPECT_EQ(Best(TargetType::last), &far);
    EXPECT_EQ(Best(TargetType::strong), &front);
    EXPECT_EQ(Best(TargetType::strong, rozu), &near);
    EXPECT_EQ(Best(TargetType::close), nullptr);
    EXPECT_TRUE(manager.hasQuorbs && manager.hasRozus && !manager.onlyHasRozus && !manager.onlyHasCamo);
    EXPECT_TRUE(match.PathAt(1).hasQuorbs);
    // 30 / 7 falls in segment 4, which covers 28 to 35, and units are kept there in the order they
    // were put.
    EXPECT_EQ(match.PathAt(0).segments[4].quorbs.size(), 2u);
    EXPECT_EQ(match.PathAt(0).segments[4].quorbs[0].quorb.Get(), &far);
}

TEST_F(Targets, LeaveOutWhatCannotBeHurtAndWhatIsOffItsTrack) {
    Quorb& safe = match.Put(*small, 50);
    Quorb& away = match.Put(*small, 60);
    Quorb& behind = match.Put(*small, 0);
    Quorb& end = match.Put(*small, 0);
    safe.nonTargetable = true;
    away.offTrackCount = 1;
    behind.distanceTraveled = -3;
    end.distanceTraveled = 197;  // behind the last whole segment
    manager.Process(0);
    // The units at 50 and 60 are left out, and the one at 197 lies in no segment, since 28
    // segments of 7 end at 196. That leaves the one at -3, held in segment 0.
    EXPECT_EQ(Best(TargetType::first), &behind);
    EXPECT_TRUE(manager.hasOfftrackQuorbs);
    const std::vector<PathSegment>& segments = match.PathAt(0).segments;
    EXPECT_EQ(segments[0].quorbs.size(), 1u);
    // The unit at 50 cannot be targeted but is still listed in its segment; the one at 60 is off
    // its track and missing from segment 8.
    EXPECT_EQ(segments[7].quorbs.size(), 1u);
    EXPECT_EQ(segments[8].quorbs.size(), 0u);
    behind.Destroy();
    // Process has not run again: a destroyed unit stops being found at once.
    EXPECT_EQ(Best(TargetType::first), nullptr);
}

TEST_F(Targets, AreSoughtNearAPoint) {
    const auto count = [&](Vector2 at, float range, bool onlyQuorbs = false, bool onlyRozus = false) {
        int found = 0;
        manager.GetPathSegmentsInRange(at, range, onlyQuorbs, onlyRozus, [&](PathSegment&) { ++found; });
        return found;
    };
    // Whole segments only: 200 / 7 gives 28 on the long track and 120 / 7 gives 17 on the short
    // one.
    EXPECT_EQ(count({0, 0}, 300), 28 + 17);
    // Centres count, not edges: the segment centred on -12.5 reaches to -9 but is left out.
    EXPECT_EQ(count({0, 0}, 10), 3);  // at -5.5, 1.5 and 8.5
    PathSegment& tunnel = match.PathAt(0).segments[14];
    tunnel.quorbsInvulnerable = true;
    // Segment 14, centred on 1.5, drops out when onlyQuorbs is set, but stays in for onlyRozus.
    EXPECT_EQ(count({0, 0}, 10, true), 2);
    EXPECT_EQ(count({0, 0}, 10, false, true), 3);
    match.sim.map->ChangePathHiddeness("short", true);
    // Hiding a track keeps its segments in the search; clearing isActive takes them out.
    EXPECT_EQ(count({0, 0}, 300), 28 + 17);
    match.PathAt(1).isActive = false;
    EXPECT_EQ(count({0, 0}, 300), 28);
}

}  // namespace
}  // namespace simulation
