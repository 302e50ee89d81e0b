#pragma once

#include <span>
#include <vector>

#include "util/Geometry.h"

namespace util {

// An outline over x and y; the last corner joins the first. It never changes, so an area and its copies can share it.
class Polygon final : public Counted {
public:
    explicit Polygon(std::vector<Vector2> points);
    static Ref<Polygon> FromCoordinates(std::span<const float> coordinates);  // x, y, x, y...

    const std::vector<Vector2> points;
    const Vector2 minPoint, maxPoint;  // the box around the corners

    // Counts the edges between the point and a far corner of the world, which lies below and to the left of every map.
    // A line that hits a corner exactly counts both of its edges.
    bool IsPointInside(Vector2 point) const;

    bool Intersects(Vector2 a, Vector2 b) const;
    // The first crossed edge, in the order of the corners, and where it is crossed. False when both ends lie outside
    // the box around the polygon, even if the segment runs right across.
    bool Intersects(Vector2 from, Vector2 to, Vector2& p0, Vector2& p1, Vector2& ip) const;

    // These add every crossing to the list, edge by edge.
    void FindIntersections(Vector2 a, Vector2 b, std::vector<Vector2>& list) const;
    void FindIntersections(Vector2 center, float radius, std::vector<Vector2>& list) const;
    void FindIntersections(const AABB& box, std::vector<Vector2>& list) const;

    Vector2 FindClosestPointOnEdge(Vector2 point) const;
    AABB GetBounds() const { return {minPoint, maxPoint}; }
    bool IsConvex() const;

    // Adds triangles that make up the polygon, whose corners must go clockwise (y up). What has no ear left stays out.
    void TriangulatePolygon(std::vector<Ref<Polygon>>& list) const;
    static bool IsEar(int i, std::span<const Vector2> points);
    // The polygon with the triangle added at the edge that they share, or null.
    static Ref<Polygon> Add(const Polygon& a, const Polygon& triangle);

    // Circles that cover the inside, largest first, none smaller than minRadius.
    static std::vector<Ref<Circle>> FillPolygon(const Polygon& polygon, float minRadius);

private:
    Polygon(const AABB& bounds, std::vector<Vector2>&& points);
};

}  // namespace util
