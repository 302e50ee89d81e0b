#pragma once

#include "simulation/track/Path.h"

namespace simulation {

// Steps along the way of the units, from the start of a track to where it leaves the map.
class TrackWalk {
public:
    explicit TrackWalk(Path& start) : path_(&start) {}

    // The point so much further on.
    Vector3 Step(float by) {
        ++steps_;
        distance_ += by;
        path_ = &path_->DistanceToPath(distance_, nullptr);
        return path_->DistanceToPointSTL(distance_);
    }
    bool IsOver() const { return path_->IsEndOfMap(distance_) || steps_ >= kMostSteps; }

private:
    static constexpr int kMostSteps = 10000;  // tracks may lead into a circle, and steps may be of length 0
    Path* path_;
    float distance_ = 0;
    int steps_ = 0;
};

// A random value of a range, for a draw from 0 to 1.
inline float Within(float min, float max, double draw) { return min + (max - min) * static_cast<float>(draw); }

// A point beside another one, in a random direction.
inline Vector2 Beside(Vector3 point, float distance, double draw) {
    Vector2 aside = Vector2::forward;
    aside.Rotate(static_cast<float>(draw) * 360);
    return point.ToVector2() + aside * distance;
}

}  // namespace simulation
