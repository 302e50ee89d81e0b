/*
 * Joins several lists of meshes from the match into one engine mesh. Add keeps only a weak
 * reference, so a list leaves the picture at the first Update after its last holder lets go.
 * Update rebuilds from scratch, and only after an Add or an expiry.
 */
#include "display/scene/MeshList.h"

#include <algorithm>

#include "engine/world/MeshRenderer.h"
#include "simulation/show/Mesh.h"

namespace display {

MeshList::MeshList(engine::MeshFilter& filter) : mesh_(std::make_shared<engine::Mesh>()) { filter.mesh = mesh_; }

MeshList::Shown MeshList::Add(std::vector<simulation::Mesh> meshes) {
    const Shown shown = std::make_shared<std::vector<simulation::Mesh>>(std::move(meshes));
    shown_.push_back(shown);
    hasGrown_ = true;
    return shown;
}

void MeshList::Clear() {
    shown_.clear();
    mesh_->Clear();
}

void MeshList::Update() {
    const bool hasShrunk = std::erase_if(shown_, [](const Shown::weak_type& one) { return one.expired(); }) > 0;
    if (!std::exchange(hasGrown_, false) && !hasShrunk) return;
    mesh_->Clear();
    for (const Shown::weak_type& one : shown_) {
        for (const simulation::Mesh& mesh : *one.lock()) Append(mesh);
    }
}

void MeshList::Append(const simulation::Mesh& mesh) {
    constexpr float kToRefusedColours = 0.6f;  // they lie so far to the left on the palette
    const int first = static_cast<int>(mesh_->positions.size());
    const Vector3 origin = mesh.position.ToDisplaySpace(true);
    for (const Vector3& corner : mesh.verticies) mesh_->positions.push_back(corner.ToDisplaySpace(false) + origin);
    for (const Vector2& uv : mesh.uvs) {
        // A refused mesh takes its colour further left: 0.75 becomes 0.15, and 0.4 stops at 0.
        mesh_->uvs.push_back({mesh.isValid ? uv.x : std::max(0.f, uv.x - kToRefusedColours), uv.y});
    }
    // Keeps one uv for each position even if the mesh brought fewer or more, so those of the next
    // mesh line up.
    mesh_->uvs.resize(mesh_->positions.size());
    for (const int corner : mesh.triangles) mesh_->Triangles().push_back(first + corner);
}

}  // namespace display
