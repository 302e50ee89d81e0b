/*
 * Lays rasterized drawings out on texture pages and writes each page with its lines in the index.
 * WriteTextures gives some drawings a page of their own and groups the rest by atlas, Pack spreads
 * each group over as many pages as it needs, and WritePage stores and lists the result. The pages
 * hold plain pointers to the caller's sprites, which must stay in place until the last page is
 * written.
 */
#include "baker/Atlases.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>

#include "baker/AssetFolder.h"
#include "engine/assets/AtlasPacker.h"
#include "engine/assets/Patch.h"

namespace baker {
namespace {

using engine::kAtlasMargin;
using engine::RoomInAtlas;

constexpr int kPageSide = 4096;

struct Page {
    // The place is that of the picture itself, inside its margin.
    struct Member {
        const RasterizedDrawing* sprite;
        int x, y;
    };
    std::string name, kind;
    int width = 0, height = 0;
    std::vector<Member> members;
};

// As narrow as keeps the page about square, so that a small atlas wastes little.
int PageWidthFor(const std::vector<const RasterizedDrawing*>& sprites) {
    double area = 0;
    int widest = 0;
    for (const RasterizedDrawing* sprite : sprites) {
        area += RoomInAtlas(sprite->raster.width) * RoomInAtlas(sprite->raster.height);
        widest = std::max(widest, RoomInAtlas(sprite->raster.width));
    }
    // A hundred sprites that take 100 by 100 each give a root of 1000 and a width of 1150. A
    // single one of 900 by 100 gives about 345, raised to 900. The widest must not exceed
    // kPageSide, which WriteTextures sees to.
    return std::clamp(static_cast<int>(std::sqrt(area) * 1.15), widest, kPageSide);
}

// Fills pages until no sprite is left, naming them "hud", "hud-2" and so on. The loop ends because
// WriteTextures passes only sprites that fit on an empty page. The sort is stable, so equal
// heights keep the order given.
void Pack(const std::string& atlas, std::vector<const RasterizedDrawing*> sprites, std::vector<Page>& pages) {
    std::ranges::stable_sort(sprites, std::greater{}, [](const auto* sprite) { return sprite->raster.height; });
    for (int number = 1; !sprites.empty(); ++number) {
        Page page{number == 1 ? atlas : fmt::format("{}-{}", atlas, number), "atlas"};
        engine::AtlasPacker packer(PageWidthFor(sprites), kPageSide);
        std::vector<const RasterizedDrawing*> left;
        for (const RasterizedDrawing* sprite : sprites) {
            if (const auto place = packer.Add(RoomInAtlas(sprite->raster.width), RoomInAtlas(sprite->raster.height))) {
                page.members.push_back({sprite, place->x + kAtlasMargin, place->y + kAtlasMargin});
            } else {
                left.push_back(sprite);
            }
        }
        page.width = packer.UsedWidth();
        page.height = packer.UsedHeight();
        pages.push_back(std::move(page));
        sprites = std::move(left);
    }
}

util::Bytes PatchesOf(const Page& page) {
    util::Bytes file;
    for (const auto& [sprite, x, y] : page.members) {
        const util::Bytes compressed = sprite->raster.Compressed();
        const engine::PatchHeader header{x, y, sprite->raster.width, sprite->raster.height,
                                         static_cast<std::uint32_t>(compressed.size())};
        // The header goes out as it lies in memory, and its size field tells where the next patch
        // begins.
        const auto* headerBytes = reinterpret_cast<const std::uint8_t*>(&header);
        file.insert(file.end(), headerBytes, headerBytes + sizeof header);
        file.insert(file.end(), compressed.begin(), compressed.end());
    }
    return file;
}

std::string IndexLine(const Page& page, const Page::Member& member) {
    const Drawing& drawing = *member.sprite->drawing;
    const Raster& raster = member.sprite->raster;
    std::string line = "sprite\t" + drawing.name;
    const auto add = [&](float divisor, std::initializer_list<float> numbers) {
        for (const float number : numbers) line += fmt::format("\t{}", number / divisor);
    };
    const auto width = static_cast<float>(page.width), height = static_cast<float>(page.height);
    // Fractions of the page: a sprite at x 1024 on a page 2048 wide gets 0.5.
    add(1, {member.x / width, member.y / height, raster.width / width, raster.height / height});
    // Lengths in the drawing's unit: with a unit of 100, a box 200 wide gets 2.
    add(drawing.unit, {raster.box.x, -raster.box.Top(), raster.box.width, raster.box.height});
    const engine::Insets& border = drawing.border;
    add(drawing.unit, {border.left, border.top, border.right, border.bottom, drawing.overhang});
    return fmt::format("{}\t{}", line, static_cast<int>(drawing.fit));
}

void WritePage(const Page& page, AssetFolder& folder) {
    // The file is named after the rasters' file names and places, not their pixels, so a page that
    // exists need not be compressed again. This holds only while a raster with other content has
    // another file name.
    std::string content;
    for (const auto& [sprite, x, y] : page.members) {
        content += fmt::format("{} {} {}\n", std::filesystem::path(sprite->raster.file).filename().string(), x, y);
    }
    const std::string file = "textures/" + util::Fingerprint(content);
    folder.Provide(file, [&] { return PatchesOf(page); });
    folder.List(fmt::format("texture\t{}\t{}\t{}\t{}\t{}", page.name, file, page.width, page.height, page.kind));
    // A sprite line does not name its page, so it has to follow the line of its texture.
    for (const Page::Member& member : page.members) folder.List(IndexLine(page, member));
}

}  // namespace

void WriteTextures(const std::vector<RasterizedDrawing>& sprites, AssetFolder& folder) {
    std::vector<Page> pages;
    std::map<std::string, std::vector<const RasterizedDrawing*>> atlases;
    for (const RasterizedDrawing& sprite : sprites) {
        const std::string& atlas = sprite.drawing->atlas;
        const int width = sprite.raster.width, height = sprite.raster.height;
        // A drawing too large for an atlas gets its own page too, and there it needs no margin.
        if (atlas == "own" || atlas == "repeat" || RoomInAtlas(std::max(width, height)) > kPageSide) {
            pages.push_back(
                {sprite.drawing->name, atlas == "repeat" ? atlas : "own", width, height, {{&sprite, 0, 0}}});
        } else {
            atlases[atlas].push_back(&sprite);
        }
    }
    for (const auto& [name, members] : atlases) Pack(name, members, pages);
    for (const Page& page : pages) WritePage(page, folder);
}

}  // namespace baker
