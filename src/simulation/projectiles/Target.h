#pragma once

#include <optional>

#include "simulation/objects/RootObject.h"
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
    Vector3 lastQuorbPosition{0, 0, 0};  // where the unit aimed at was last seen; the same for a tower

    Target() = default;
    explicit Target(Quorb* unit, Vector3 offset = {0, 0, 0});
    explicit Target(PathSegment& segment) : pathSegment(&segment) {}
    Target(PathSegment& segment, Vector3 point) : pathSegment(&segment), position(point) {}
    explicit Target(Vector3 point) : position(point) {}
    explicit Target(Tower& aim);

    // A unit decides before a stretch, a tower and a point.
    bool IsValid() const;
    // A point decides before a unit, a stretch and a tower. Remembers where the unit is; a constant target does not,
    // and once the unit is gone it answers what was remembered last.
    std::optional<Vector3> Position();
    std::optional<Vector3> Position() const;

    void State(MatchState& state) const;
};

// A unit, and the stretch of track that it stands on.
struct QuorbTargetProxy {
    Handle<Quorb> quorb;
    PathSegment* segment = nullptr;

    float Distance() const;
};

}  // namespace simulation
