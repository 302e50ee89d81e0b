/*
 * Copies each glyph's distance field to a free place on the newest page, and starts another page
 * when the packer finds none there.
 */
#include "engine/assets/GlyphAtlas.h"

#include <algorithm>

#include "engine/assets/Texture.h"

namespace engine {
namespace {

constexpr int kPageSide = 1024;

}  // namespace

GlyphAtlas::GlyphAtlas() = default;
GlyphAtlas::~GlyphAtlas() = default;

void GlyphAtlas::Add(Glyph& glyph, int width, int height, std::span<const std::uint8_t> field) {
    // A side of 1023 texels still fits with its gap; a larger field leaves the glyph without a
    // texture.
    if (std::max(width, height) >= kPageSide) return;
    // The extra texel each way keeps neighbours apart.
    std::optional<AtlasPacker::Place> place = packer_.Add(width + 1, height + 1);
    if (!place) {
        pages_.push_back(std::make_unique<Texture>("glyphs", Pixels(kPageSide, kPageSide), Sampling{.mipmaps = false}));
        packer_ = AtlasPacker(kPageSide, kPageSide);
        place = packer_.Add(width + 1, height + 1);
    }

    Pixels& pixels = pages_.back()->Edit();
    for (int row = 0; row < height; ++row) {
        for (int x = 0; x < width; ++x) {
            // The field begins with its top row but y counts from the bottom, so row 0 goes to y +
            // height - 1.
            std::fill_n(pixels.At(place->x + x, place->y + height - 1 - row), 4, field[row * width + x]);
        }
    }
    constexpr float texel = 1.f / kPageSide;
    glyph.texture = pages_.back().get();
    glyph.uv = {place->x * texel, place->y * texel, width * texel, height * texel};
}

}  // namespace engine
