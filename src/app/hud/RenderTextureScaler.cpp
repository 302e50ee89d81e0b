/*
 * Compares the rectangle's size in pixels, times a scale, with the size last applied, once a
 * frame, and rewrites the textures only on a difference. A texture then gets that size times its
 * own factor for the current render quality. SetScale just stores the number, so the next Update
 * carries it out.
 */
#include "app/hud/RenderTextureScaler.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "engine/objects/Describe.h"
#include "util/Constants.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace display {
ENUM_NAMES(RenderQuality, Low, High)
}

namespace app {
namespace {

int Scaled(int size, float factor) { return util::TruncToInt(static_cast<float>(size) * factor); }

}  // namespace

void RenderTextureScaler::QualityScale::Describe(engine::Fields& f) { FIELDS(quality, scale); }

void RenderTextureScaler::RenderTextureProps::Describe(engine::Fields& f) { FIELDS(scales); }

DEFINE_COMPONENT(RenderTextureScaler) { FIELDS(renderTextures); }

void RenderTextureScaler::SetScale(float value) {
    if (std::exchange(scale, value) != value) util::LogInformation("Render scale set at: " + util::ToGeneral(value));
}

void RenderTextureScaler::Update() {
    const engine::Rect rect = GetObject().WorldRect();
    const int rectWidth = util::TruncToInt(rect.width), rectHeight = util::TruncToInt(rect.height);
    // A rectangle under one pixel keeps the last size instead of shrinking the textures to
    // nothing.
    if (!Game::instance || rectWidth < 1 || rectHeight < 1) return;
    const int targetWidth = Scaled(rectWidth, scale), targetHeight = Scaled(rectHeight, scale);
    if (width == targetWidth && height == targetHeight) return;
    width = targetWidth;
    height = targetHeight;
    Resize();
}

// Truncates twice: a rectangle 801 wide at scale 0.5 gives 400, and a factor of 0.25 then makes
// the texture 100 wide.
void RenderTextureScaler::Resize() {
    for (const RenderTextureProps& props : renderTextures) {
        const auto entry = std::ranges::find(props.scales, Game::instance->renderQuality, &QualityScale::quality);
        const float factor = entry == props.scales.end() ? 1 : entry->scale;
        props.texture->width = Scaled(width, factor);
        props.texture->height = Scaled(height, factor);
        if (util::Platform::isStandalone) props.texture->antiAliasing = 4;
    }
}

}  // namespace app
