#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Rect.h"

namespace engine {

class GlyphAtlas;
class Texture;

// Glyphs are distance fields of one size, which serve all sizes and outlines.
inline constexpr int kGlyphSize = 48;   // texels to the em
inline constexpr int kGlyphSpread = 8;  // texels from the edge at which the field ends

struct Glyph {
    const Texture* texture = nullptr;  // none for a blank
    Rect uv;
    Rect bounds;  // in em, from the pen
};

// A typeface. Its file is opened when it is first used. All lengths are in em.
class Font {
public:
    struct Shaped {
        std::uint32_t glyph;
        std::uint32_t character;  // the index of the first that it shows
        float advance;
        Vector2 offset;
    };
    struct Metrics {
        float ascent, descent;  // both positive
        float capHeight;
    };

    // `baked` is a file of glyphs made by BakeGlyphs; those that it lacks are made when they are first drawn.
    Font(std::string name, std::string file, std::string baked, GlyphAtlas& atlas);
    ~Font();

    const std::string& Name() const { return name_; }
    const Font* fallback = nullptr;

    Metrics GetMetrics() const;
    bool Has(char32_t character) const;
    // Appends, with kerning.
    void Shape(std::u32string_view text, std::vector<Shaped>& glyphs) const;
    const Glyph& GetGlyph(std::uint32_t glyph) const;

    std::vector<std::uint8_t> BakeGlyphs(std::u32string_view characters) const;

private:
    struct Face;
    Face& Open() const;

    std::string name_, file_, baked_;
    GlyphAtlas& atlas_;
    mutable std::unique_ptr<Face> face_;
};

}  // namespace engine
