/*
 * Answers geometric questions about closed outlines and cuts them into triangles or fills them
 * with circles. The edge queries run through AnyEdge, which passes each edge, the closing one
 * included, to a small function that can stop the walk. The box is worked out once, at
 * construction, and turns points away before an edge is looked at. Triangulation cuts ears from a
 * copy of the corners, while filling combines the inside test with the distance to the nearest
 * edge.
 */
#include "util/Polygon.h"

#include <algorithm>
#include <cassert>
#include <limits>

namespace util {
namespace {

constexpr float kFar = std::numeric_limits<float>::max();

// Without points the box stays inside out, its minimum above its maximum, and IsOutside then holds
// for ordinary points.
AABB CalcMinMaxPoints(std::span<const Vector2> points) {
    AABB bounds{{kFar, kFar}, {-kFar, -kFar}};
    for (const Vector2 point : points) {
        bounds.minBounds = {Math::Min(bounds.minBounds.x, point.x), Math::Min(bounds.minBounds.y, point.y)};
        bounds.maxBounds = {Math::Max(bounds.maxBounds.x, point.x), Math::Max(bounds.maxBounds.y, point.y)};
    }
    return bounds;
}

bool IsOutside(const AABB& bounds, Vector2 point) {
    return point.x < bounds.minBounds.x || point.y < bounds.minBounds.y || point.x > bounds.maxBounds.x ||
           point.y > bounds.maxBounds.y;
}

// Calls visit(start, end) for every edge in order, until it returns true; says whether it did.
template <class Visit>
bool AnyEdge(std::span<const Vector2> points, Visit visit) {
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (visit(points[i], points[i + 1 < points.size() ? i + 1 : 0])) return true;
    }
    return false;
}

// Leaves out the edges without a length.
template <class Visit>
void ForEachRealEdge(std::span<const Vector2> points, Visit visit) {
    AnyEdge(points, [&](Vector2 start, Vector2 end) {
        if (start != end) visit(start, end);
        return false;
    });
}

// Every crossed edge flips the answer, so an odd number means inside. In a square from (0, 0) to
// (10, 10), the line to (5, 3) crosses only the bottom edge, near x = 2: one flip, inside.
bool IsInside(std::span<const Vector2> points, const AABB& bounds, Vector2 point) {
    if (IsOutside(bounds, point)) return false;
    bool inside = false;
    AnyEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 crossing;
        inside ^= Math::FindIntersectionLineLine({-999, -999}, point, start, end, crossing);
        return false;
    });
    return inside;
}

// Above 0 when the outline turns to the left at this corner.
float Turn(Vector2 previous, Vector2 corner, Vector2 next) {
    const Vector2 in = corner - previous;
    const Vector2 out = next - corner;
    return out.y * in.x - out.x * in.y;
}

}  // namespace

// The box can be read from the corners in the same call because std::move is only a cast here: the
// other constructor takes a reference, and the vector is emptied in its initializers. Taken by
// value, it could be empty before the box is computed.
Polygon::Polygon(std::vector<Vector2> corners) : Polygon(CalcMinMaxPoints(corners), std::move(corners)) {}

Polygon::Polygon(const AABB& bounds, std::vector<Vector2>&& corners)
    : points(std::move(corners)), minPoint(bounds.minBounds), maxPoint(bounds.maxBounds) {}

Ref<Polygon> Polygon::FromCoordinates(std::span<const float> coordinates) {
    // The loop reads two numbers at a time, so an odd count would read past the end.
    assert(coordinates.size() % 2 == 0);
    std::vector<Vector2> corners;
    for (std::size_t i = 0; i < coordinates.size(); i += 2) corners.push_back({coordinates[i], coordinates[i + 1]});
    return new Polygon(std::move(corners));
}

bool Polygon::IsPointInside(Vector2 point) const { return IsInside(points, GetBounds(), point); }

bool Polygon::Intersects(Vector2 a, Vector2 b) const {
    return AnyEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 crossing;
        return Math::FindIntersectionLineLine(a, b, start, end, crossing);
    });
}

// The three results are written only when a crossing is found; otherwise they keep what the caller
// had in them.
bool Polygon::Intersects(Vector2 from, Vector2 to, Vector2& p0, Vector2& p1, Vector2& ip) const {
    if (IsOutside(GetBounds(), from) && IsOutside(GetBounds(), to)) return false;
    return AnyEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 crossing;
        if (!Math::FindIntersectionLineLine(from, to, start, end, crossing)) return false;
        p0 = start;
        p1 = end;
        ip = crossing;
        return true;
    });
}

void Polygon::FindIntersections(Vector2 a, Vector2 b, std::vector<Vector2>& list) const {
    AnyEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 crossing;
        if (Math::FindIntersectionLineLine(a, b, start, end, crossing)) list.push_back(crossing);
        return false;
    });
}

// One edge can add two points: an impaled circle gives both in and out, while the types enter and
// exit each give the one point that belongs to them.
void Polygon::FindIntersections(Vector2 center, float radius, std::vector<Vector2>& list) const {
    using enum Math::CircleIntersectionType;
    ForEachRealEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 in, out;
        const auto type = Math::FindIntersectionLineCircle(start, end, center, radius, in, out);
        if (type == impale || type == enter) list.push_back(in);
        if (type == impale || type == exit) list.push_back(out);
    });
}

void Polygon::FindIntersections(const AABB& box, std::vector<Vector2>& list) const {
    ForEachRealEdge(points, [&](Vector2 start, Vector2 end) {
        Vector2 contact;
        if (Math::FindIntersectionLineAABB(start, end, box.GetCenter(), box.GetWidth(), box.GetHeight(), contact)) {
            list.push_back(contact);
        }
    });
}

// Of equally near points the one on the earlier edge wins, since only a smaller distance replaces
// it. Without a real edge the far starting point comes back.
Vector2 Polygon::FindClosestPointOnEdge(Vector2 point) const {
    Vector2 best{kFar, kFar};
    ForEachRealEdge(points, [&](Vector2 start, Vector2 end) {
        const Vector2 closest = Math::GetClosestPointOnLineSegment(point, start, end);
        if (closest.DistanceSquared(point) < best.DistanceSquared(point)) best = closest;
    });
    return best;
}

// Each corner must turn the same way as corner 0. A straight corner counts as not turning left, so
// it passes in a clockwise outline and fails in a counterclockwise one.
bool Polygon::IsConvex() const {
    const std::size_t count = points.size();
    const auto turnsLeft = [&](std::size_t i) {
        return Turn(points[(i + count - 1) % count], points[i], points[(i + 1) % count]) > 0;
    };
    for (std::size_t i = 1; i < count; ++i) {
        if (turnsLeft(i) != turnsLeft(0)) return false;
    }
    return true;
}

// With clockwise corners an ear turns right or runs straight, and no other corner lies in its
// triangle. The three corners of the triangle are left out by index, not by position.
bool Polygon::IsEar(int i, std::span<const Vector2> points) {
    const int count = static_cast<int>(points.size());
    if (i < 0 || i >= count) return false;
    const int previous = i == 0 ? count - 1 : i - 1;
    const int next = i == count - 1 ? 0 : i + 1;
    if (Turn(points[previous], points[i], points[next]) > 0) return false;

    const Vector2 triangle[] = {points[i], points[next], points[previous]};
    const AABB bounds = CalcMinMaxPoints(triangle);
    for (int j = 0; j < count; ++j) {
        if (j != i && j != next && j != previous && IsInside(triangle, bounds, points[j])) return false;
    }
    return true;
}

// Each cut removes one corner, so the loop ends, and n corners give n - 2 triangles if ears last.
// For A, B, C, D with an ear at A, the first triangle is A, B, D; B, C, D remain and cut(1) adds
// them as C, D, B.
void Polygon::TriangulatePolygon(std::vector<Ref<Polygon>>& list) const {
    if (points.size() <= 2) return;
    std::vector<Vector2> left = points;
    const auto cut = [&](std::size_t ear) {
        const std::size_t count = left.size();
        list.push_back(new Polygon({left[ear], left[(ear + 1) % count], left[(ear + count - 1) % count]}));
    };
    while (left.size() > 3) {
        std::size_t ear = 0;
        while (ear < left.size() && !IsEar(static_cast<int>(ear), left)) ++ear;
        if (ear == left.size()) return;
        cut(ear);
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
    }
    cut(1);
}

Ref<Polygon> Polygon::Add(const Polygon& a, const Polygon& triangle) {
    const std::span<const Vector2> tips = triangle.points;
    assert(tips.size() == 3);
    const int count = static_cast<int>(a.points.size());
    int first = -1, second = -1, tipFirst = -1, tipSecond = -1;
    for (int i = 0; i < count; ++i) {
        // Corners are shared only if they compare equal; a tip that was merely computed to lie
        // close by does not count. Index 3 means not found.
        const int tip = static_cast<int>(std::find(tips.begin(), tips.end(), a.points[i]) - tips.begin());
        if (tip == 3) continue;
        if (first < 0) {
            first = i;
            tipFirst = tip;
        } else {
            second = i;
            tipSecond = tip;
        }
    }
    if (second < 0) return nullptr;

    // The new corner goes between the two shared ones. If these are the first and the last, they
    // share the closing edge and it goes at the end: with four corners, 0 and 3 insert at 4, while
    // 1 and 2 insert at 2.
    const int after = first == 0 && second == count - 1 ? second : first;
    int third = 0;
    while (third < 2 && (third == tipFirst || third == tipSecond)) ++third;
    std::vector<Vector2> merged = a.points;
    merged.insert(merged.begin() + after + 1, tips[third]);
    return new Polygon(std::move(merged));
}

// Tries centres on a grid with steps of minRadius. Each circle reaches just to the nearest edge,
// and they are then chosen greedily from the largest down.
std::vector<Ref<Circle>> Polygon::FillPolygon(const Polygon& polygon, float minRadius) {
    // Also the step of both loops, which would never end with 0.
    assert(minRadius > 0);
    const AABB bounds = polygon.GetBounds();
    if (bounds.GetWidth() < 2 * minRadius || bounds.GetHeight() < 2 * minRadius) return {};

    struct Candidate {
        Vector2 center;
        float radius;
    };
    std::vector<Candidate> candidates;
    for (float y = bounds.minBounds.y + minRadius; y <= bounds.maxBounds.y - minRadius; y += minRadius) {
        for (float x = bounds.minBounds.x + minRadius; x <= bounds.maxBounds.x - minRadius; x += minRadius) {
            if (!polygon.IsPointInside({x, y})) continue;
            const float toEdge = polygon.FindClosestPointOnEdge({x, y}).DistanceSquared({x, y});
            if (toEdge > minRadius * minRadius) candidates.push_back({{x, y}, Math::Sqrt(toEdge)});
        }
    }
    // Stable: every peer must choose the same ones of equal circles.
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const Candidate& a, const Candidate& b) { return a.radius > b.radius; });

    std::vector<Ref<Circle>> chosen;
    // The limit is half of the circle chosen last, not of the largest, so radii of 8, 4 and 2 can
    // follow one another.
    for (const Candidate& candidate : candidates) {
        // They come by size, so every later one is too small as well.
        if (!chosen.empty() && candidate.radius < chosen.back()->radius * 0.5f) break;
        // Circles may overlap in part. For radii 2 and 1 the limit is 4 + 0.2 * 1 = 4.2, so
        // centres about 2.05 apart are enough.
        const bool overlaps = std::any_of(chosen.begin(), chosen.end(), [&](const Ref<Circle>& other) {
            return other->position.DistanceSquared2(candidate.center) <
                   other->radius * other->radius + 0.2f * (candidate.radius * candidate.radius);
        });
        if (!overlaps) chosen.push_back(new Circle(candidate.radius, candidate.center.ToVector3()));
    }
    return chosen;
}

}  // namespace util
