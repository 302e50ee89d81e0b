#pragma once

#include "simulation/space/CommonBehaviorProxy.h"
#include "util/SizedList.h"

namespace simulation {

class MapBlocker;

// One circle more, for things that a single one does not fit.
struct CollisionGroupData {
    Vector3 offset;
    float radius;
    Vector3 precalculatedOffset;  // turned to where the thing faces now
};

// What takes part in collisions: units, shots and the blockers of the map.
class Collidable : public CommonBehaviorProxy {
public:
    SIMULATED(Collidable, CommonBehaviorProxy)

    float vsBlockerRadius = 0;
    SizedList<CollisionGroupData> additionalCollisions;

    float Radius() const { return radius_; }
    void SetRadius(float radius);

    virtual bool ShouldCollideWithMap(MapBlocker&) { return true; }

private:
    float radius_ = 0;
};

}  // namespace simulation
