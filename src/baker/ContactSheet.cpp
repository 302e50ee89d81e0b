/*
 * Draws sprites into PNG files, either as pages of labelled cells or as a single icon. For a
 * sheet, cells are chosen by prefix, rasterized as jobs, and then taken page by page: Arrange sets
 * the corners of as many as fit, DrawPage paints them, and the rest go on to the next page. The
 * cells point into the Art, which has to outlive them. On a page y grows downwards, and a cell's
 * corner is the bottom left of its pictures, with the label below.
 */
#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <span>
#include <stdexcept>

#include "baker/Bake.h"
#include "baker/Cairo.h"
#include "baker/Jobs.h"
#include "baker/Raster.h"
#include "baker/Sheets.h"

namespace baker {
namespace {

using engine::Color;
using engine::Vector2;

constexpr float kGap = 14, kLabelSize = 15, kLabelRoom = 20;
constexpr float kTallestPage = 8000;     // pixels
constexpr float kLargestEnlarged = 900;  // pixels; what would be larger is shown once

struct Cell {
    const Drawing* drawing;
    std::string label;
    Raster built, enlarged;
    Vector2 corner{};  // the bottom left of its pictures

    Vector2 RealSize() const { return built.box.Size() * drawing->ScreenScale(); }
    // The enlarged picture stands on the left, then 4 pixels of gap, then the one in real size. An
    // enlarged picture 200 wide beside a real one of 100 takes 304.
    Vector2 Size() const {
        const float beside = enlarged.file.empty() ? 0 : enlarged.width + 4.f;
        return {RealSize().x + beside, std::max(RealSize().y, static_cast<float>(enlarged.height))};
    }
};

Color PaletteColor(const Art& art, const std::string& name) {
    for (const auto& [candidate, value] : art.palette) {
        if (candidate == name) return Color::FromHex(value).value();
    }
    throw std::runtime_error("The palette has no colour '" + name + "'");
}

// Labels leave out the folders that a lone prefix names.
std::vector<Cell> ChooseCells(const Art& art, const std::vector<std::string>& prefixes) {
    // Without a slash rfind returns npos, and adding 1 wraps to 0, so the whole name stays. The
    // prefix 'a/b/c' gives 4, and 'a/b/cat' is labelled 'cat'. No chosen name is shorter than
    // that, as each starts with the prefix.
    const std::size_t shared = prefixes.size() == 1 ? prefixes[0].rfind('/') + 1 : 0;
    std::vector<Cell> cells;
    for (const Drawing& drawing : art.drawings) {
        const auto isPrefix = [&](const std::string& prefix) { return drawing.name.starts_with(prefix); };
        if (prefixes.empty() || std::ranges::any_of(prefixes, isPrefix)) {
            cells.push_back({&drawing, drawing.name.substr(shared)});
        }
    }
    return cells;
}

void RasterizeCell(Cell& cell, float zoom, const util::BuildCache& cache) {
    cell.built = Rasterize(*cell.drawing, cell.drawing->density, cache);
    // RealSize needs the box of the built raster, so that one is made first. At a zoom of 2, a
    // sprite up to 450 pixels long is enlarged. If only the enlarging throws, the cell stays and
    // shows its real size alone.
    if (zoom != 1 && std::max(cell.RealSize().x, cell.RealSize().y) * zoom <= kLargestEnlarged) {
        cell.enlarged = Rasterize(*cell.drawing, cell.drawing->ScreenScale() * zoom, cache);
    }
}

// Shared by measuring and drawing, so that labels take the room that Arrange gave them.
void UseLabelFont(cairo_t* context) {
    cairo_select_font_face(context, "Dosis", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(context, kLabelSize);
}

struct Page {
    std::span<const Cell> cells;
    Vector2 size;
};

// In rows, standing on one line, as many as a page takes.
Page Arrange(std::span<Cell> cells, float width) {
    // Never shown: cairo needs some context to measure text with.
    const Canvas ruler(1, 1);
    UseLabelFont(ruler.Context());
    Vector2 size{0, kGap};
    auto row = cells.begin();
    // Checked only between rows, so the last row may reach beyond the limit but is never split.
    while (row != cells.end() && size.y < kTallestPage) {
        float x = kGap, height = 0;
        auto cell = row;
        for (; cell != cells.end(); ++cell) {
            cairo_text_extents_t label;
            cairo_text_extents(ruler.Context(), cell->label.c_str(), &label);
            const float room = std::ceil(std::max(cell->Size().x, static_cast<float>(label.x_advance))) + kGap;
            // The first cell of a row is taken even if it is wider than the page. Otherwise the
            // row would stay empty and the loop would never end; the page grows to its width
            // instead.
            if (cell != row && x + room > width) break;
            cell->corner.x = x;
            x += room;
            height = std::max(height, std::ceil(cell->Size().y));
        }
        // The height of the row is known only now, so the common bottom line is set in a second
        // pass, which also moves on to the next row.
        for (; row != cell; ++row) row->corner.y = size.y + height;
        size = {std::max(size.x, x), size.y + height + kLabelRoom + kGap};
    }
    // The row now stands at the first cell that was not taken. From a list that is not empty at
    // least one cell is taken, so the caller's loop over pages ends.
    return {{cells.begin(), row}, size};
}

void DrawRaster(cairo_t* context, const Raster& raster, Vector2 bottomLeft, Vector2 size) {
    const Canvas picture(raster.Expanded());
    cairo_save(context);
    // Cairo paints from the top left, so the height is taken off the bottom line first. Then the
    // scale fits the raster's texels to the wanted size, whatever density it was drawn at.
    cairo_translate(context, bottomLeft.x, bottomLeft.y - size.y);
    cairo_scale(context, size.x / raster.width, size.y / raster.height);
    cairo_set_source_surface(context, picture.Surface(), 0, 0);
    cairo_paint(context);
    cairo_restore(context);
}

void DrawCell(cairo_t* context, const Cell& cell, Color ink) {
    if (!cell.enlarged.file.empty()) {
        const Vector2 size{static_cast<float>(cell.enlarged.width), static_cast<float>(cell.enlarged.height)};
        DrawRaster(context, cell.enlarged, cell.corner, size);
    }
    // Moved right by all that stands beside it, which is 0 if there is no enlarged picture.
    DrawRaster(context, cell.built, cell.corner + Vector2{cell.Size().x - cell.RealSize().x, 0}, cell.RealSize());
    cairo_set_source_rgb(context, ink.r, ink.g, ink.b);
    cairo_move_to(context, cell.corner.x, cell.corner.y + kLabelSize + 1);
    cairo_show_text(context, cell.label.c_str());
}

void WritePng(const Canvas& canvas, const std::string& file) {
    if (cairo_surface_write_to_png(canvas.Surface(), file.c_str()) != CAIRO_STATUS_SUCCESS) {
        throw std::runtime_error(file + " cannot be written");
    }
}

void DrawPage(const Page& page, Color background, Color ink, const std::string& file) {
    const Canvas canvas(static_cast<int>(page.size.x), static_cast<int>(page.size.y));
    cairo_set_source_rgb(canvas.Context(), background.r, background.g, background.b);
    cairo_paint(canvas.Context());
    UseLabelFont(canvas.Context());
    for (const Cell& cell : page.cells) DrawCell(canvas.Context(), cell, ink);
    WritePng(canvas, file);
}

std::string FileOfPage(std::filesystem::path first, int number) {
    // Page 1 keeps the given name; for page 2, out/sheet.png becomes out/sheet-2.png.
    if (number == 1) return first;
    return first.replace_filename(first.stem().string() + '-' + std::to_string(number) + first.extension().string());
}

}  // namespace

int DrawContactSheet(const Bakery& bakery, const ContactSheet& sheet, const std::string& file,
                     engine::xml::Faults& faults) {
    const util::BuildCache cache(bakery.cacheFolder);
    const Art art = ReadArt(bakery.contentFolder, faults);
    const Color background = PaletteColor(art, sheet.background);
    // Light writing on a dark background and dark on a light one, with green alone as the measure
    // of brightness.
    const Color ink = PaletteColor(art, background.g < 0.45f ? "cream" : "ink");

    std::vector<Cell> cells = ChooseCells(art, sheet.prefixes);
    Jobs jobs;
    for (Cell& cell : cells) jobs.Add(cell.drawing->place, [&] { RasterizeCell(cell, sheet.zoom, cache); });
    jobs.Run(bakery.threads, faults);
    // Only after Run, since the jobs refer to cells by address. From here on the vector must keep
    // its size, because the pages are spans over it.
    std::erase_if(cells, [](const Cell& cell) { return cell.built.file.empty(); });

    std::span<Cell> left = cells;
    for (int number = 1; !left.empty(); ++number) {
        const Page page = Arrange(left, static_cast<float>(sheet.width));
        DrawPage(page, background, ink, FileOfPage(file, number));
        left = left.subspan(page.cells.size());
    }
    return static_cast<int>(cells.size());
}

bool DrawIcon(const Bakery& bakery, const std::string& sprite, int side, const std::string& file,
              engine::xml::Faults& faults) {
    const util::BuildCache cache(bakery.cacheFolder);
    const Art art = ReadArt(bakery.contentFolder, faults);
    const auto drawing = std::ranges::find(art.drawings, sprite, &Drawing::name);
    if (drawing == art.drawings.end()) return false;

    // The first raster only tells how large the drawing turns out once it is trimmed or filled up.
    // The second is drawn anew at the scale that makes its longer side fill the icon, which is
    // sharper than enlarging the first.
    const Vector2 drawn = Rasterize(*drawing, drawing->density, cache).box.Size();
    const float scale = side / std::max(drawn.x, drawn.y);
    const Raster raster = Rasterize(*drawing, scale, cache);
    const Vector2 size = raster.box.Size() * scale;
    const Canvas canvas(side, side);
    // With a side of 128, a box of 40 x 20 gets the scale 3.2 and becomes 128 x 64. Its bottom
    // left is then at 0, 96, leaving 32 pixels above and below.
    DrawRaster(canvas.Context(), raster, {std::round((side - size.x) / 2), std::round((side + size.y) / 2)}, size);
    WritePng(canvas, file);
    return true;
}

}  // namespace baker
