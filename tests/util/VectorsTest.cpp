/*
 * Checks the vector and quaternion arithmetic: directions, equality, the change between simulation
 * and display space, random offsets, limited steps, curves and rotations. Most results are
 * compared with the tolerance of ExpectNear; exact comparisons mark places where the precise value
 * or a NaN matters.
 */
#include "util/Vectors.h"

#include <gtest/gtest.h>

#include <cmath>
#include <deque>
#include <limits>
#include <type_traits>

#include "VectorChecks.h"
#include "util/Quaternion.h"

namespace util {
namespace {

// Definitions start as zeroed memory and are copied as such.
static_assert(std::is_trivially_copyable_v<Vector3> && std::is_trivially_default_constructible_v<Vector3>);
// Three floats without padding, and an empty initialiser gives zeros that are usable at compile
// time.
static_assert(sizeof(Vector3) == 12 && Vector3().x == 0);

// Stands in for a random generator and hands out prepared numbers in order. It must hold enough of
// them, since taking from an empty deque is undefined.
struct Draws {
    std::deque<double> left;
    double NextDouble() {
        const double draw = left.front();
        left.pop_front();
        return draw;
    }
};

TEST(Vectors, RotationsGrowClockwiseFromTheYAxis) {
    EXPECT_EQ(Vector2(0, 1).Rotation(), 0);
    EXPECT_EQ(Vector2(1, 0).Rotation(), 90);
    EXPECT_EQ(Vector2(-1, 0).Rotation(), -90);
    EXPECT_EQ(Vector3(0, 1, 5).SimToDispRotation(), 180);

    Vector3 turned{0, 2, 7};
    turned.Rotate(90);
    ExpectNear(turned, {2, 0, 7});
    // Positive means clockwise from this vector to the argument, so swapping the two flips the
    // sign.
    EXPECT_FLOAT_EQ(Vector2(0, 1).AngleBetween({1, 0}), 90);
    EXPECT_FLOAT_EQ(Vector2(1, 0).AngleBetween({0, 1}), -90);
    EXPECT_NEAR(Vector2(-1, -0.1f).AngleBetween({-1, 0.1f}), 11.42119f, 1e-4f);  // over the seam: 2 atan(0.1)
}

TEST(Vectors, EqualityForgivesOnlyTheSmallestDistance) {
    // 1e-23 squared is too small for a float and becomes 0, while 1e-22 squared is about 1e-44 and
    // survives as a denormal number. Equals has no such tolerance.
    EXPECT_TRUE(Vector3::zero == Vector3(1e-23f, 0, 0));
    EXPECT_FALSE(Vector3::zero == Vector3(1e-22f, 0, 0));
    EXPECT_FALSE(Vector3::zero.Equals({1e-23f, 0, 0}));
    const Vector3 broken{0, std::numeric_limits<float>::quiet_NaN(), 0};
    // With a NaN inside, neither operator holds, so != cannot be replaced by the negation of ==.
    EXPECT_FALSE(broken == broken);
    EXPECT_FALSE(broken != broken);
}

TEST(Vectors, DisplaySpaceCountsTheCameraTiltIn) {
    // The constant has to match the computed tangent exactly, so a change of the tilt must change
    // both.
    EXPECT_EQ(kCameraTiltTangent, Math::Tan(Math::Deg2Rad * kCameraTilt));

    const Vector3 point{1, 2, 3};
    // Display space takes the simulation's height as its y and the negated y as its z: (1, 2, 3)
    // becomes (1, 3, -2). With the camera counted in, z also loses the height divided by the
    // tilt's tangent, 3 / sqrt(3) = sqrt(3).
    ExpectNear(point.ToDisplaySpace(false), {1, 3, -2});
    ExpectNear(point.ToDisplaySpace(true), {1, 3, -2 - std::sqrt(3.0f)});
    ExpectNear(point.AddDisplaySpaceHeight(10, false), {1, 2, 13});
    // Seen through the tilted camera, height is expressed as a shift along y, so z stays at 3.
    ExpectNear(point.AddDisplaySpaceHeight(10, true), {1, 2 - 10 / std::sqrt(3.0f), 3});
    for (const bool byCamera : {false, true})
        ExpectNear(point.ToDisplaySpace(byCamera).ToSimulationSpace(byCamera), point);
    ExpectNear(point.Flip(true), {1, -3, 2});
}

TEST(Vectors, OffsetsDrawTheLengthAndThenTheDirection) {
    // Two draws for each call: 0.5 of the radius 10 gives the length 5, and 0.25 gives the
    // direction, here -y. In the other order the length would be 2.5. The empty list at the end
    // shows that no further draw was taken.
    Draws draws{{0.5, 0.25, 0.5, 0.25}};
    ExpectNear(Vector3::GetOffsetFromRadius(draws, 10), {0, -5, 0});
    Vector3 moved{1, 2, 3};
    moved.RandomOffsetFromRadius(draws, 10);
    ExpectNear(moved, {1, -3, 3});
    EXPECT_TRUE(draws.left.empty());
}

TEST(Vectors, MovesAndTurnsByAtMostTheGivenStep) {
    ExpectNear(Vector3::MoveTowards({0, 0, 0}, {3, 4, 0}, 1), {0.6f, 0.8f, 0});
    // The distance is exactly 5, so the step ends on the target.
    ExpectNear(Vector3::MoveTowards({0, 0, 0}, {3, 4, 0}, 5), {3, 4, 0});

    const float half = std::sqrt(0.5f);
    // The turn and the change of length have separate limits. With 90 degrees and a change of 1
    // the direction arrives, but the length only goes from 2 to 3. Generous limits stop at the
    // target and do not overshoot.
    const struct {
        Vector3 from, to;
        float degrees, change;
        Vector3 turned;
    } cases[] = {
        {{0, 2, 0}, {5, 0, 0}, 45, 0, {2 * half, 2 * half, 0}},
        {{0, 2, 0}, {5, 0, 0}, 90, 1, {3, 0, 0}},
        {{0, 2, 0}, {5, 0, 0}, 200, 9, {5, 0, 0}},
        {{0, 1, 0}, {0, 0, 1}, 45, 0, {0, half, half}},
    };
    for (const auto& c : cases) ExpectNear(Vector3::RotateTowards(c.from, c.to, c.degrees, c.change), c.turned);
    // Straight back there is no shortest way, but the step is kept all the same.
    for (const Vector3 from : {Vector3{0, 1, 0}, Vector3{0, 0, 1}}) {
        const Vector3 turned = Vector3::RotateTowards(from, from * -1, 60, 0);
        // Sixty degrees from a unit vector means a dot product of 0.5; which way it turns is left
        // open.
        EXPECT_NEAR(turned.Dot(from), 0.5f, 1e-5f);
        EXPECT_NEAR(turned.Magnitude(), 1, 1e-5f);
    }
}

TEST(Vectors, LengthsAndCurves) {
    Vector2 shortened{3, 4};
    shortened.Truncate(1);
    EXPECT_FLOAT_EQ(shortened.x, 0.6f);
    EXPECT_FLOAT_EQ(shortened.y, 0.8f);
    Vector2 none{0, 0};
    // A zero vector has no direction and stays zero here, while Normalized divides by the length
    // and gives NaN, which its callers have to expect.
    none.Truncate(1);
    EXPECT_EQ(none, Vector2::zero);
    EXPECT_TRUE(std::isnan(Vector3::zero.Normalized().x));

    const Vector2 a{0, 0}, b{0, 8}, c{8, 8}, d{8, 0};
    EXPECT_EQ(Vector2::QuadraticBezier(a, b, c, d, 0), a);
    // At 0.5 the four points weigh 1, 3, 3 and 1 eighths, so the curve is cubic: x is 3 + 1 and y
    // is 3 + 3.
    EXPECT_EQ(Vector2::QuadraticBezier(a, b, c, d, 0.5f), Vector2(4, 6));
    EXPECT_EQ(Vector2::QuadraticBezier(a, b, c, d, 1), d);
}

TEST(Vectors, BoxedOnesAreSharedAndMeasureTheGroundFromTheirHeight) {
    const Ref<Vector3Boxed> held = new Vector3Boxed(3, 4, 12);
    // Distance counts the height, 9 + 16 + 144 = 169, but DistanceSquared leaves it out, 9 + 16 =
    // 25. One is therefore not the square of the other.
    EXPECT_EQ(held->Distance(Vector2::zero), 13);
    EXPECT_EQ(held->DistanceSquared(Vector2::zero), 25);
    EXPECT_EQ(held->DistanceSquared2(Vector3(0, 0, 100)), 25);

    const Ref<Vector3Boxed> same = held;
    // Copying a Ref shares the object, so this change shows through held as well.
    same->Set(1, 2, 3);
    ExpectNear(*held + *same, {2, 4, 6});
    ExpectNear(*held - Vector3::one, {0, 1, 2});
}

TEST(Quaternions, TurnVectorsTheWayVectorsTurn) {
    const Quaternion quarter = Quaternion::AngleAxis(90, Vector3::up);
    ExpectNear(quarter * Vector3{1, 0, 0}, {0, -1, 0});
    Vector3 turned{1, 0, 4};
    turned.RotateByQuaternion(quarter);
    ExpectNear(turned, {0, -1, 4});
    // The right one first: about x, (0, 0, 1) goes to +y, and about the height axis from there to +x.
    ExpectNear((quarter * Quaternion::AngleAxis(90, {1, 0, 0})) * Vector3{0, 0, 1}, {1, 0, 0});

    // An axis without length gives no direction to turn about. A turn by 0 about a real axis,
    // however, does not compare equal to identity, so that comparison is no test for "does not
    // turn".
    EXPECT_EQ(Quaternion::AngleAxis(30, Vector3::zero), Quaternion::identity);
    EXPECT_NE(Quaternion::AngleAxis(0, Vector3::up), Quaternion::identity);
    ExpectNear(Quaternion::identity * Vector3{1, 2, 3}, {1, 2, 3});
}

TEST(Quaternions, EulerAnglesGoInAndOut) {
    Quaternion q;
    // The angles are in radians. The second set turns about all three axes at once, so a mistake
    // in their order would show.
    for (const Vector3 angles : {Vector3{0, 0, Math::PI / 2}, Vector3{0.3f, -0.8f, 1.9f}}) {
        q.SetEulerAngles(angles);
        EXPECT_NEAR(q.Length(), 1, 1e-6f);
        ExpectNear(q.EulerAngles(), angles);
    }
}

}  // namespace
}  // namespace util
