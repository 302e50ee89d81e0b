#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/assets/AtlasPacker.h"
#include "engine/assets/Font.h"

namespace engine {

// The glyphs of all fonts that have been drawn so far. Those of one language share a page, and so a draw call.
class GlyphAtlas {
public:
    GlyphAtlas();
    ~GlyphAtlas();

    // Sets the texture and uv of the glyph. The field has a byte for each texel, the top row first.
    void Add(Glyph& glyph, int width, int height, std::span<const std::uint8_t> field);

private:
    std::vector<std::unique_ptr<Texture>> pages_;
    AtlasPacker packer_{0, 0};  // of the last page
};

}  // namespace engine
