#include "simulation/track/PathImpl.h"

#include "util/Numbers.h"

namespace simulation {

void PathImpl::Set(std::span<const Vector3> points, bool isMirrored) {
    points_.clear();
    for (Vector3 point : points) {
        if (isMirrored) point.x = -point.x;
        points_.push_back(
            {point, points_.empty() ? 0 : points_.back().distance + point.Distance(points_.back().point)});
    }
}

Vector3 PathImpl::DistanceToPoint(float distance) const {
    if (points_.empty()) return Vector3::zero;
    for (std::size_t i = 1; i < points_.size(); ++i) {
        const auto &from = points_[i - 1], &to = points_[i];
        if (distance < from.distance || distance >= to.distance) continue;
        const Vector3 way = to.point - from.point;
        return from.point + way * ((distance - from.distance) / way.Magnitude());
    }
    return points_.back().point;
}

float PathImpl::FindPathMax() const {
    float max = 0;
    for (const PointAndDistance& corner : points_) max = Max(max, corner.point.x);
    return max;
}

}  // namespace simulation
