#pragma once

#include <array>

#include "engine/draw/DrawList.h"
#include "engine/world/Mesh.h"
#include "engine/world/Renderer.h"

namespace engine {

// Holds the mesh that the renderer beside it draws.
class MeshFilter : public Component {
public:
    COMPONENT(MeshFilter, Component)
    std::shared_ptr<Mesh> mesh;  // clones share it
    Mesh& OwnMesh() { return MakeOwn(mesh); }
};

// Triangles in the order in which they are listed, each sub-mesh with its material, or with the last there is. Those
// without area or with a corner that is not there are skipped. With the plane `upright` the mesh's X-Y plane is the
// screen's; else it lies in the world as it is.
class MeshRenderer : public Renderer {
public:
    COMPONENT(MeshRenderer, Renderer)
    Color colour;

    virtual const Mesh* GetMesh() const;
    void Draw(DrawList& list, const Placement& placement) override;

protected:
    using Triangle = std::array<std::uint32_t, 3>;
    static std::optional<Triangle> TriangleAt(const Mesh& mesh, const std::vector<int>& indices, std::size_t first);
    // Of every position. It lasts until the next call.
    std::span<const Vector2> ToPixels(const Mesh& mesh, const Placement& placement) const;
};

// Nothing here has bones: its pose is its object's matrix.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    COMPONENT(SkinnedMeshRenderer, MeshRenderer)
    std::shared_ptr<Mesh> mesh;
    const Mesh* GetMesh() const override { return mesh.get(); }
};

}  // namespace engine
