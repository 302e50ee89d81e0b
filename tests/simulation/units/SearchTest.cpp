/*
 * Checks which units a target search finds on the track, in what order, and how many. Hand-placed
 * units pin down the order for four targeting types, the longer reach towards large units, and
 * what happens to a hidden unit once it is off its track. The last test then puts ninety random
 * units on three winding tracks and compares thousands of random searches with PlainSearch, a
 * straightforward version of the same rules. Both read the state the match left after its last
 * tick, so the match has to run before they are asked and must not run between them.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "simulation/attacks/Attacks.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/units/QuorbManager.h"
#include "util/Constants.h"
#include "util/MatchRandom.h"

namespace simulation {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Units stand still on a track along y = 0; a distance of 100 is at x = 0.
class UnitSearch : public testing::Test {
protected:
    // The callback returns false so that the search goes on to the next unit; the list therefore
    // shows the whole order, cut off at count.
    std::vector<const Quorb*> Found(const TargetQuery& query, int count = 9) {
        match.Run(2);
        std::vector<const Quorb*> found;
        match.sim.quorbManager->GetTargets(query, count, [&](Quorb& unit) {
            found.push_back(&unit);
            return false;
        });
        return found;
    }

    SmallMatch match{[](SmallMatch&) {}};
};

// The best of the whole track comes first, and again in its place.
TEST_F(UnitSearch, GoesByThePriority) {
    // With nothing on the track yet, the answer is null rather than a reference to some unit.
    EXPECT_EQ(match.sim.quorbManager->GetTarget({.range = 50, .targetType = TargetType::first}), nullptr);
    // Distances 70, 95 and 120 lie at x = -30, -5 and 20, so all three are within 50 of the
    // origin.
    const Quorb* const back = &match.Put(*Standing("Weak", 1), 70);
    const Quorb* const middle = &match.Put(*Standing("Strong", 5), 95);
    const Quorb* const front = &match.Put(*Standing("Weak", 1), 120);
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::first}), ElementsAre(front, front, middle, back));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::last}), ElementsAre(back, back, middle, front));
    // Strength decides the first entry alone. The rest follow in track order, back to front, and
    // the strong one turns up there a second time.
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::strong}), ElementsAre(middle, back, middle, front));
    // The gaps are 5, 20 and 30. This type has no separate best entry, so nobody is listed twice.
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}), ElementsAre(middle, front, back));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}, 1), ElementsAre(middle));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}, 0), IsEmpty());
    EXPECT_EQ(match.sim.quorbManager->GetQuorbByID(middle->Id), middle);
}

TEST_F(UnitSearch, ReachesFurtherForTheCirclesOfLargeUnits) {
    match.Put(*Standing("Small", 1), 130);
    const Ref<QuorbModel> type = Standing("Large", 9);
    type->isRozu = true;
    Quorb& large = match.Put(*type, 130);
    // The unit stands 30 away. With a range of 20 the circle is reached, since 20 + 15 = 35 is
    // more than 30; with a range of 10 it is not, since 25 is less.
    large.additionalCollisions.Add({{0, 0, 0}, 15, {0, 0, 0}});
    EXPECT_THAT(Found({.range = 20, .targetType = TargetType::close}), ElementsAre(&large));
    EXPECT_THAT(Found({.range = 10, .targetType = TargetType::close}), IsEmpty());
    EXPECT_THAT(Found({.range = 20, .targetType = TargetType::close, .cantTargetRozu = true}), IsEmpty());
}

TEST_F(UnitSearch, SeesAHiddenUnitThatIsOffItsTrack) {
    match.Put(*Standing("Far", 1), 10);
    const Ref<QuorbModel> type = Standing("Hidden", 1);
    type->isCamo = true;
    Quorb& hidden = match.Put(*type, 100);
    const TargetQuery blind{.range = 20, .targetType = TargetType::close, .cantTargetCamo = true};
    EXPECT_THAT(Found(blind), IsEmpty());
    // Off its track a unit is found through the collision checker, where the query's filter is
    // asked but not cantTargetCamo. The pass along the track still refuses it, so it is listed
    // once.
    ++hidden.offTrackCount;
    EXPECT_THAT(Found(blind), ElementsAre(&hidden));
}

// ---- the plain rules ------------------------------------------------------------------------------------------------

// Whatever makes a search faster must find the same units in the same order.
std::vector<const Quorb*> PlainSearch(const Simulation& sim, const TargetQuery& query, int count) {
    const PathManager& paths = *sim.map->pathManager;
    if (!Targetting::QuickTargetCheck(paths, query)) return {};
    const Vector2 at = query.position.ToVector2();
    std::vector<PathSegment*> segments;
    // A large unit's circle can be in range while its segment is not, so segments are collected
    // from further out unless large units are ruled out.
    const float reach = query.range + (query.cantTargetRozu ? 0 : Constants::rozuRadius);
    for (const Ref<Path>& path : paths.paths) {
        // From a reach of 300 on, all segments are taken without measuring.
        for (PathSegment& segment : path->segments)
            if (reach >= 300 || segment.DistanceSqrdFrom(at) < reach * reach) segments.push_back(&segment);
    }
    // For the strong and random types the comparison is false for any pair, so the sort must be
    // stable to leave the segments in path order. Ties in the other types depend on that too.
    std::ranges::stable_sort(segments, [&](const PathSegment* a, const PathSegment* b) {
        if (query.targetType == TargetType::first) return a->distanceUntilLeak < b->distanceUntilLeak;
        if (query.targetType == TargetType::last) return a->distanceUntilLeak > b->distanceUntilLeak;
        return query.targetType == TargetType::close && a->DistanceSqrdFrom(at) < b->DistanceSqrdFrom(at);
    });

    // On the track it is the segment that is measured, with 2 to spare, and not the unit itself. A
    // large unit may also qualify through one of its circles. The filter is asked last, about
    // units that passed the rest.
    const auto canHit = [&](Quorb& unit, const PathSegment& segment) {
        if (unit.IsDestroyed() || unit.nonTargetable || unit.Invulnerable()) return false;
        if (unit.quorbModel->isCamo && query.cantTargetCamo) return false;
        const auto reaches = [&](const CollisionGroupData& circle) {
            const Vector3 centre = unit.Position() + circle.precalculatedOffset;
            return centre.DistanceSquared2(at) < Math::Pow2(circle.radius + query.range);
        };
        const auto& circles = unit.additionalCollisions;
        return (segment.IsInRange(at, query.range + 2) ||
                (unit.quorbModel->isRozu && std::any_of(circles.begin(), circles.end(), reaches))) &&
               query.filter(unit);
    };
    std::vector<const Quorb*> found;
    const QuorbTargetProxy* best = paths.targets.Find(query.Key());
    // The remembered best counts only if its segment was collected and it can still be hit. It is
    // not taken out of the pass below, which is why it may appear twice.
    if (best && std::ranges::count(segments, best->segment) && canHit(*best->quorb.Get(), *best->segment))
        found.push_back(best->quorb.Get());
    for (const PathSegment* segment : segments)
        for (const QuorbTargetProxy& proxy : segment->quorbs)
            if (canHit(*proxy.quorb.Get(), *segment)) found.push_back(proxy.quorb.Get());
    for (Quorb& unit : sim.collisionChecker->GetInRange<Quorb>(at.x, at.y, query.range, Constants::rozuRadius))
        if (unit.offTrackCount > 0 && query.filter(unit)) found.push_back(&unit);
    // Cutting at the end gives what stopping early would give, because the order is settled by
    // then. Repeated entries count towards the limit.
    if (static_cast<int>(found.size()) > count) found.resize(count);
    return found;
}

TEST_F(UnitSearch, FindsWhatThePlainRulesFind) {
    SmallMatch winding([](SmallMatch& m) {
        m.map->paths = {Track("a", {{-150, 0, 0}, {-40, 0, 0}, {-40, 60, 0}, {50, 60, 0}, {50, -80, 0}, {150, -80, 0}}),
                        Track("b", {{-150, -60, 0}, {0, -60, 0}, {0, 100, 0}, {90, 100, 0}}),
                        Track("c", {{150, 20, 0}, {-150, 20, 0}})};
    });
    MatchRandom random(3);
    const auto any = [&](float from, float to) { return from + static_cast<float>(random.NextDouble()) * (to - from); };
    for (int i = 0; i < 90; ++i) {
        const Ref<QuorbModel> type = Standing("Unit", static_cast<float>(random.Next(6)));
        // The steps of 5, 4 and 11 overlap on purpose of coverage: unit 20 is both hidden and
        // large, unit 44 both large and invulnerable.
        type->isCamo = i % 5 == 0;
        type->isRozu = i % 4 == 0;
        type->isInvulnerable = i % 11 == 0;
        const int path = random.Next(3);
        Quorb& unit = winding.Put(*type, any(5, winding.PathAt(path).totalPathLength - 5), path);
        for (int c = 0; c < (type->isRozu ? 2 : 0); ++c)
            unit.additionalCollisions.Add({{0, 0, 0}, any(5, 15), {any(-20, 20), any(-20, 20), 0}});
        // Units 13, 26, 39, 52, 65 and 78 leave the track. Unit 0 would too, but it is
        // invulnerable, which the off-track pass of PlainSearch does not ask about.
        unit.offTrackCount = i % 13 == 0 && !type->isInvulnerable;
    }
    winding.Run(2);
    int total = 0;
    const TargetType types[] = {TargetType::first, TargetType::last, TargetType::strong, TargetType::close,
                                TargetType::random};
    for (int i = 0; i < 4000; ++i) {
        const int spared = random.Next(2, 6);
        // One query in nine has a range of 200 to 400, on both sides of the limit where segments
        // are no longer measured. As 9 and 5 share no factor, all five types get such ranges.
        TargetQuery query{.position = {any(-160, 160), any(-120, 120), 0},
                          .range = i % 9 ? any(0, 70) : any(200, 400),
                          .targetType = types[i % 5],
                          .filter = [&](Quorb& unit) { return unit.Id % spared != 0; },
                          .cantTargetRozu = random.Next(3) == 0,
                          .cantTargetCamo = random.Next(3) == 0};
        // About a third of the queries ask for 1 to 3 units, so the cut-off is compared as well as
        // the full list.
        const int count = random.Next(3) ? 200 : random.Next(1, 4);
        std::vector<const Quorb*> found;
        winding.sim.quorbManager->GetTargets(query, count, [&](Quorb& unit) {
            found.push_back(&unit);
            return false;
        });
        ASSERT_EQ(found, PlainSearch(winding.sim, query, count)) << i;
        total += static_cast<int>(found.size());
    }
    // Two empty lists are equal too; this demands more than 2.5 finds per query on average.
    EXPECT_GT(total, 10000);
}

}  // namespace
}  // namespace simulation
