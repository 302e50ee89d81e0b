#pragma once

#include <span>
#include <vector>

#include "display/Forward.h"

namespace display {

// Many small meshes drawn as one, anew each frame. What does not fit goes to a copy of its object.
class Batch final : public Component {
public:
    COMPONENT(Batch, Component)
    static constexpr std::size_t kMostVertices = 10000, kMostIndices = 30000;

    // The indices count its own vertices. Throws std::invalid_argument for a mesh that no batch could hold.
    void Add(std::span<const Vector3> vertices, std::span<const Vector2> uvs, std::span<const int> triangles);
    void Commit();  // shows what was added since the last time, and nothing else

    Weak<Batch> overFlow;

private:
    std::vector<Vector3> verticies_;
    std::vector<Vector2> uvs_;
    std::vector<int> triangles_;
};

}  // namespace display
