/*
 * Compares the collision grid with a slow, plain version of the same rules, then pins down cases
 * of its own. Process sorts units into cells; a search walks those cells outwards from its own and
 * checks the units in them one by one. Two moments meet there: the cells date from the last
 * filling, while position, radius and death are read when a unit's turn comes. The order of the
 * results is part of the contract, so the comparison uses whole lists.
 */
#include "simulation/space/CollisionChecker.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Projectile.h"
#include "util/MatchRandom.h"

namespace simulation {
namespace {

// The rules of a search, cell by cell and object by object, with nothing left out. The grid must find the same in the
// same order.
class PlainGrid {
public:
    struct Bucket {
        std::vector<Quorb*> units;
        float largestRadius = -1;
    };
    // 40 columns and 33 rows of cells 10 wide, beginning at (-202, -168). The number of a cell is
    // its column plus 40 times its row.
    Bucket buckets[40 * 33];

    explicit PlainGrid(FactoryFactory& factory) {
        for (Quorb& unit : factory.GetUncast<Quorb>()) {
            const int number =
                TruncToInt((unit.Position().x + 202) / 10) + 40 * TruncToInt((unit.Position().y + 168) / 10);
            // Only the number as a whole is checked. A unit at (200, 0) has column 40 and row 16,
            // which makes 680, the first cell of row 17.
            if (number < 0 || number >= 40 * 33) continue;
            buckets[number].units.push_back(&unit);
            buckets[number].largestRadius = std::max(buckets[number].largestRadius, unit.Radius());
        }
    }

    std::vector<Quorb*> Find(float x, float y, float radius, float gridMargin, float withRadiusOverride) const {
        std::vector<std::pair<int, int>> offsets;
        for (int dx = -40; dx <= 40; ++dx)
            for (int dy = -33; dy <= 33; ++dy) offsets.push_back({dx, dy});
        const auto distance = [](std::pair<int, int> o) { return o.first * o.first + o.second * o.second; };
        // The sort must be stable: cells equally far away keep the order of the loops above, by dx
        // and then dy, and this decides the order of the results.
        std::stable_sort(offsets.begin(), offsets.end(), [&](auto a, auto b) { return distance(a) < distance(b); });

        // The span comes from the radius as asked, before it is capped below. For 500 it is 50,
        // though the search goes on with 404.
        const int column = TruncToInt((x + 202) / 10), row = TruncToInt((y + 168) / 10),
                  span = TruncToInt(radius / 10 + 0.5f);
        radius = std::min(radius, 404.0f);
        // Says how many of the nearest cells are visited. A margin of 40 and a radius of 5 give 2
        // * 5 + 1 = 11, so the first 121 offsets; 5427 is all there are, 81 * 67.
        const int across = 2 * TruncToInt((gridMargin + 5 + radius) / 10) + 1;
        std::vector<Quorb*> found;
        for (int k = 0; k < std::min(across * across, 5427); ++k) {
            const int gx = column + offsets[k].first, gy = row + offsets[k].second;
            if (gx < 0 || gx >= 40 || gy < 0 || gy >= 33) continue;
            const Bucket& bucket = buckets[gx + 40 * gy];
            const int reach = bucket.units.empty() ? -1 : TruncToInt(bucket.largestRadius / 10 + 0.5f);
            // The offsets keep their sign, so cells to the lower left are not skipped by the gap.
            // For a radius of 16 the span is 2 and the offset (4, 0) has a gap of 2: a largest
            // radius of 12 reaches 1 and is skipped, one of 15 reaches 2 and is searched.
            const int gap = std::max(offsets[k].first, offsets[k].second) - span;
            // A largest radius below 5 gives a reach of 0, so a cell with only such small units is
            // passed over, even the search's own.
            if (reach < 1 || (gap >= 1 && reach < gap)) continue;
            const float cx = static_cast<float>(gx) * 10 + 5, cy = static_cast<float>(gy) * 10 + 5, extent = 14.142136f;
            const bool covered = k == 0 || (x - radius < cx - extent && x + radius > cx + extent &&
                                            y - radius < cy - extent && y + radius > cy + extent);
            for (Quorb* unit : bucket.units) {
                // The cells may be older than the death of a unit.
                if (unit->IsDestroyed()) continue;
                const float own = withRadiusOverride >= 0 ? withRadiusOverride : unit->Radius();
                const Vector2 at = unit->Position().ToVector2();
                if (!covered && !(at.DistanceSquared({x, y}) <= (own + radius) * (own + radius))) continue;
                // A unit with further circles must also be touched by one of them, even where the
                // distance was not checked. A radius override switches this off.
                if (withRadiusOverride < 0 && !unit->additionalCollisions.IsEmpty() &&
                    std::none_of(
                        unit->additionalCollisions.begin(), unit->additionalCollisions.end(),
                        [&](const CollisionGroupData& circle) {
                            const Vector2 centre = at + circle.precalculatedOffset.ToVector2();
                            return centre.DistanceSquared({x, y}) <=
                                   (circle.radius + radius) * (circle.radius + radius);
                        })) {
                    continue;
                }
                found.push_back(unit);
            }
        }
        return found;
    }
};

// Units stand still where a test puts them, so only the test itself moves them between two
// fillings.
class Collisions : public testing::Test {
protected:
    SmallMatch match{
        [](SmallMatch& m) { m.SetUnits({Unit("Unit"), Unit("Still", [](QuorbModel& unit) { unit.SetSpeed(0); })}); }};
    CollisionChecker& checker = *match.sim.collisionChecker;
    // The seed is fixed, so a failing search can be repeated.
    MatchRandom random{7};

    float Any(float from, float to) { return from + static_cast<float>(random.NextDouble()) * (to - from); }
    Quorb& At(Vector3 position, float radius = 5) {
        Quorb& unit = match.Put("Still", 10);
        unit.followPath = false;
        unit.SetPosition(position);
        unit.SetRadius(radius);
        return unit;
    }
    Projectile& ShotAt(Vector3 position, float radius, float pierce = 1) {
        const auto type = Make<ProjectileModel>("", [&](ProjectileModel& m) {
            m.id = "Shot";
            m.pierce = pierce;
            m.radius = radius;
            m.vsBlockerRadius = 1;
            m.canCollideWithQuorbs = true;
        });
        auto& shot = static_cast<Projectile&>(*match.sim.factory.Create<Entity>().AddBehaviorFromModel(*type));
        shot.SetPosition(position);
        return shot;
    }
    std::vector<Quorb*> Find(float x, float y, float radius, float gridMargin = 40, float withRadiusOverride = -1) {
        std::vector<Quorb*> found;
        for (Quorb& unit : checker.GetInRange<Quorb>(x, y, radius, gridMargin, withRadiusOverride))
            found.push_back(&unit);
        return found;
    }
};

TEST_F(Collisions, FindWhatThePlainRulesFindInTheSameOrder) {
    std::vector<Quorb*> units;
    for (int i = 0; i < 400; ++i) {
        units.push_back(&At({Any(-230, 230), Any(-190, 190), 0}, i % 5 ? Any(3, 9) : Any(10, 45)));
        // Of seven units the first gets two further circles, the second one and the others none.
        for (int c = i % 7; c < 2; ++c) {
            units.back()->additionalCollisions.Add({{0, 0, 0}, Any(5, 15), {Any(-20, 20), Any(-20, 20), 0}});
        }
    }
    checker.Process(0);
    // Has to be filled at the same moment as the checker, here and in the loop, or the two would
    // know different cells.
    PlainGrid plain(match.sim.factory);
    int found = 0;
    for (int i = 0; i < 3000; ++i) {
        if (i % 200 == 199) {
            checker.Process(0);
            plain = PlainGrid(match.sim.factory);
        }
        // Between two fillings units move, a little or far away, grow and die.
        Quorb& changed = *units[random.Next(400)];
        if (i % 3 == 0 && !changed.IsDestroyed())
            changed.SetPosition(changed.Position() + Vector3{Any(-4, 4), Any(-4, 4), 0});
        if (i % 100 == 0 && !changed.IsDestroyed()) changed.SetPosition({Any(-150, 150), Any(-110, 110), 0});
        if (i % 100 == 1) changed.SetRadius(changed.Radius() + 8);
        if (i % 50 == 2) changed.Destroy();
        // The places reach beyond the grid on all sides, and every tenth search may be larger than
        // the cap of 404.
        const float x = Any(-260, 260), y = Any(-220, 220), radius = i % 10 ? Any(0, 16) : Any(0, 500);
        const float gridMargin = i % 4 ? 40 : 0, withRadiusOverride = i % 6 ? -1 : Any(0, 3);
        const std::vector<Quorb*> expected = plain.Find(x, y, radius, gridMargin, withRadiusOverride);
        ASSERT_EQ(Find(x, y, radius, gridMargin, withRadiusOverride), expected)
            << i << ": " << x << " " << y << " " << radius;
        found += static_cast<int>(expected.size());
    }
    // Guards against lists that agree only because they are empty.
    EXPECT_GT(found, 10000);
}

TEST_F(Collisions, SeeWhatAnEarlierFindLedTo) {
    Quorb& first = At({1, 1, 0});
    Quorb& dies = At({2, 1, 0});
    Quorb& leaves = At({11, 1, 0});
    Quorb& comes = At({11, 9, 0});
    checker.Process(0);
    comes.SetPosition({11, 90, 0});
    // The search is made while one unit is far off at (11, 90). It is still found, because its
    // cell is known from the filling and its place is read only in its turn: at (11, 4) it is
    // about 8.1 away, within 5 + 5.
    auto search = checker.GetInRange<Quorb>(3, 3, 5, 40);
    EXPECT_EQ(search.Next(), &first);
    dies.Destroy();
    // Whoever comes back in the same object is somebody else, and in no cell yet.
    match.sim.factory.Flush();
    EXPECT_EQ(&At({2, 1, 0}), &dies);
    leaves.SetPosition({100, 0, 0});
    comes.SetPosition({11, 4, 0});
    EXPECT_EQ(search.Next(), &comes);
    EXPECT_EQ(search.Next(), nullptr);
}

TEST_F(Collisions, AnyNumberOfSearchesAtOnce) {
    Quorb* const units[] = {&At({1, 1, 0}), &At({2, 1, 0})};
    checker.Process(0);
    // Every copy keeps its own progress, so the seven can take turns over the same cells.
    std::vector<CollisionState<Quorb>> searches(7, checker.GetInRange<Quorb>(0, 0, 5, 40));
    for (Quorb* unit : units)
        for (CollisionState<Quorb>& search : searches) EXPECT_EQ(search.Next(), unit);
}

TEST_F(Collisions, AlongALineTouchEachCircleInTurn) {
    Quorb& between = At({6, 0.5f, 0}, 5);
    checker.Process(0);
    const auto count = [&](float length, float thickness) {
        int found = 0;
        // A unit is returned once for each circle it touches, so whoever searches a line must
        // expect the same unit again.
        for (Quorb& unit : checker.GetInLine<Quorb>({0, 0, 0}, {length, 0, 0}, thickness)) found += &unit == &between;
        return found;
    };
    EXPECT_EQ(count(10, 3), 2);  // around 3 and around 9
    // The second circle would be centred at 9, beyond a length of 8; with a length of 2 even the
    // first, at 3, is too far.
    EXPECT_EQ(count(8, 3), 1);
    EXPECT_EQ(count(2, 3), 0);
    // A thickness of 0 has to end without a circle, as its steps would have no length.
    EXPECT_EQ(count(10, 0), 0);
}

TEST_F(Collisions, ShotsHitWhereUnitsAreNowByTheCellsOfTheLastTick) {
    Quorb& unit = At({3, 3, 0});
    Quorb& far = At({-50, 0, 0});
    match.Run();
    // The distance is about 6.9, against 5 + 0.1. In its own cell a shot hits without a check of
    // the distance.
    Projectile& inTheCell = ShotAt({7.9f, 7.9f, 0}, 0.1f);  // more than 5 away, yet in the same cell
    // Only 6 away and so nearer than the other, but x = -3 lies in the next column, where the
    // distance counts.
    Projectile& outside = ShotAt({-3, 3, 0}, 0.1f);
    Projectile& waiting = ShotAt({100, 0, 0}, 1);
    far.SetPosition({100, 0, 0});
    match.Run();
    EXPECT_TRUE(inTheCell.IsDestroyed());
    EXPECT_FALSE(outside.IsDestroyed());
    EXPECT_FALSE(waiting.IsDestroyed());  // the unit has come, but is not in the cell yet
    EXPECT_FALSE(unit.IsDestroyed());
    match.Run();
    EXPECT_TRUE(waiting.IsDestroyed());
}

TEST_F(Collisions, ShotsStopAtBlockersThatAreHigherThanThey) {
    const auto stand = [&](float height) {
        Entity& own = match.sim.factory.Create<Entity>();
        own.AddBehavior<TransformBehavior>().SetPosition({50, 50, height});
        own.AddBehavior<MapBlocker>().SetRadius(10);
    };
    stand(20);
    // The new blocker has to be handed to the checker before the tick that should see it.
    checker.FillBlockers();
    // At the same height as the blocker a shot already passes; at 19 it is stopped.
    Projectile& above = ShotAt({52, 50, 20}, 1);
    Projectile& below = ShotAt({52, 50, 19}, 1);
    // It is low enough, but 14 away, more than the 10 of the blocker and the vsBlockerRadius of 1.
    Projectile& beside = ShotAt({64, 50, 0}, 1);
    match.Run();
    EXPECT_FALSE(above.IsDestroyed());
    EXPECT_TRUE(below.IsDestroyed());
    EXPECT_FALSE(beside.IsDestroyed());
}

}  // namespace
}  // namespace simulation
