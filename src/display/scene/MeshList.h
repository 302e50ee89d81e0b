#pragma once

#include <memory>
#include <vector>

#include "display/Forward.h"

namespace simulation {
struct Mesh;
}

namespace display {

// Meshes of the match that are drawn as one: ranges, or the areas of co-op players.
class MeshList {
public:
    // Its meshes are shown for as long as somebody keeps it: assign another, or reset it.
    using Shown = std::shared_ptr<const std::vector<simulation::Mesh>>;

    explicit MeshList(engine::MeshFilter& filter);

    [[nodiscard]] Shown Add(std::vector<simulation::Mesh> meshes);
    void Clear();  // hides all of them, also those that are kept

    void Update();  // builds the mesh anew if anything came or went
    const std::shared_ptr<engine::Mesh>& GetMesh() const { return mesh_; }

private:
    void Append(const simulation::Mesh& mesh);

    std::shared_ptr<engine::Mesh> mesh_;
    std::vector<Shown::weak_type> shown_;
    bool hasGrown_ = false;
};

}  // namespace display
