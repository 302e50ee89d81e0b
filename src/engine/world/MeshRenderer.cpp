/*
 * Draws a mesh as a list of textured or plain triangles. Draw gets the mesh from GetMesh, which a
 * derived class may override, turns all its positions into pixels once, and then goes through the
 * sub-meshes with their materials. TriangleAt vets each triple of indices before its corners are
 * looked up.
 */
#include "engine/world/MeshRenderer.h"

#include <algorithm>

#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"

namespace engine {

DEFINE_COMPONENT(MeshFilter) { FIELDS(mesh); }
DEFINE_COMPONENT(MeshRenderer) { FIELDS(colour); }
DEFINE_COMPONENT(SkinnedMeshRenderer) { FIELDS(mesh); }

const Mesh* MeshRenderer::GetMesh() const {
    const MeshFilter* filter = Get<MeshFilter>();
    // Null if there is no filter or it holds no mesh; Draw then does nothing.
    return filter ? filter->mesh.get() : nullptr;
}

std::optional<MeshRenderer::Triangle> MeshRenderer::TriangleAt(const Mesh& mesh, const std::vector<int>& indices,
                                                               std::size_t first) {
    // One or two indices left over at the end make no triangle.
    if (first + 3 > indices.size()) return {};
    Triangle corners;
    std::copy_n(indices.begin() + first, 3, corners.begin());
    // The corners are unsigned, so an index of -1 has become a huge number and fails this same
    // test.
    if (std::ranges::max(corners) >= mesh.positions.size()) return {};
    const Vector3 a = mesh.positions[corners[0]], b = mesh.positions[corners[1]], c = mesh.positions[corners[2]];
    // The cross product's length is twice the area. Written as a negation, the test also turns
    // away positions that are not numbers.
    if (!((b - a).Cross(c - a).MagnitudeSquared() > 0)) return {};
    return corners;
}

std::span<const Vector2> MeshRenderer::ToPixels(const Mesh& mesh, const Placement& placement) const {
    // One buffer serves all renderers and keeps its memory, so a span must be used up before any
    // of them calls this again.
    static std::vector<Vector2> pixels;
    pixels.clear();
    const Matrix& world = GetObject().WorldMatrix();
    for (const Vector3& position : mesh.positions) {
        // Upright meshes lose their Z and go through the placement alone; the others go through
        // the world matrix and the projection.
        pixels.push_back(plane == Plane::upright ? placement.toPixels(position.ToVector2())
                                                 : placement.view(Project(world(position))));
    }
    return pixels;
}

void MeshRenderer::Draw(DrawList& list, const Placement& placement) {
    const Mesh* mesh = GetMesh();
    if (!mesh) return;
    const std::span<const Vector2> pixels = ToPixels(*mesh, placement);

    static const Material plain;
    for (std::size_t part = 0; part < mesh->subMeshes.size(); ++part) {
        // With two materials and three sub-meshes, the parts take materials 0, 1 and 1. A null
        // entry falls back to the plain one.
        const Material* given = materials.empty() ? nullptr : materials[std::min(part, materials.size() - 1)].get();
        const Material& material = given ? *given : plain;
        const Color tint = (colour * material.colour).Faded(placement.alpha);
        const Shade shade = material.mainTexture ? Shade::plain : Shade::solid;
        const auto vertexAt = [&](std::uint32_t i) {
            // Meshes may come without UVs or colours, so both lookups check the index and have a
            // default.
            const Vector2 uv = i < mesh->uvs.size() ? mesh->uvs[i] : Vector2::zero;
            const Color own = material.heedsMeshColours && i < mesh->colours.size() ? mesh->colours[i] : Color::white;
            return Vertex{pixels[i], material.region.At(material.Moved(uv)),
                          Paint{tint * own, shade, material.additive}};
        };

        const std::vector<int>& indices = mesh->subMeshes[part];
        for (std::size_t first = 0; first < indices.size(); first += 3) {
            // Only corners with a position get through, and pixels has one entry for each
            // position, so vertexAt can index it unchecked.
            if (const std::optional<Triangle> corners = TriangleAt(*mesh, indices, first)) {
                const auto [a, b, c] = *corners;
                list.AddTriangle(material.mainTexture.get(), vertexAt(a), vertexAt(b), vertexAt(c));
            }
        }
    }
}

}  // namespace engine
