#pragma once

#include <optional>

#include "simulation/core/RootObject.h"
#include "util/Vectors.h"

namespace simulation {

class PathSegment;
class Quorb;
class Tower;

// What a tower, a weapon or a shot aims at: a unit, a stretch of track, a point, a tower, or nothing.
struct Target {
    Handle<Quorb> quorb;
    PathSegment* pathSegment = nullptr;
    std::optional<Vector3> position;
    Handle<Tower> tower;
    Vector3 quorbTargetOffset{0, 0, 0};  // from the unit's position
    Vector3 lastQuorbPosition{0, 0, 0};  // where the aim at the unit was last seen

    Target() = default;
    explicit Target(Quorb* unit, Vector3 offset = {0, 0, 0});
    explicit Target(PathSegment& segment) : pathSegment(&segment) {}
    Target(PathSegment& segment, Vector3 point) : pathSegment(&segment), position(point) {}
    explicit Target(Vector3 point) : position(point) {}
    explicit Target(Tower& aim);

    // A unit decides before a stretch, a tower and a point.
    bool IsValid() const;
    // A point decides before a unit, a stretch and a tower. Remembers where the unit is.
    std::optional<Vector3> Position();
};

// A unit, and the stretch of track that it stands on.
struct QuorbTargetProxy {
    Handle<Quorb> quorb;
    PathSegment* segment = nullptr;

    float Distance() const;
};

}  // namespace simulation
