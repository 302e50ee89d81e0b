/*
 * Keeps a line of corners, each with the distance walked to reach it, and answers questions of
 * place about it. Set replaces the whole line, and the other methods work on what it left.
 * Distances are measured in space, while crossings, circles and closeness are judged from above,
 * without height.
 */
#include "simulation/track/PathImpl.h"

#include "util/Geometry.h"
#include "util/Numbers.h"

namespace simulation {

void PathImpl::Set(std::span<const Vector3> points, bool isMirrored) {
    points_.clear();
    for (Vector3 point : points) {
        if (isMirrored) point.x = -point.x;
        // The last entry is still the corner before this one, so distances add up as the line
        // grows.
        points_.push_back(
            {point, points_.empty() ? 0 : points_.back().distance + point.Distance(points_.back().point)});
    }
}

Vector3 PathImpl::DistanceToPoint(float distance) const {
    if (points_.empty()) return Vector3::zero;
    for (std::size_t i = 1; i < points_.size(); ++i) {
        const auto &from = points_[i - 1], &to = points_[i];
        // A corner belongs to the stretch after it, and two corners at one spot are passed over
        // instead of dividing by zero.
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

void PathImpl::FindIntersections(Vector2 a, Vector2 b, std::vector<Vector2>& list) const {
    for (std::size_t i = 1; i < points_.size(); ++i) {
        Vector2 crossing;
        if (Math::FindIntersectionLineLine(a, b, points_[i - 1].point.ToVector2(), points_[i].point.ToVector2(),
                                           crossing))
            list.push_back(crossing);
    }
}

// The point of a stretch that lies above this one.
static Vector3 FlatPointTo3DPoint(Vector2 flat, Vector3 from, Vector3 to) {
    // On a stretch that climbs from 0 to 4, a point halfway along gets height 2.
    return from + (to - from) * (from.ToVector2().Distance(flat) / from.ToVector2().Distance(to.ToVector2()));
}

// Stretch by stretch and not crossing by crossing: a corner that lies on the circle would count twice.
void PathImpl::FindDistanceSegmentsInCircle(Vector2 centre, float radius, std::vector<DistanceBracket>& list) const {
    using Crossing = Math::CircleIntersectionType;
    // Brackets of earlier calls stay as they are; only those added from here on are joined.
    const std::size_t first = list.size();
    for (std::size_t i = 1; i < points_.size(); ++i) {
        const PointAndDistance &from = points_[i - 1], &to = points_[i];
        const Vector2 a = from.point.ToVector2(), b = to.point.ToVector2();
        Vector2 in, out;
        const Crossing crossing = Math::FindIntersectionLineCircle(a, b, centre, radius, in, out);
        // Without a crossing the stretch is wholly in or wholly out, and one end tells which.
        if (crossing == Crossing::none && a.Distance(centre) > radius) continue;
        const auto distanceAt = [&](Vector2 flat) {
            return from.distance + from.point.Distance(FlatPointTo3DPoint(flat, from.point, to.point));
        };
        const bool enters = crossing == Crossing::enter || crossing == Crossing::impale;
        const bool leaves = crossing == Crossing::exit || crossing == Crossing::impale;
        const DistanceBracket inside{enters ? distanceAt(in) : from.distance, leaves ? distanceAt(out) : to.distance};
        // With a corner at 10 and a circle entered at 6 and left at 18, {6, 10} and {10, 18}
        // become {6, 18}.
        if (list.size() > first && list.back().max >= inside.min) list.back().max = inside.max;
        else list.push_back(inside);
    }
}

bool PathImpl::IsPointInside(Vector2 point) const {
    constexpr Vector2 kOutside{-999, -999};
    std::vector<Vector2> crossings;
    // Each crossing on the way from outside changes sides, so an odd count ends inside. Nothing
    // joins the last corner to the first, so a closed outline has to repeat its first point.
    FindIntersections(kOutside, point, crossings);
    return crossings.size() % 2 == 1;
}

Vector2 PathImpl::GetClosestPoint(Vector2 point) const {
    // Also the answer when there are fewer than two corners.
    Vector2 closest{-3000, 0};  // far off every map
    for (std::size_t i = 1; i < points_.size(); ++i) {
        const Vector2 candidate =
            Math::GetClosestPointOnLineSegment(point, points_[i - 1].point.ToVector2(), points_[i].point.ToVector2());
        if (candidate.DistanceSquared(point) < closest.DistanceSquared(point)) closest = candidate;
    }
    return closest;
}

}  // namespace simulation
