#pragma once

#include <span>
#include <vector>

#include "util/Vectors.h"

namespace simulation {

using namespace util;

// A part of a way, by distances along it.
struct DistanceBracket {
    float min, max;

    float Centre() const { return min + (max - min) * 0.5f; }
    float Length() const { return max - min; }
};

// A way through points of its own, which has nothing to do with the map's tracks.
class PathImpl {
public:
    PathImpl() = default;
    explicit PathImpl(const std::vector<Vector3>& points) { Set(points); }
    void Set(std::span<const Vector3> points, bool isMirrored = false);  // in x; keeps its storage

    bool IsEmpty() const { return points_.empty(); }
    float Length() const { return points_.empty() ? 0 : points_.back().distance; }
    Vector3 DistanceToPoint(float distance) const;  // outside of it: the last point
    float FindPathMax() const;                      // the largest x, at least 0

    // As it is seen from above. Those with a list add to it.
    void FindIntersections(Vector2 a, Vector2 b, std::vector<Vector2>& list) const;
    void FindDistanceSegmentsInCircle(Vector2 centre, float radius, std::vector<DistanceBracket>& list) const;
    bool IsPointInside(Vector2 point) const;  // of a way that ends where it began
    Vector2 GetClosestPoint(Vector2 point) const;

private:
    struct PointAndDistance {
        Vector3 point;
        float distance;  // from the first point
    };
    std::vector<PointAndDistance> points_;
};

}  // namespace simulation
