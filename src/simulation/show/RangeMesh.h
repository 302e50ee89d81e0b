#pragma once

#include "simulation/show/Mesh.h"

namespace simulation {

// The circle that a tower reaches at this place, with the shadows of what it cannot see through. Set the position
// afterwards.
class RangeMesh final : public MeshBehavior {
public:
    SIMULATED(RangeMesh, MeshBehavior)
    static Mesh GetMeshStatically(const Simulation& sim, const Vector3& position, float range, bool ignoreBlockers);
};

// For a tower that reaches the whole map: all that it cannot see from this place. The behaviour marks such a tower.
class GlobalRangeMesh final : public MeshBehavior {
public:
    SIMULATED(GlobalRangeMesh, MeshBehavior)
    static Mesh CalculateVisibilityPolygon(const Simulation& sim, const Vector3& position, float radius);
};

}  // namespace simulation
