/*
 * Gathers small meshes into one vertex list and one index list, which Commit hands to the object's
 * mesh. A mesh that would push either list past its cap goes whole to the batch of a cloned
 * object, and Commit follows the same chain.
 */
#include "display/scene/Batch.h"

#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"

namespace display {

DEFINE_COMPONENT(Batch) {}

void Batch::Add(std::span<const Vector3> vertices, std::span<const Vector2> uvs, std::span<const int> triangles) {
    if (vertices.size() > kMostVertices || triangles.size() > kMostIndices || uvs.size() != vertices.size()) {
        throw std::invalid_argument("the mesh does not fit a batch");
    }
    if (verticies_.size() + vertices.size() > kMostVertices || triangles_.size() + triangles.size() > kMostIndices) {
        if (!overFlow) overFlow = GetObject().Clone(GetObject().Parent()).Require<Batch>();
        return overFlow->Add(vertices, uvs, triangles);
    }
    // Runs before the vertices go in, as their count is the shift: with 4 held, 0 1 2 become 4 5
    // 6.
    for (const int index : triangles) triangles_.push_back(static_cast<int>(verticies_.size()) + index);
    verticies_.insert(verticies_.end(), vertices.begin(), vertices.end());
    uvs_.insert(uvs_.end(), uvs.begin(), uvs.end());
}

void Batch::Commit() {
    engine::Mesh& mesh = GetObject().Require<engine::MeshFilter>().OwnMesh();
    mesh.Clear();
    mesh.positions.swap(verticies_);
    mesh.uvs.swap(uvs_);
    mesh.Triangles().swap(triangles_);
    if (overFlow) overFlow->Commit();
}

}  // namespace display
