/*
 * Geometry is checked with shapes on whole coordinates, where the expected points can be read off
 * a sketch. The first half covers segments, circles, boxes, angles and curves, mostly as tables of
 * cases. The second half covers polygons: what lies inside, what crosses their edges, and how they
 * are split, extended and filled. Many results are compared exactly and in order, so a change in
 * the order of corners or edges fails here too.
 */
#include "util/Geometry.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "VectorChecks.h"
#include "util/Polygon.h"

namespace util {

namespace {

using Math::CircleIntersectionType;
using testing::ElementsAre;
using testing::IsEmpty;

using Points = std::vector<Vector2>;

TEST(Geometry, SegmentsCrossWithTheirEndsIncluded) {
    const struct {
        Vector2 a, b, c, d;
        bool crosses;
        Vector2 at;
    } cases[] = {
        {{0, 0}, {2, 0}, {1, -1}, {1, 1}, true, {1, 0}}, {{0, 0}, {1, 0}, {1, 0}, {1, 1}, true, {1, 0}},
        {{0, 0}, {2, 0}, {0, 1}, {2, 1}, false, {0, 0}}, {{0, 0}, {2, 0}, {3, -1}, {3, 1}, false, {0, 0}},
        {{0, 0}, {2, 0}, {1, 1}, {1, 2}, false, {0, 0}},
    };
    for (const auto& c : cases) {
        // The start value shows that a miss writes (0, 0) instead of leaving the variable alone.
        Vector2 at{7, 7};
        EXPECT_EQ(Math::FindIntersectionLineLine(c.a, c.b, c.c, c.d, at), c.crosses);
        EXPECT_EQ(at, c.at);
    }
}

TEST(Geometry, SegmentsEnterAndLeaveCircles) {
    const struct {
        float from, to;
        CircleIntersectionType type;
    } cases[] = {
        {-2, 2, CircleIntersectionType::impale}, {0, 2, CircleIntersectionType::exit},
        {-2, 0, CircleIntersectionType::enter},  {-0.5f, 0.5f, CircleIntersectionType::none},
        {2, 3, CircleIntersectionType::none},
    };
    for (const auto& c : cases) {
        Vector2 in, out;
        // The type tells which of the two points of the line lie on the segment: from -2 to 0 only
        // the entry at -1 does, from -0.5 to 0.5 neither.
        EXPECT_EQ(Math::FindIntersectionLineCircle({c.from, 0}, {c.to, 0}, {0, 0}, 1, in, out), c.type) << c.from;
        EXPECT_EQ(in, Vector2(-1, 0));  // of the endless line, whatever the segment
        EXPECT_EQ(out, Vector2(1, 0));
    }
}

TEST(Geometry, SegmentsMeetBoxes) {
    const struct {
        Vector2 a, b;
        bool meets;
        Vector2 at;
    } cases[] = {
        {{-5, 0}, {5, 0}, true, {-1, 0}},
        {{-5, 0}, {-2, 0}, false, {0, 0}},
        {{2, 0}, {5, 0}, false, {0, 0}},
        {{0, 5}, {0, 0.5f}, true, {0, 1}},
        {{2, 5}, {2, -5}, false, {0, 0}},
        {{-3, 0}, {0, 3}, false, {0, 0}},  // past the corner
        {{0.5f, 0.5f}, {0.5f, 0.5f}, true, {0.5f, 0.5f}},
        {{0, 0}, {4, 0}, true, {-1, 0}},  // from inside: the point behind
    };
    for (const auto& c : cases) {
        Vector2 at;
        // The box is given by its center and full size, so it reaches from -1 to 1 on both axes.
        // From (0, 5) down to (0, 0.5) it is met at (0, 1).
        EXPECT_EQ(Math::FindIntersectionLineAABB(c.a, c.b, {0, 0}, 2, 2, at), c.meets) << c.a.x << ' ' << c.b.x;
        EXPECT_EQ(at, c.at);
    }
}

TEST(Geometry, TouchingIsNoCollision) {
    const AABB box{{0, 0}, {2, 2}};
    // The circle reaches to x = 3 - 1 = 2, which is just the side of the box. Contact alone
    // doesn't count here, unlike the ends of segments above.
    EXPECT_FALSE(box.CircleCollision({3, 1}, 1));
    EXPECT_TRUE(box.CircleCollision({3, 1}, 1.01f));
    EXPECT_TRUE(box.CircleCollision({1, 1}, 0.1f));
    EXPECT_FALSE(box.AABBCollision({{2, 0}, {3, 1}}));
    EXPECT_TRUE(box.AABBCollision({{1.9f, 0}, {3, 1}}));
}

TEST(Geometry, DirectionsTakeAnyAngle) {
    ExpectNear(Math::AngleToVector3(90), {0, 1, 0});
    // A track that runs almost straight up has a rotation of exactly 360 in single precision.
    const struct {
        float angle;
        int degree;
    } cases[] = {{359.9f, 359}, {360, 0}, {-1, 359}, {-0.5f, 0}, {725.5f, 5}};
    for (const auto& c : cases) {
        // The fraction is cut off before the angle is wrapped: -0.5 becomes 0, whereas wrapping
        // first would give 359.5 and then 359. In the same way 725.5 becomes 725 and then 5.
        EXPECT_TRUE(Math::AngleToVector3(c.angle).Equals(Math::AngleToVector3(static_cast<float>(c.degree))))
            << c.angle;
    }
    ExpectNear(Math::PointOnElipseCircumference(90, 2, 3).ToVector3(), {0, 3, 0});
    // Clockwise turns are negative, and the lengths of the vectors don't matter.
    EXPECT_FLOAT_EQ(Math::SignedAngle({1, 0, 0}, {0, -2, 0}), -90);
}

TEST(Geometry, CurvesIncludeBothEnds) {
    const Vector3 a{1, 2, 3}, b{5, 6, 7}, c{0, 9, 0}, d{4, 4, 4};
    // The two ends come first and the two control points after them; a count of 2 leaves just the
    // ends.
    const std::vector<Vector3> ends = Math::MakeBerierPoints(a, b, c, d, 2);
    ASSERT_EQ(ends.size(), 2u);
    EXPECT_TRUE(ends[0].Equals(a) && ends[1].Equals(b));
    // An eighth of the ends and three eighths of the tangents.
    ExpectNear(Math::MakeBerierPoints({0, 0, 0}, {8, 0, 0}, {0, 8, 0}, {8, 8, 0}, 3)[1], {4, 6, 0});
    // Here the control point stands between the ends. Halfway, x is 4/2 + 8/4 = 4 and y is 8/2 =
    // 4.
    ExpectNear(Math::MakeQuadraticBezierPoints({0, 0, 0}, {4, 8, 0}, {8, 0, 0}, 3)[1], {4, 4, 0});
}

// The corners run clockwise, which splitting into triangles depends on.
const Points kSquare{{0, 0}, {0, 10}, {10, 10}, {10, 0}};

TEST(Polygons, KnowWhatIsInside) {
    const Polygon square(kSquare);
    for (const Vector2 inside : Points{{5, 3}, {3, 5}}) EXPECT_TRUE(square.IsPointInside(inside));
    // (5, 5) lies on the line from the far corner through (0, 0), where two edges count.
    for (const Vector2 outside : Points{{15, 5}, {-1, 5}, {5, 11}, {5, 5}}) EXPECT_FALSE(square.IsPointInside(outside));

    const Polygon notched({{0, 0}, {0, 10}, {5, 2}, {10, 10}, {10, 0}});
    // The notch reaches down to (5, 2), so (5, 6) is in the gap. At that height the right arm
    // begins at x = 7.5, which puts (9, 6) inside.
    EXPECT_FALSE(notched.IsPointInside({5, 6}));
    EXPECT_TRUE(notched.IsPointInside({9, 6}));
    EXPECT_FALSE(notched.IsConvex());
    EXPECT_TRUE(square.IsConvex());

    const Polygon negative({{-3, -3}, {-2, -1}, {-1, -3}});
    // With all coordinates below zero, a maximum that started from 0 would be wrong. Its x and y
    // come from different corners.
    EXPECT_EQ(negative.maxPoint, Vector2(-1, -1));
}

TEST(Polygons, ListCrossingsInTheOrderOfTheirEdges) {
    // The corner that stands twice has an edge without a length.
    const Polygon square({{0, 0}, {0, 10}, {0, 10}, {10, 10}, {10, 0}});
    Points found;
    square.FindIntersections({-5, 5}, {15, 5}, found);
    EXPECT_THAT(found, ElementsAre(Vector2(0, 5), Vector2(10, 5)));
    found.clear();
    square.FindIntersections({0, 5}, 1, found);
    EXPECT_THAT(found, ElementsAre(Vector2(0, 4), Vector2(0, 6)));
    found.clear();
    square.FindIntersections(AABB{{9, 4}, {11, 6}}, found);
    // The edge from (10, 10) down to (10, 0) crosses the box twice, but a box gives one point for
    // an edge, the one met first.
    EXPECT_THAT(found, ElementsAre(Vector2(10, 6)));
    found.clear();
    square.FindIntersections({5, 5}, 1, found);
    // A circle wholly inside touches no edge and so finds nothing.
    EXPECT_THAT(found, IsEmpty());
    EXPECT_EQ(square.FindClosestPointOnEdge({5, 2}), Vector2(5, 0));
}

TEST(Polygons, ReportTheFirstCrossedEdge) {
    const Polygon square(kSquare);
    Vector2 p0, p1, ip;
    ASSERT_TRUE(square.Intersects({5, 5}, {15, 5}, p0, p1, ip));
    // p0 and p1 are the ends of the crossed edge in the order of the corners, and ip is the
    // crossing.
    EXPECT_THAT((Points{p0, p1, ip}), ElementsAre(Vector2(10, 10), Vector2(10, 0), Vector2(10, 5)));
    // A segment that passes right through gets no edge reported, while the short form below still
    // answers yes.
    EXPECT_FALSE(square.Intersects({-5, 5}, {15, 5}, p0, p1, ip));
    EXPECT_TRUE(square.Intersects({-5, 5}, {15, 5}));
}

TEST(Polygons, FallIntoTriangles) {
    const struct {
        Points corners;
        std::vector<Points> triangles;
    } cases[] = {
        {kSquare, {{{0, 10}, {10, 10}, {0, 0}}, {{10, 10}, {10, 0}, {0, 0}}}},
        {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, {}},  // counter-clockwise
        {{{0, 0}, {0, 10}, {10, 0}}, {{{0, 10}, {10, 0}, {0, 0}}}},
        {{{0, 0}, {0, 10}}, {}},
    };
    for (const auto& c : cases) {
        std::vector<Ref<Polygon>> triangles;
        // For the square the first triangle cuts off the corner (0, 10), and the second is what
        // remains. Corners in the wrong direction, or fewer than three, give no triangles.
        Polygon(c.corners).TriangulatePolygon(triangles);
        std::vector<Points> corners;
        for (const auto& triangle : triangles) corners.push_back(triangle->points);
        EXPECT_EQ(corners, c.triangles);
    }
}

TEST(Polygons, TakeATriangleAtASharedEdge) {
    const Ref<Polygon> square = Polygon::FromCoordinates({{0, 0, 0, 10, 10, 10, 10, 0}});
    // The triangle shares the edge from (10, 10) to (10, 0), so only its tip is new and goes
    // between those two corners.
    EXPECT_EQ(Polygon::Add(*square, Polygon({{10, 0}, {10, 10}, {20, 5}}))->points,
              (Points{{0, 0}, {0, 10}, {10, 10}, {20, 5}, {10, 0}}));
    // The shared edge is the one that closes the polygon, so the tip goes to the end of the list.
    EXPECT_EQ(Polygon::Add(*square, Polygon({{0, 0}, {5, -5}, {10, 0}}))->points.back(), Vector2(5, -5));
    // One common corner is not a common edge, and the result is null.
    EXPECT_FALSE(Polygon::Add(*square, Polygon({{10, 0}, {20, 0}, {20, 5}})));
}

TEST(Polygons, FillWithCirclesLargestFirst) {
    // A strip 3 wide holds no circle of more than radius 1.5, below the minimum of 2.
    EXPECT_THAT(Polygon::FillPolygon(Polygon({{0, 0}, {0, 10}, {3, 10}, {3, 0}}), 2), IsEmpty());

    const auto one = Polygon::FillPolygon(Polygon({{0, 1}, {0, 21}, {20, 21}, {20, 1}}), 2);
    // The gaps in the corners would take a radius of about 1.7 at most, so one circle remains the
    // only one.
    ASSERT_EQ(one.size(), 1u);
    EXPECT_EQ(one[0]->radius, 10);
    ExpectNear(one[0]->position, {10, 11, 0});

    // In a long strip they stand side by side.
    const auto row = Polygon::FillPolygon(Polygon({{0, 1}, {0, 9}, {40, 9}, {40, 1}}), 2);
    EXPECT_GT(row.size(), 3u);
    // The strip is 8 high, so no radius can exceed 4, and the circles after the first must still
    // reach that.
    for (const auto& circle : row) EXPECT_EQ(circle->radius, 4);
}

}  // namespace
}  // namespace util
