#include <algorithm>
#include <cmath>

#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/Projection.h"

namespace engine {

// Draws a mesh whose UVs are places on a palette:
//
//     (.6, .6) seen      (1, 1) its rim
//     (0, .6)  refused   (.4, 1) its rim
//     (0, 0)   hidden    (.4, .4) and (0, .4) its rim
//
// A piece of the rim is two triangles, (outer, outer before, inner) and (inner, outer before, inner before). It is
// drawn as a piece of a circle with soft edges, over all the rest.
class RangeRenderer : public MeshRenderer {
public:
    COMPONENT(RangeRenderer, MeshRenderer)
    void Draw(DrawList& list, const Placement& placement) override;

private:
    // Where the middle of the rim is, on the ground, and which way is out.
    struct Spoke {
        Vector3 middle, outwards;
    };

    Color AreaColour(Vector2 uv) const { return uv.y < 0.2f ? hidden : uv.x < 0.3f ? refused : seen; }
    Color RimColour(Vector2 uv) const { return uv.y < 0.5f ? hiddenRim : uv.x < 0.7f ? refusedRim : rim; }
    static bool IsRim(Vector2 uv) { return uv.y > 0.8f || std::abs(uv.y - 0.4f) < 0.1f; }
    void DrawArc(DrawList& list, const Placement& placement, Spoke from, Spoke to, Color color) const;
    void DrawRimPiece(DrawList& list, const Placement& placement, Spoke from, Spoke to, Color color) const;

    Color seen{1, 1, 1, 0.3f}, refused{1, 0, 0, 0.4f}, hidden{0, 0, 0, 0.4f};
    Color rim, refusedRim{1, 0, 0}, hiddenRim{1, 1, 1, 0.4f};
    Color outline{0, 0, 0, 0.7f};
    float rimWidth = 0.9f, outlineWidth = 0.4f;
};

DEFINE_COMPONENT(RangeRenderer) {
    FIELDS(seen, refused, hidden, rim, refusedRim, hiddenRim, outline, rimWidth, outlineWidth);
}

void RangeRenderer::Draw(DrawList& list, const Placement& placement) {
    const Mesh* mesh = GetMesh();
    if (!mesh || mesh->subMeshes.empty() || mesh->uvs.size() != mesh->positions.size()) return;
    const std::vector<int>& indices = mesh->subMeshes.front();
    const std::span<const Vector2> pixels = ToPixels(*mesh, placement);

    for (std::size_t first = 0; first < indices.size(); first += 3) {
        const std::optional<Triangle> corners = TriangleAt(*mesh, indices, first);
        if (!corners || IsRim(mesh->uvs[corners->front()])) continue;
        const auto [a, b, c] = *corners;
        const PackedPaint paint = Paint{(AreaColour(mesh->uvs[a]) * colour).Faded(placement.alpha), Shade::solid};
        list.AddTriangle(nullptr, {pixels[a], {}, paint}, {pixels[b], {}, paint}, {pixels[c], {}, paint});
    }

    const Matrix& world = GetObject().WorldMatrix();
    const auto spoke = [&](std::uint32_t outer, std::uint32_t inner) {
        const Vector3 from = world(mesh->positions[inner]), to = world(mesh->positions[outer]);
        return Spoke{(from + to) * 0.5f, (to - from).Normalized()};
    };
    const auto isRim = [&](int index) {
        return static_cast<std::size_t>(index) < mesh->uvs.size() && IsRim(mesh->uvs[index]);
    };
    for (std::size_t first = 0; first + 6 <= indices.size(); first += 3) {
        if (!isRim(indices[first])) continue;
        const auto outer = TriangleAt(*mesh, indices, first);
        first += 3;
        const auto inner = TriangleAt(*mesh, indices, first);
        if (!outer || !inner) continue;
        const Color color = (RimColour(mesh->uvs[outer->front()]) * colour).Faded(placement.alpha);
        DrawArc(list, placement, spoke((*outer)[1], (*inner)[2]), spoke((*outer)[0], (*outer)[2]), color);
    }
}

// The circle is the one on which both spokes stand upright.
void RangeRenderer::DrawArc(DrawList& list, const Placement& placement, Spoke from, Spoke to, Color color) const {
    constexpr int kPieces = 3;
    constexpr float kSmallestBend = 0.02f;
    const float bend = from.outwards.Distance(to.outwards);
    if (!(bend > kSmallestBend)) return DrawRimPiece(list, placement, from, to, color);

    const float radius = from.middle.Distance(to.middle) / bend;
    const Vector3 centre = from.middle - from.outwards * radius;
    Spoke last = from;
    for (int piece = 1; piece < kPieces; ++piece) {
        const Vector3 outwards =
            Vector3::Lerp(from.outwards, to.outwards, static_cast<float>(piece) / kPieces).Normalized();
        const Spoke next{centre + outwards * radius, outwards};
        DrawRimPiece(list, placement, last, next, color);
        last = next;
    }
    DrawRimPiece(list, placement, last, to, color);
}

void RangeRenderer::DrawRimPiece(DrawList& list, const Placement& placement, Spoke from, Spoke to, Color color) const {
    // Across the rim, in pixels from its middle. Each change of colour takes a pixel.
    const float scale = placement.view.xAxis.x;
    const float core = rimWidth / 2 * scale, edge = core + std::max(outlineWidth * scale, 1.f);
    const Color line = outline.Faded(color.a);
    const std::pair<float, Color> profile[] = {
        {-edge - 0.5f, Color::clear}, {-edge + 0.5f, line}, {-core - 0.5f, line}, {-core + 0.5f, color},
        {core - 0.5f, color},         {core + 0.5f, line},  {edge - 0.5f, line},  {edge + 0.5f, Color::clear}};

    // Square to the ellipse that the circle is on the screen, so that the rim has one width all round.
    const auto vertexAt = [&](const Spoke& spoke, const std::pair<float, Color>& stop) {
        const Vector2 across = Vector2{spoke.outwards.x * kTiltSine, spoke.outwards.z}.Normalized();
        return Vertex{
            placement.view(Project(spoke.middle)) + across * stop.first, {}, Paint{stop.second, Shade::solid}};
    };
    Vertex strip[2 * std::size(profile)];
    for (std::size_t i = 0; i < std::size(profile); ++i) {
        strip[2 * i] = vertexAt(from, profile[i]);
        strip[2 * i + 1] = vertexAt(to, profile[i]);
    }
    for (std::size_t i = 0; i + 2 < std::size(strip); ++i)
        list.AddTriangle(nullptr, strip[i], strip[i + 1], strip[i + 2]);
}

}  // namespace engine
