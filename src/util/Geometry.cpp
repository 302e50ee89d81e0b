/*
 * Computes points on circles and ellipses, angles between vectors, contacts of a segment with a
 * circle or a box, and points along Bézier curves. The contact tests write the segment as a + t *
 * (b - a) and solve for t, so 0 to 1 means on the segment. Nothing is shared between calls but a
 * table of directions, filled at its first use.
 */
#include "util/Geometry.h"

#include <array>
#include <cassert>
#include <limits>

namespace util {

Vector3 Circle::PointOnCircumference(float angle) const {
    return position + Math::PointOnCircleCircumference(angle, radius).ToVector3();
}

namespace Math {

static std::array<Vector3, 360> MakeDirections() {
    std::array<Vector3, 360> directions;
    for (int degree = 0; degree < 360; ++degree) {
        const auto [s, c] = SinCos(static_cast<float>(degree) * Deg2Rad);
        directions[degree] = {c, s, 0};
    }
    return directions;
}

Vector3 AngleToVector3(float angle) {
    static const std::array<Vector3, 360> rotationCache = MakeDirections();
    // The remainder keeps the sign of the angle, so -90 stays -90 here and becomes entry 270
    // below.
    const int degree = TruncToInt(angle) % 360;
    return rotationCache[degree < 0 ? degree + 360 : degree];
}

Vector2 PointOnCircleCircumference(float angle, float radius) {
    return PointOnElipseCircumference(angle, radius, radius);
}

// Width and height are half axes. The angle is the parameter of the ellipse, not the direction of
// the point unless both are equal: 45 with 2 and 1 gives about (1.41, 0.71), which lies at some 27
// degrees.
Vector2 PointOnElipseCircumference(float angle, float width, float height) {
    const auto [s, c] = SinCos(angle * Deg2Rad);
    return {c * width, s * height};
}

float Angle(Vector3 a, Vector3 b) {
    const float lengths = Sqrt(a.MagnitudeSquared() * b.MagnitudeSquared());
    // A vector without length has no direction; this also keeps the division below from zero.
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient just past 1, where the arc cosine is not a number.
    return Acos(Clamp(a.Dot(b) / lengths, -1.0f, 1.0f)) * Rad2Deg;
}

// Positive when b is turned from a in the sense from +x to +y: (1, 0) to (0, 1) gives 90, the
// reverse -90.
float SignedAngle(Vector3 a, Vector3 b) { return a.Cross(b).z < 0 ? -Angle(a, b) : Angle(a, b); }

CircleIntersectionType FindIntersectionLineCircle(Vector2 a, Vector2 b, Vector2 center, float radius, Vector2& in,
                                                  Vector2& out) {
    in = out = {0, 0};
    const Vector2 d = b - a;
    const Vector2 f = a - center;
    const float A = d.Dot(d);
    const float B = 2 * f.Dot(d);
    const float C = f.Dot(f);
    // Puts the segment into the equation of the circle, A t² + B t + C - r² = 0. From (-2, 0) to
    // (2, 0) with radius 1 around the origin, A = 16, B = -16 and C = 4 give 64, hence t1 = 0.25
    // and t2 = 0.75: impale, at x = -1 and x = 1.
    const float discriminant = B * B + (A * -4) * (C - radius * radius);
    // Negated so that a value that is not a number ends here too.
    if (!(discriminant >= 0)) return CircleIntersectionType::none;

    const float root = Sqrt(discriminant);
    const float t1 = (-B - root) / (A + A);
    const float t2 = (root - B) / (A + A);
    in = {d.x * t1 + a.x, t1 * d.y + a.y};
    out = {t2 * d.x + a.x, t2 * d.y + a.y};
    const bool enters = t1 >= 0 && t1 <= 1;
    const bool exits = t2 >= 0 && t2 <= 1;
    if (enters) return exits ? CircleIntersectionType::impale : CircleIntersectionType::enter;
    return exits ? CircleIntersectionType::exit : CircleIntersectionType::none;
}

bool FindIntersectionLineAABB(Vector2 a, Vector2 b, Vector2 center, float width, float height, Vector2& out) {
    out = {0, 0};
    // The part of the line, as shares of a-b, that lies between the two sides of the box, first across and then along.
    float first = std::numeric_limits<float>::lowest();
    float last = std::numeric_limits<float>::max();

    const float dx = b.x - a.x;
    const float halfWidth = width * 0.5f;
    const float minX = center.x - halfWidth;
    if (dx != 0) {
        const float t1 = (minX - a.x) / dx;
        const float t2 = (halfWidth + center.x - a.x) / dx;
        // Min and Max put the two sides in the order they are met, since dx may be negative. From
        // (-2, 0) to (2, 0) through a box of width 2 at the origin, the shares are 0.25 and 0.75.
        first = Max(Min(t1, t2), first);
        last = Min(Max(t1, t2), last);
        if (first > last || last < 0) return false;
    } else if (minX > a.x || halfWidth + center.x < a.x) {
        return false;
    }

    const float dy = b.y - a.y;
    const float halfHeight = height * 0.5f;
    const float minY = center.y - halfHeight;
    if (dy != 0) {
        const float t3 = (minY - a.y) / dy;
        const float t4 = (halfHeight + center.y - a.y) / dy;
        first = Max(first, Min(t3, t4));
        last = Min(last, Max(t3, t4));
        // An empty range means that the line leaves one pair of sides before it gets between the
        // other.
        if (first >= 1 || last <= 0 || first > last) return false;
    } else if (minY > a.y || halfHeight + center.y < a.y) {
        return false;
    } else if (dx == 0) {
        first = 1;  // no segment, just a point in the box
    }
    if (first > 1) return false;
    out = {dx * first + a.x, dy * first + a.y};
    return true;
}

bool LineLineBoundingIntersection(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    const Vector2 ab = a - b;
    const Vector2 cd = c - d;
    const Vector2 apart = (a - ab * 0.5f) - (c - cd * 0.5f);
    // Twice the distance of the middles against the sum of the extents, which saves halving both.
    // The comparison is strict, so touching boxes don't count.
    return 2 * Abs(apart.x) < Abs(ab.x) + Abs(cd.x) && 2 * Abs(apart.y) < Abs(ab.y) + Abs(cd.y);
}

std::vector<Vector3> MakeBerierPoints(Vector3 startPosition, Vector3 endPosition, Vector3 startTangent,
                                      Vector3 endTangent, int division) {
    assert(division >= 0);
    std::vector<Vector3> points(division);
    for (int i = 0; i < division; ++i) {
        // Spreads t over the gaps, one fewer than the points: 5 points stand at 0, 0.25, 0.5, 0.75
        // and 1. A curve therefore needs two points or more, while 0 gives an empty list.
        const float t = static_cast<float>(i) / static_cast<float>(division - 1);
        const float u = 1 - t;
        points[i] = startPosition * (u * (u * u)) + startTangent * (u * u) * t * 3 + endTangent * u * (t * t) * 3 +
                    endPosition * (t * (t * t));
    }
    return points;
}

std::vector<Vector3> MakeQuadraticBezierPoints(Vector3 p0, Vector3 p1, Vector3 p2, int division) {
    assert(division >= 0);
    std::vector<Vector3> points(division);
    const float step = 1 / static_cast<float>(division - 1);
    for (int i = 0; i < division; ++i) points[i] = BezierCurve(p0, p1, p2, step * static_cast<float>(i));
    return points;
}

}  // namespace Math
}  // namespace util
