#pragma once

#include <span>
#include <vector>

#include "util/Vectors.h"

namespace simulation {

using namespace util;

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

private:
    struct PointAndDistance {
        Vector3 point;
        float distance;  // from the first point
    };
    std::vector<PointAndDistance> points_;
};

}  // namespace simulation
