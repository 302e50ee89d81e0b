/*
 * Turns the SVG text of a drawing into texels and keeps them in the build cache. Rasterize asks
 * the cache for the entry of a recipe; MakeEntry makes it by checking the frame, drawing the given
 * box or trimming to what shows, and filling up to the least size. An entry is a Header followed
 * by compressed pixels. Rasterize reads only the Header back, and Raster's own methods fetch the
 * texels from the file when they are wanted.
 */
#include "baker/Raster.h"

#include <fmt/format.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <memory>
#include <stdexcept>

#include "baker/Brush.h"
#include "baker/Cairo.h"
#include "baker/Sheets.h"
#include "engine/assets/Patch.h"
#include "util/Files.h"

namespace baker {
namespace {

using engine::Pixels;
using engine::Rect;

constexpr int kVersion = 3;  // of this way of drawing: count up to have everything drawn anew
constexpr int kLongestSide = 4096;
constexpr float kContourRoom = 10;  // pixels that the kit's filters add, which librsvg's measure leaves out
constexpr int kClearRim = 2;        // texels left round a drawing, so that its edge is filtered like its inside

// Written to the entry byte for byte, and skipped by its size in Compressed. A change here needs a
// new kVersion, or old entries would be read with the wrong layout.
struct Header {
    Rect box;
    std::int32_t width, height;
};

class Svg {
public:
    Svg(std::string_view rootAttributes, std::string_view content) {
        const std::string text =
            fmt::format("<svg xmlns='http://www.w3.org/2000/svg' {}>{}</svg>", rootAttributes, content);
        GError* error = nullptr;
        handle_.reset(rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error));
        ThrowIf(error);
    }

    // The viewport is as large as the 1 x 1 root that DrawTrimmed gives, so the measure comes out
    // in the drawing's own units. No layer is named, which means the whole document.
    Rect Ink() const {
        const RsvgRectangle viewport{0, 0, 1, 1};
        RsvgRectangle ink{}, logical{};
        GError* error = nullptr;
        rsvg_handle_get_geometry_for_layer(handle_.get(), nullptr, &viewport, &ink, &logical, &error);
        ThrowIf(error);
        return {static_cast<float>(ink.x), static_cast<float>(ink.y), static_cast<float>(ink.width),
                static_cast<float>(ink.height)};
    }

    Pixels Draw(int width, int height) const {
        const Canvas canvas(width, height);
        const RsvgRectangle viewport{0, 0, static_cast<double>(width), static_cast<double>(height)};
        GError* error = nullptr;
        rsvg_handle_render_document(handle_.get(), canvas.Context(), &viewport, &error);
        ThrowIf(error);
        return canvas.ToPixels();
    }

private:
    static void ThrowIf(GError* error) {
        if (!error) return;
        // Copied first, because the message is freed along with the error.
        const std::string message = error->message;
        g_error_free(error);
        throw std::runtime_error(message);
    }

    std::unique_ptr<RsvgHandle, void (*)(gpointer)> handle_{nullptr, g_object_unref};
};

Pixels DrawBox(const Drawing& drawing, const Rect& box, float density) {
    // However small the box or the density, at least one texel is drawn.
    const float width = std::max(std::round(box.width * density), 1.f);
    const float height = std::max(std::round(box.height * density), 1.f);
    // Checked before the casts to int and before a canvas is made. Put as a negation, it also
    // catches a width that is not a number.
    if (!(std::max(width, height) <= kLongestSide)) {
        throw std::runtime_error(
            fmt::format("'{}' would take {} x {} texels; {} is the most", drawing.name, width, height, kLongestSide));
    }
    // Rounding changes the proportions a little: 10.3 x 5 at density 2 becomes 21 x 10 texels.
    // With 'none' the box is stretched to fill them, where the default would keep its proportions
    // and leave a thin margin.
    const std::string root = fmt::format("width='{}' height='{}' viewBox='{} {} {} {}' preserveAspectRatio='none'",
                                         width, height, box.x, box.y, box.width, box.height);
    const auto draw = [&](const char* style) {
        return Svg(root, style + drawing.svg).Draw(static_cast<int>(width), static_cast<int>(height));
    };
    if (drawing.brush == engine::Vector2::zero) return draw("");

    // Drawn in two layers, since the shifting works on whole pictures: first all but the unbrushed
    // parts, with their edges shifted, then all but the brushed ones, clean on top. Reach and
    // wavelength grow with the density, so the strokes look alike at each size.
    Pixels pixels = Brushed(draw("<style>.unbrushed { display: none }</style>"), drawing.brush.x * density,
                            drawing.brush.y * density);
    LayOver(pixels, draw("<style>.brushed { display: none }</style>"));
    return pixels;
}

// In texels from the bottom left.
struct Covered {
    int left, bottom, right = 0, top = 0;
};

Covered FindCovered(const Pixels& pixels) {
    // Starts inside out, so that the first covered texel sets all four sides. Right and top are
    // one past the last covered texel, and right stays 0 if the whole picture is clear.
    Covered covered{pixels.width, pixels.height};
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            if (pixels.At(x, y)[3] == 0) continue;
            covered = {std::min(covered.left, x), std::min(covered.bottom, y), std::max(covered.right, x + 1), y + 1};
        }
    }
    return covered;
}

// Draws with room to spare, with more if a glow reaches the edge, and cuts off what stayed clear.
Pixels DrawTrimmed(const Drawing& drawing, float density, Rect& box) {
    const Rect ink = Svg("width='1' height='1' overflow='visible'", drawing.svg).Ink();
    // Measured in the drawing's units, so the rim's texels are divided by the density: at density
    // 2 the room is 11, then 33, then 99. A drawing that keeps touching the edge ends at DrawBox's
    // limit on size.
    for (float room = kContourRoom + kClearRim / density;; room *= 3) {
        // On whole texels, so that the pivot lies on a corner of one.
        const Rect wide = ink.Grown(room);
        // In SVG y grows downwards, so the top is the smaller value, and Rect's Top() is the lower
        // edge on the screen. Rounding goes outwards: a left edge at -20.6 texels moves to -21.
        const float left = std::floor(wide.x * density), top = std::floor(wide.y * density);
        const float right = std::ceil(wide.Right() * density), bottom = std::ceil(wide.Top() * density);
        const Pixels pixels = DrawBox(
            drawing, Rect::FromCorners({left / density, top / density}, {right / density, bottom / density}), density);

        const Covered covered = FindCovered(pixels);
        if (covered.right == 0) throw std::runtime_error(fmt::format("'{}' shows nothing", drawing.name));
        // Covered from 12 to 50, a drawing gets x = 10 and a width of 50 + 2 - 10 = 42, with the
        // rim on both sides.
        const int x = covered.left - kClearRim, width = covered.right + kClearRim - x;
        const int y = covered.bottom - kClearRim, height = covered.top + kClearRim - y;
        // The rim would lie outside the picture, so something may have been cut off there: draw
        // again with more room.
        if (x < 0 || y < 0 || x + width > pixels.width || y + height > pixels.height) continue;
        // Texel rows count from the bottom, but the box counts from the top. With the bottom at
        // 40, y = 3 and a height of 30, the upper edge is at 7 texels, or 3.5 units at density 2.
        box = {(left + x) / density, (bottom - y - height) / density, width / density, height / density};
        return pixels.Cut(x, y, width, height);
    }
}

Pixels FilledUp(const Pixels& pixels, engine::Vector2 least, float density, Rect& box) {
    // Halved so that both sides grow alike and the drawing stays in the middle. An odd lack loses
    // a texel: 16 texels that should be 21 become 20.
    const int beside = std::max(util::TruncToInt(least.x * density) - pixels.width, 0) / 2;
    // All of the height goes on top, so the drawing keeps its bottom line.
    const int above = std::max(util::TruncToInt(least.y * density) - pixels.height, 0);
    Pixels filled(pixels.width + 2 * beside, pixels.height + above);
    engine::PasteWithMargin(filled, pixels, beside, 0, 0);
    box = {box.x - beside / density, box.y - above / density, filled.width / density, filled.height / density};
    return filled;
}

// What has a texture of its own, or is laid side by side or over a whole rectangle, may well go on beyond its frame.
void RefuseIfCutOff(const Drawing& drawing) {
    constexpr float kTolerance = 4;  // pixels: not even an outline
    if (!drawing.box || drawing.fit != engine::Fit::contain || drawing.atlas == "own") return;
    Rect covered;
    // Drawn as if it had no frame, at density 1, where texels and units are the same. The clear
    // rim is then taken off again, as it is no part of what shows.
    DrawTrimmed(drawing, 1, covered);
    covered = covered.Grown(-kClearRim);
    const Rect& frame = *drawing.box;
    // Positive where the drawing goes beyond the frame: one that reaches to 107 in a frame that
    // ends at 100 is 7 beyond on the right.
    const std::pair<const char*, float> beyond[] = {{"top", frame.y - covered.y},
                                                    {"bottom", covered.Top() - frame.Top()},
                                                    {"left", frame.x - covered.x},
                                                    {"right", covered.Right() - frame.Right()}};
    const auto worst = std::ranges::max_element(beyond, {}, [](const auto& side) { return side.second; });
    if (worst->second <= kTolerance) return;
    // All uses of the template share its frame, and one part is on several icons. So no drawing is named, and the fault
    // is told once.
    if (drawing.place.use)
        throw std::runtime_error(
            fmt::format("its frame cuts off {} pixels at the {}: draw this smaller, or "
                        "move it (a part of a tower by its fit)",
                        worst->second, worst->first));
    throw std::runtime_error(fmt::format(
        "'{}' is cut off by its frame: it reaches from {},{} to {},{}, and the frame from {},{} to {},{}. Draw it "
        "smaller, or widen its data-box",
        drawing.name, covered.x, covered.y, covered.Right(), covered.Top(), frame.x, frame.y, frame.Right(),
        frame.Top()));
}

util::Bytes MakeEntry(const Drawing& drawing, float density) {
    RefuseIfCutOff(drawing);
    Rect box = drawing.box.value_or(Rect{});
    // DrawBox takes the box as it is, while DrawTrimmed sets it to what it found. FilledUp may
    // change it again, so the header is put together only after that.
    Pixels pixels = drawing.box ? DrawBox(drawing, box, density) : DrawTrimmed(drawing, density, box);
    if (drawing.least != engine::Vector2::zero) pixels = FilledUp(pixels, drawing.least, density, box);
    const Header header{box, pixels.width, pixels.height};
    util::Bytes entry = engine::CompressPixels(pixels);
    const auto* headerBytes = reinterpret_cast<const std::uint8_t*>(&header);
    entry.insert(entry.begin(), headerBytes, headerBytes + sizeof header);
    return entry;
}

}  // namespace

util::Bytes Raster::Compressed() const {
    util::Bytes entry = util::ReadFile(file);
    // Too short even for its header, so it cannot be an entry that MakeEntry completed.
    if (entry.size() < sizeof(Header)) util::BuildCache::Refuse(file);
    entry.erase(entry.begin(), entry.begin() + sizeof(Header));
    return entry;
}

Pixels Raster::Expanded() const {
    Pixels pixels(width, height);
    if (!engine::ExpandPixels(Compressed(), pixels)) util::BuildCache::Refuse(file);
    return pixels;
}

Raster Rasterize(const Drawing& drawing, float density, const util::BuildCache& cache) {
    const Rect box = drawing.box.value_or(Rect{});
    // Whatever shapes the picture has to be in here, or a change to it would bring back the old
    // entry. The density is part of it, so each size of a drawing is an entry of its own.
    std::string recipe = fmt::format("sprite {} {} {} {} {} {} {} {}", kVersion, LIBRSVG_VERSION, density, box.x, box.y,
                                     box.width, box.height, drawing.svg);
    // Added only when set, so a drawing without a least size or a brush has the shorter recipe.
    if (drawing.least != engine::Vector2::zero) recipe += fmt::format(" {} {}", drawing.least.x, drawing.least.y);
    if (drawing.brush != engine::Vector2::zero)
        recipe += fmt::format(" brushed {} {}", drawing.brush.x, drawing.brush.y);
    const std::string file = cache.Get(recipe, [&] { return MakeEntry(drawing, density); });
    // Read from the file even if the entry was made just now, so that new and old entries take the
    // same way.
    Header header;
    if (!std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(&header), sizeof header))
        util::BuildCache::Refuse(file);
    return {file, header.box, header.width, header.height};
}

}  // namespace baker
