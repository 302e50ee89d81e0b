#include "maps/ScrollTexture.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "maps/PointSources.h"

namespace maps {
namespace {

// Draws the road whose RoadOutline is beside it, with square tiles that point the way.
class RoadRibbon : public engine::MeshRenderer {
public:
    COMPONENT(RoadRibbon, engine::MeshRenderer)
    const engine::Mesh* GetMesh() const override { return &mesh_; }

private:
    void OnWake() override;
    engine::Mesh mesh_;
};

// Only the straight pieces. Where two of them or two roads meet, it leaves a square free for what is painted there. The
// outline goes on beyond both ends of the road by half its width.
void RoadRibbon::OnWake() {
    const PointSource::Points outline = GetObject().Require<PointSource>().GetPoints().value_or(PointSource::Points{});
    if (outline.size() < 4) return;
    const engine::Matrix toOwnSpace = GetObject().WorldMatrix().Inverse();
    const float width = outline.front().Distance(outline.back());
    float walked = 0;
    for (std::size_t i = 0, j = outline.size() - 1; i + 1 < j - 1; ++i, --j) {
        const Vector3 corners[] = {outline[i], outline[j], outline[j - 1], outline[i + 1]};
        const Vector3 start = (corners[0] + corners[1]) * 0.5f, end = (corners[2] + corners[3]) * 0.5f;
        const float length = start.Distance(end);
        const Vector3 way = (end - start) * (1 / length);
        const float from = i == 0 ? width : width / 2, to = length - (i + 3 == j ? width : width / 2);
        const int first = static_cast<int>(mesh_.positions.size());
        for (int corner = 0; corner < 4; ++corner) {
            const float along = corner < 2 ? from : to;
            mesh_.positions.push_back(toOwnSpace(corners[corner] + way * (along - (corners[corner] - start).Dot(way))));
            mesh_.uvs.push_back({corner == 1 || corner == 2 ? 1.0f : 0.0f, (walked + along) / width});
        }
        for (const int corner : {0, 1, 2, 0, 2, 3}) mesh_.Triangles().push_back(first + corner);
        walked += length;
    }
}

DEFINE_COMPONENT(RoadRibbon) {}

}  // namespace

DEFINE_COMPONENT(ScrollTexture) { FIELDS(rate, min, max, horizontal, flipUVX, flipUVY); }

float ScrollTexture::FinalRate() const {
    float finalRate = rate;
    for (const float multiplier : rateMultiplayers) finalRate *= multiplier;
    return finalRate;
}

void ScrollTexture::RemoveRateMultiplier(float multiplier) {
    const auto found = std::ranges::find(rateMultiplayers, multiplier);
    if (found != rateMultiplayers.end()) rateMultiplayers.erase(found);
}

// Running backwards it wraps too, or it would grow until its steps are lost in rounding.
void ScrollTexture::Update() {
    currentScroll += FinalRate() * async::DeltaTime();
    if (currentScroll > max) currentScroll = min;
    if (currentScroll < min) currentScroll = max;

    engine::Material& material = GetObject().Require<engine::Renderer>().OwnMaterial();
    material.scroll = horizontal ? Vector2{currentScroll, 0} : Vector2{0, currentScroll};
    material.flipX = flipUVX;
    material.flipY = flipUVY;
}

}  // namespace maps
