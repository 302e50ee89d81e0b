/*
 * Shapes text with HarfBuzz and supplies a distance field for each glyph, baked beforehand or made
 * with FreeType when first needed. Open reads the font file at the first use of any kind and keeps
 * the result in a Face. Shape gives glyph indices, which GetGlyph takes to find or make the field,
 * add it to the atlas and remember the glyph. The const methods fill these caches without a lock,
 * so calls on the same font must not overlap.
 */
#include "engine/assets/Font.h"

#include <fmt/format.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ot.h>

#include <cstring>
#include <system_error>
#include <unordered_map>
#include <utility>

#include "engine/assets/GlyphAtlas.h"
#include "util/Files.h"
#include "util/Log.h"

namespace engine {
namespace {

// In a file of baked glyphs, the texels of each follow its header.
struct FieldHeader {
    // Written and read back as raw bytes, so a change to the order or size of these fields makes
    // files baked earlier unreadable.
    std::uint32_t glyph;
    std::int16_t left, top;
    std::uint16_t width, height;

    std::size_t TexelCount() const { return std::size_t{width} * height; }
};

FieldHeader HeaderAt(const std::vector<std::uint8_t>& fields, std::size_t offset) {
    FieldHeader header;
    // Copied out, since headers need not be aligned: after a header of 12 bytes and 5 by 3 texels,
    // the next begins at 27.
    std::memcpy(&header, fields.data() + offset, sizeof header);
    return header;
}

std::vector<std::uint8_t> ReadOrReport(const std::string& font, const std::string& path) {
    try {
        return util::ReadFile(path);
    } catch (const std::system_error& error) {
        // Reported and answered with no bytes, so a missing file never stops the caller.
        util::LogError(fmt::format("The font {} cannot be read: {}", font, error.what()));
        return {};
    }
}

}  // namespace

// A font whose file is damaged has no characters, so its fallback shows them all.
struct Font::Face {
    // Both the shaper and the outlines read from these bytes without a copy, so they must stay
    // unchanged as long as the Face lives.
    std::vector<std::uint8_t> file;
    hb_font_t* shaper = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();
    float em = 1;  // in the units of the shaper
    Metrics metrics{};

    FT_Library library = nullptr;
    FT_Face outlines = nullptr;
    bool hasReadFields = false;
    std::vector<std::uint8_t> fields;
    // Offsets and not pointers, because `fields` grows and may move when a glyph is made.
    std::unordered_map<std::uint32_t, std::size_t> fieldOffsets;
    // Its elements stay in place as it grows, so the references that GetGlyph returns remain
    // valid.
    std::unordered_map<std::uint32_t, Glyph> glyphs;

    ~Face() {
        hb_buffer_destroy(buffer);
        hb_font_destroy(shaper);
        // Frees the outlines too, as they belong to the library.
        if (library) FT_Done_FreeType(library);
    }

    void ReadFields(std::vector<std::uint8_t> baked) {
        fields = std::move(baked);
        for (std::size_t offset = 0; offset + sizeof(FieldHeader) <= fields.size();) {
            const FieldHeader header = HeaderAt(fields, offset);
            const std::size_t end = offset + sizeof header + header.TexelCount();
            // An entry cut short at the end of the file is left out, so its glyph is made from the
            // outline instead. The next line then ends the loop.
            if (end <= fields.size()) fieldOffsets[header.glyph] = offset;
            offset = end;
        }
    }

    bool OpenOutlines() {
        // Opened at the first glyph that was not baked. After a file that FreeType could not open,
        // `outlines` is null and the answer stays false.
        if (library) return outlines;
        if (FT_Init_FreeType(&library) != 0) return false;
        // Belongs to the renderer that makes fields from bitmaps, and must be set before the first
        // one is made.
        FT_Property_Set(library, "bsdf", "spread", &kGlyphSpread);
        if (FT_New_Memory_Face(library, file.data(), static_cast<FT_Long>(file.size()), 0, &outlines) != 0)
            return false;
        return FT_Set_Pixel_Sizes(outlines, 0, kGlyphSize) == 0;
    }

    // Uses the bitmap. A field made from the outline would have seams where contours overlap.
    void AppendField(std::uint32_t glyph, std::vector<std::uint8_t>& to) {
        // Stays without texels if the glyph is blank, like a space, or cannot be drawn. The header
        // is still written, so every call appends an entry.
        FieldHeader header{glyph};
        if (OpenOutlines() && FT_Load_Glyph(outlines, glyph, FT_LOAD_NO_HINTING | FT_LOAD_RENDER) == 0 &&
            outlines->glyph->bitmap.rows > 0 && FT_Render_Glyph(outlines->glyph, FT_RENDER_MODE_SDF) == 0) {
            const FT_GlyphSlot slot = outlines->glyph;
            header = {glyph, static_cast<std::int16_t>(slot->bitmap_left), static_cast<std::int16_t>(slot->bitmap_top),
                      static_cast<std::uint16_t>(slot->bitmap.width), static_cast<std::uint16_t>(slot->bitmap.rows)};
        }
        const auto* headerBytes = reinterpret_cast<const std::uint8_t*>(&header);
        to.insert(to.end(), headerBytes, headerBytes + sizeof header);
        for (int row = 0; row < header.height; ++row) {
            // Row by row, because the pitch of a bitmap may differ from its width.
            const std::uint8_t* texels = outlines->glyph->bitmap.buffer + row * outlines->glyph->bitmap.pitch;
            to.insert(to.end(), texels, texels + header.width);
        }
    }
};

Font::Font(std::string name, std::string file, std::string baked, GlyphAtlas& atlas)
    : name_(std::move(name)), file_(std::move(file)), baked_(std::move(baked)), atlas_(atlas) {}

Font::~Font() = default;

Font::Face& Font::Open() const {
    if (face_) return *face_;
    // Set before anything is read, so a font that fails is reported once and not tried again.
    face_ = std::make_unique<Face>();
    Face& face = *face_;
    face.file = ReadOrReport(name_, file_);

    hb_blob_t* blob =
        hb_blob_create(reinterpret_cast<const char*>(face.file.data()), static_cast<unsigned>(face.file.size()),
                       HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* tables = hb_face_create(blob, 0);
    // An empty file has been reported by ReadOrReport already.
    if (!face.file.empty() && hb_face_get_glyph_count(tables) == 0) {
        util::LogError(fmt::format("The font {} is damaged: {}", name_, file_));
    }
    face.em = static_cast<float>(hb_face_get_upem(tables));
    face.shaper = hb_font_create(tables);
    // The shaper holds its own reference to the tables, and they to the blob, so both can be let
    // go here.
    hb_face_destroy(tables);
    hb_blob_destroy(blob);

    hb_font_extents_t extents{};
    hb_font_get_h_extents(face.shaper, &extents);
    // The descender is negative below the baseline and is turned into a depth: with 1000 units to
    // the em, 800 and -200 give 0.8 and 0.2. The 0.7 stands for the height of capitals if there is
    // no 'H' to measure.
    face.metrics = {extents.ascender / face.em, -extents.descender / face.em, 0.7f};
    hb_codepoint_t capital;
    hb_glyph_extents_t capitalExtents;
    if (hb_font_get_nominal_glyph(face.shaper, 'H', &capital) &&
        hb_font_get_glyph_extents(face.shaper, capital, &capitalExtents)) {
        face.metrics.capHeight = capitalExtents.y_bearing / face.em;
    }
    return face;
}

Font::Metrics Font::GetMetrics() const { return Open().metrics; }

// Asks this font alone and not its fallback.
bool Font::Has(char32_t character) const {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(Open().shaper, character, &glyph);
}

void Font::Shape(std::u32string_view text, std::vector<Shaped>& glyphs) const {
    Face& face = Open();
    hb_buffer_clear_contents(face.buffer);
    hb_buffer_add_utf32(face.buffer, reinterpret_cast<const std::uint32_t*>(text.data()), static_cast<int>(text.size()),
                        0, -1);
    // Set before the guess, which fills in only what is still open, here the script and language.
    hb_buffer_set_direction(face.buffer, HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(face.buffer);
    // A caret must be able to stand between any two letters.
    const hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    hb_shape(face.shaper, face.buffer, &noLigatures, 1);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(face.buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(face.buffer, nullptr);
    for (unsigned i = 0; i < count; ++i) {
        const Vector2 offset{positions[i].x_offset / face.em, positions[i].y_offset / face.em};
        // Appended to what the caller has. As the text is UTF-32, the cluster is the index of a
        // character in it. Lengths are in ems.
        glyphs.push_back({infos[i].codepoint, infos[i].cluster, positions[i].x_advance / face.em, offset});
    }
}

const Glyph& Font::GetGlyph(std::uint32_t index) const {
    Face& face = Open();
    // Entered before it is filled, so blank glyphs are remembered too and come back with the
    // bounds they were created with.
    const auto [entry, isNew] = face.glyphs.try_emplace(index);
    Glyph& glyph = entry->second;
    if (!isNew) return glyph;

    if (!std::exchange(face.hasReadFields, true) && !baked_.empty()) face.ReadFields(ReadOrReport(name_, baked_));
    // For a glyph that was not baked, the present end of `fields` is noted, which is just where
    // AppendField then writes it.
    const auto [offset, isUnbaked] = face.fieldOffsets.try_emplace(index, face.fields.size());
    if (isUnbaked) face.AppendField(index, face.fields);

    const FieldHeader header = HeaderAt(face.fields, offset->second);
    if (header.TexelCount() == 0) return glyph;
    constexpr float texel = 1.f / kGlyphSize;
    // Turns texels into ems, from the bottom left corner: a top of 20 and a height of 24 put the
    // bottom 4 texels below the baseline.
    glyph.bounds = {header.left * texel, (header.top - header.height) * texel, header.width * texel,
                    header.height * texel};
    // The span holds only until the next glyph is appended, which may move `fields`.
    atlas_.Add(glyph, header.width, header.height,
               std::span(face.fields).subspan(offset->second + sizeof header, header.TexelCount()));
    return glyph;
}

// Gives entries in the form that ReadFields takes, and skips characters that the font lacks.
// Glyphs that only shaping brings in are not among them and are made when needed.
std::vector<std::uint8_t> Font::BakeGlyphs(std::u32string_view characters) const {
    Face& face = Open();
    std::vector<std::uint8_t> fields;
    for (const char32_t character : characters) {
        hb_codepoint_t glyph;
        if (hb_font_get_nominal_glyph(face.shaper, character, &glyph)) face.AppendField(glyph, fields);
    }
    return fields;
}

}  // namespace engine
