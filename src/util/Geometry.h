#pragma once

#include <vector>

#include "util/Vectors.h"

// Shapes over x and y, intersections and curves. Circles and directions count their angles from +x towards +y, in
// degrees, unlike the rotation of a vector.
namespace util {

struct AABB {
    Vector2 minBounds, maxBounds;

    constexpr Vector2 GetCenter() const { return (minBounds + maxBounds) * 0.5f; }
    constexpr float GetWidth() const { return maxBounds.x - minBounds.x; }
    constexpr float GetHeight() const { return maxBounds.y - minBounds.y; }

    // Touching is no collision, for circles and for boxes.
    constexpr bool CircleCollision(Vector2 position, float radius) const {
        const Vector2 nearest{Math::Max(minBounds.x, Math::Min(position.x, maxBounds.x)),
                              Math::Max(minBounds.y, Math::Min(position.y, maxBounds.y))};
        return position.DistanceSquared(nearest) < radius * radius;
    }
    constexpr bool AABBCollision(const AABB& other) const {
        return maxBounds.x > other.minBounds.x && minBounds.x < other.maxBounds.x && maxBounds.y > other.minBounds.y &&
               minBounds.y < other.maxBounds.y;
    }
};

class Circle final : public Counted {
public:
    Circle() = default;
    Circle(float radius, Vector3 position) : position(position), radius(radius) {}

    bool IsPointInside(Vector3 point) const { return position.DistanceSquared(point) <= radius * radius; }
    // Weaker than it sounds: a circle that reaches out a little still counts.
    bool Contains(const Circle& other) const {
        return position.DistanceSquared(other.position) + other.radius * other.radius <= radius * radius;
    }
    float Circumference() const { return Math::CircleCircumference(radius); }
    Vector3 PointOnCircumference(float angle) const;

    Vector3 position{};  // z is the height at which the circle lies
    float radius = 0;
};

namespace Math {

// The unit direction of the whole degree, from a table; any angle will do.
Vector3 AngleToVector3(float angle);
Vector2 PointOnCircleCircumference(float angle, float radius);
Vector2 PointOnElipseCircumference(float angle, float width, float height);

float Angle(Vector3 a, Vector3 b);  // unsigned, 0 to 180
inline float Angle(Vector2 a, Vector2 b) { return Angle(a.ToVector3(), b.ToVector3()); }
float SignedAngle(Vector3 a, Vector3 b);

// 1 for a point on the line.
constexpr float FindSideOfLineFromPoint(Vector2 point, Vector2 a, Vector2 b) {
    return Sign((point.y - a.y) * (b.x - a.x) - (point.x - a.x) * (b.y - a.y));
}

// The segments a-b and c-d, ends included. `out` is (0, 0) where they don't cross.
inline bool FindIntersectionLineLine(Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2& out) {
    out = {0, 0};
    const Vector2 r = b - a;
    const Vector2 s = d - c;
    const float determinant = r.x * s.y - r.y * s.x;
    if (determinant > -Epsilon && determinant < Epsilon) return false;  // parallel, or no segment at all
    const float inverse = 1 / determinant;
    const float u = (r.y * (c.x - a.x) - r.x * (c.y - a.y)) * inverse;
    if (u > 1 || u < 0) return false;
    const float t = ((c.x - a.x) * s.y - (c.y - a.y) * s.x) * inverse;
    if (t < 0 || t > 1) return false;
    out = {r.x * t + a.x, r.y * t + a.y};
    return true;
}

enum class CircleIntersectionType { none, impale, enter, exit };

// `in` and `out` are where the endless line crosses the circle, even when the segment a-b doesn't reach that far; the
// result says which of them lie on the segment. A segment wholly inside gives none.
CircleIntersectionType FindIntersectionLineCircle(Vector2 a, Vector2 b, Vector2 center, float radius, Vector2& in,
                                                  Vector2& out);

// The first contact of the segment a-b with the box. When a lies inside, that point lies behind it.
bool FindIntersectionLineAABB(Vector2 a, Vector2 b, Vector2 center, float width, float height, Vector2& out);

// Whether the boxes around two segments overlap.
bool LineLineBoundingIntersection(Vector2 a, Vector2 b, Vector2 c, Vector2 d);

inline Vector2 GetClosestPointOnLineSegment(Vector2 point, Vector2 a, Vector2 b) {
    const Vector2 ab = b - a;
    const float t = (point - a).Dot(ab) / ab.MagnitudeSquared();
    if (t < 0) return a;
    if (t > 1) return b;
    return a + ab * t;
}

constexpr Vector3 BezierCurve(Vector3 p0, Vector3 p1, Vector3 p2, float t) {
    const float u = 1 - t;
    return p0 * u * u + p1 * 2 * u * t + p2 * t * t;
}

// So many points along a curve, both ends included. The tangents of the first are its inner control points.
std::vector<Vector3> MakeBerierPoints(Vector3 startPosition, Vector3 endPosition, Vector3 startTangent,
                                      Vector3 endTangent, int division);
std::vector<Vector3> MakeQuadraticBezierPoints(Vector3 p0, Vector3 p1, Vector3 p2, int division);

}  // namespace Math
}  // namespace util
