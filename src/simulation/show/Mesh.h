#pragma once

#include <vector>

#include "simulation/objects/RootBehavior.h"

namespace simulation {

// Triangles on the ground, for overlays.
struct Mesh {
    std::vector<int> triangles;      // three corners each
    std::vector<Vector2> uvs;        // one for each corner
    std::vector<Vector3> verticies;  // from `position`
    Vector3 position{0, 0, 0};
    bool isValid = true;  // false: in the colours of a refused place
};

class MeshBehavior : public RootBehavior {
public:
    SIMULATED(MeshBehavior, RootBehavior)
    Mesh mesh;
};

}  // namespace simulation
