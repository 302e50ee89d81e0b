/*
 * Turns six points around the tower into a closed flight loop and tells where a given share of the
 * way lies. SetPath stores the points relative to the tower, and BuildPath makes curve nodes from
 * them and sums the segment lengths. An empty pathLength_ means that there is no loop, and the
 * queries then answer with a circle and a fixed length. SelectPoint changes only the points, so
 * the curve stays as it was until the next SetPath.
 */
#include "simulation/attacks/CustomMovementPattern.h"

#include <algorithm>

#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "util/Geometry.h"

namespace simulation {

SIMULATION_CLASS(CustomMovementPattern)

static constexpr float kPointDistance = 40;

void CustomMovementPattern::SetPath(std::span<const Vector2> points) {
    path_ = {};
    // Points after the sixth are dropped. Missing ones stay at zero, so with three points given
    // the loop also leads over the tower.
    std::copy_n(points.begin(), std::min<std::size_t>(points.size(), pointMax), path_.begin());
    BuildPath();
    // RecalculatePathSpeed hands this out once and clears it, which tells the caller that the
    // length may have changed.
    recalculated_ = true;
    Redraw();
}

CustomInputData CustomMovementPattern::GetTargetTypeCustomInputData() const {
    return SelectTargetCIData{
        .targetImageId = Definition().nodeDisplay, .helperMessage = "Course Message", .numberOfPoints = pointMax};
}

void CustomMovementPattern::ApplyTargetTypeData(const CustomInputAnswer& data) {
    const auto* points = std::get_if<std::vector<Vector2>>(&data);
    if (!points) return;
    std::vector<Vector2> fromTower = *points;
    // The answer holds places on the map, while path_ counts from the tower.
    for (Vector2& point : fromTower) point -= attack->tower->Position().ToVector2();
    SetPath(fromTower);
}

void CustomMovementPattern::StartDraw() {
    Draw(Definition().display, Definition().displayCount);
    // Without a loop the nodes would all lie on the tower, so only the dots of the circle are
    // shown.
    if (pathLength_.empty()) return;
    const Vector2 tower = attack->tower->Position().ToVector2();
    for (int i = 0; i < pointMax; ++i)
        nodeImages_[i].Show(Sim(), Definition().nodeDisplay, (tower + path_[i]).ToVector3());
}

void CustomMovementPattern::StopDraw() {
    DrawnPattern::StopDraw();
    for (Marker& image : nodeImages_) image.Hide();
}

void CustomMovementPattern::SelectPoint(Vector2 point) {
    const Vector2 at = point - attack->tower->Position().ToVector2();
    int near = 0, nearest = 0;
    for (int i = 0; i < pathIndex_; ++i) {
        // Only the points before pathIndex_ are compared. A distance of exactly 40 no longer
        // counts as near.
        if (path_[i].Distance(at) >= kPointDistance) continue;
        ++near;
        nearest = i;
    }
    if (pathIndex_ < pointMax) path_[pathIndex_] = at;
    if (near == 1) path_[nearest] = at;
    // With all six points placed and none near, the selection changes nothing.
    if (near == 0 && pathIndex_ < pointMax) ++pathIndex_;
}

void CustomMovementPattern::State(MatchState& state) {
    for (const Vector2& point : path_) state.Add("path", point.ToVector3());
    state.Add("pathIndex", pathIndex_);
    state.Add("recalculated", recalculated_);
}

// ---- the loop -------------------------------------------------------------------------------------------------------

static Vector2 Direction(Vector2 way) { return way.MagnitudeSquared() > 0 ? way.Normalized() : Vector2{0, 0}; }

// The curve cuts corners. Where the way would lead almost straight back, the plane flies around the point instead.
void CustomMovementPattern::AddCorner(Vector2 point, Vector2 previous, Vector2 next) {
    const Vector2 toPrevious = Direction(previous - point), toNext = Direction(next - point);
    const Vector2 middle = Direction((next - point) + (previous - point));
    const Vector2 side = Direction(middle.Perpendicular());
    // Shares of 40 units: the nodes lie 12 units before and after the point, with their markers at
    // 18 and 6.
    const auto away = [&](Vector2 direction, float share) { return point + direction * kPointDistance * share; };
    const Node in{away(toPrevious, 0.45f), away(toPrevious, 0.3f), away(toPrevious, 0.15f)};
    const Node out{away(toNext, 0.15f), away(toNext, 0.3f), away(toNext, 0.45f)};
    finalPath_.push_back(in);
    // The angle lies between the ways to both neighbours, so 180 is straight on and near 0 is a
    // turn back. Only the latter gets two more nodes.
    if (const float corner = toNext.AngleBetween(toPrevious); corner >= -45 && corner <= 45) {
        const auto around = [&](Vector2 apex, const Node& neighbour, float direction) {
            const Vector2 along = Direction(Direction((neighbour.node - apex) + (point - apex)).Perpendicular());
            const float reach = (point - apex).AngleBetween(along) > 90 ? kPointDistance : -kPointDistance;
            const Vector2 handle = along * reach * 0.15f * 1.5f * direction;
            // Pushes the node 18 units (40 * 0.3 * 1.5) beyond the point, away from the
            // neighbours. The two nodes also stand 18 units to either side, which gives the turn
            // its width.
            const Vector2 centre = apex - middle * kPointDistance * 0.3f * 1.5f;
            return Node{centre + handle, centre, centre - handle};
        };
        const Vector2 apart = side * (toNext.AngleBetween(side) > 90 ? kPointDistance : -kPointDistance) * 0.3f * 1.5f;
        finalPath_.push_back(around(point + apart, in, 1));
        finalPath_.push_back(around(point - apart, out, -1));
    }
    // The nodes must be added in the order of flight, as each segment joins one to the next.
    finalPath_.push_back(out);
}

Vector2 CustomMovementPattern::PointOnSegment(int segment, float t) const {
    const Node& from = finalPath_[segment];
    // The remainder closes the loop: after the last node comes the first.
    const Node& to = finalPath_[(segment + 1) % finalPath_.size()];
    return Vector2::QuadraticBezier(from.node, from.postMarker, to.priorMarker, to.node, t);
}

void CustomMovementPattern::BuildPath() {
    constexpr int kSamples = 50;
    finalPath_.clear();
    for (int i = 0; i < pointMax; ++i)
        AddCorner(path_[i], path_[(i + pointMax - 1) % pointMax], path_[(i + 1) % pointMax]);
    pathLength_.clear();
    float total = 0;
    Vector2 last = finalPath_[0].node;
    for (int segment = 0; segment < static_cast<int>(finalPath_.size()); ++segment) {
        float length = 0;
        // The first sample of a segment is the last one of the segment before, so it adds no
        // length.
        for (int i = 0; i <= kSamples; ++i) {
            const Vector2 at = PointOnSegment(segment, static_cast<float>(i) / kSamples);
            length += at.Distance(last);
            last = at;
        }
        total += length;
        pathLength_.push_back(total);
    }
    if (total <= 0) pathLength_.clear();  // all points at the tower: none have been set
}

Vector2 CustomMovementPattern::GetPathPosition(float t) {
    return pathLength_.empty() ? Math::PointOnCircleCircumference(t * 360, 80) : GetPositionOnPath(t);
}

// Needs a loop, since back() must not be called on an empty vector, and t from 0 to 1. With sums
// of 30, 50 and 100, t = 0.4 means 40 units along: that is segment 1, which starts at 30 and is 20
// long, so the curve is read at 0.5.
Vector2 CustomMovementPattern::GetPositionOnPath(float t) const {
    const float along = pathLength_.back() * t;
    const int last = static_cast<int>(pathLength_.size()) - 1;
    int segment = 0;
    while (segment < last && pathLength_[segment] < along) ++segment;
    const float start = segment > 0 ? pathLength_[segment - 1] : 0;
    const float length = pathLength_[segment] - start;
    // Points that coincide can make segments without length, which must not be divided by.
    return PointOnSegment(segment, length > 0 ? (along - start) / length : 0);
}

float CustomMovementPattern::GetPathLength() {
    if (pathLength_.empty()) return 565.4867f;
    float length = 0;
    for (int i = 0; i < 99; ++i) {
        const Vector2 from = GetPositionOnPath(static_cast<float>(i) * 0.01f);
        length += from.Distance(GetPositionOnPath(static_cast<float>(i + 1) * 0.01f));
    }
    return length;
}

}  // namespace simulation
