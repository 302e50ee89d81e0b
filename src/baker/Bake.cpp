/*
 * Turns the content folder into the asset folder. Goods runs the making of clips, glyphs and
 * sprites as jobs that leave their results in the build cache; BakeAssets then carries those
 * results into an AssetFolder and lists them in tab-separated lines. All steps report to one
 * Faults, and what failed keeps an empty file name, by which it is later left out. TryAssets does
 * only the first half.
 */
#include "baker/Bake.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "baker/AssetFolder.h"
#include "baker/Atlases.h"
#include "baker/Jobs.h"
#include "baker/Sounds.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Font.h"
#include "engine/assets/GlyphAtlas.h"
#include "engine/xml/Library.h"
#include "util/Files.h"

namespace baker {
namespace {

using engine::xml::Faults;

constexpr char kFontList[] = "fonts.txt";

struct FontEntry {
    std::string name, file, fallback;
    engine::xml::Place place;
    std::string glyphs;  // in the cache, once they are made
};

// Each entry keeps a copy of the place with its own line number, so that a fault in making its
// glyphs later still points to its line. A list that cannot be opened gives no fonts.
std::vector<FontEntry> ReadFontList(const std::string& contentFolder, Faults& faults) {
    std::vector<FontEntry> fonts;
    std::ifstream list(contentFolder + '/' + kFontList);
    engine::xml::Place place{kFontList};
    for (std::string line; std::getline(list, line);) {
        ++place.line;
        const std::vector<std::string_view> words = engine::xml::Words(line);
        if (words.empty() || words[0].starts_with('#')) continue;
        // Only the fonts read so far are searched, and the name must be there exactly once. A
        // third word that names a font further down, or one listed twice above, makes the line a
        // fault.
        const bool hasFallback = words.size() == 3 && std::ranges::count(fonts, words[2], &FontEntry::name) == 1;
        if (words.size() == 2 || hasFallback) {
            fonts.push_back(
                {std::string(words[0]), std::string(words[1]), std::string(hasFallback ? words[2] : ""), place});
        } else {
            faults.Add(place, "a font is its name, its file and perhaps the name of one above it");
        }
    }
    return fonts;
}

std::u32string LatinCharacters() {
    std::u32string characters = U"–—‘’“”•…€";
    // Runs up to U+017F, the end of Latin Extended-A. The signs above lie beyond that range, so
    // they are named one by one.
    for (char32_t character = ' '; character < 0x180; ++character) characters += character;
    return characters;
}

std::string BakeGlyphs(const FontEntry& font, const util::BuildCache& cache) {
    // The font's whole content is part of the recipe, so an edited font file gets new glyphs even
    // under the same file name. Its name and fallback are not, so they can change without new
    // work.
    const std::string recipe =
        fmt::format("glyphs 1 {} {} ", engine::kGlyphSize, engine::kGlyphSpread) + util::ReadText(font.file);
    return cache.Get(recipe, [&] {
        engine::GlyphAtlas unused;
        util::Bytes glyphs = engine::Font(font.name, font.file, "", unused).BakeGlyphs(LatinCharacters());
        // Thrown within a job, so it becomes a fault at the font's line, and its glyphs stay
        // empty.
        if (glyphs.empty()) throw std::runtime_error(font.file + " is not a font with Latin letters");
        return glyphs;
    });
}

// Returns its name in the folder.
std::string ProvideFromCache(AssetFolder& folder, std::string_view subfolder, const std::string& cached,
                             std::string_view ending) {
    const std::string name =
        fmt::format("{}/{}{}", subfolder, std::filesystem::path(cached).filename().string(), ending);
    folder.Provide(name, [&] { return util::ReadFile(cached); });
    return name;
}

void WriteFont(const FontEntry& font, AssetFolder& folder) {
    const std::string file = "fonts/" + std::filesystem::path(font.file).filename().string();
    folder.Write(file, util::ReadFile(font.file));
    const std::string glyphs = ProvideFromCache(folder, "fonts", font.glyphs, ".glyphs");
    // The fallback comes last and may be empty, so the line has five fields either way.
    folder.List(fmt::format("font\t{}\t{}\t{}\t{}", font.name, file, glyphs, font.fallback));
}

void CopyDocuments(const std::string& contentFolder, AssetFolder& folder) {
    for (const std::string& name : engine::xml::Library(contentFolder).List("", "")) {
        // Drawings, sounds and the font list reach the folder in other forms, through Goods.
        if (name.starts_with("art/") || name.starts_with("sounds/") || name == kFontList) continue;
        if (name.starts_with("game/")) continue;  // the game reads what `content build` makes of these
        folder.Write(fmt::format("{}/{}", engine::kCopiesFolder, name), util::ReadFile(contentFolder + '/' + name));
        // The list gives the name as it is in the content folder, without the folder for copies
        // that the file was written to.
        folder.List("file\t" + name);
    }
}

// All that is made of the content, in the cache.
struct Goods {
    Goods(const Bakery& bakery, const Art& art, const util::BuildCache& cache, Faults& faults)
        : recipes(ReadClipRecipes(bakery.contentFolder, faults)),
          clips(recipes.size()),
          fonts(ReadFontList(bakery.contentFolder, faults)) {
        Jobs jobs;
        // The index is captured by value because it changes while the jobs wait. Each job writes
        // only to its own element, so the threads need no lock.
        for (std::size_t i = 0; i < recipes.size(); ++i)
            jobs.Add(recipes[i].place, [&, i] { clips[i] = BakeClip(recipes[i], cache); });
        for (FontEntry& font : fonts) jobs.Add(font.place, [&] { font.glyphs = BakeGlyphs(font, cache); });
        // All sprites are added before the first job refers to one: a later push_back could move
        // them and leave the jobs with dangling references.
        for (const Drawing& drawing : art.drawings) sprites.push_back({&drawing});
        for (RasterizedDrawing& sprite : sprites) {
            jobs.Add(sprite.drawing->place,
                     [&] { sprite.raster = Rasterize(*sprite.drawing, sprite.drawing->density, cache); });
        }
        jobs.Run(bakery.threads, faults);
        // Sprites carry their drawing with them, so they can be erased. Clips cannot: clips[i]
        // must go on belonging to recipes[i].
        std::erase_if(sprites, [](const RasterizedDrawing& sprite) { return sprite.raster.file.empty(); });
    }

    // Declared before the clips, because members are initialized in this order and the clips take
    // their count from here.
    std::vector<ClipRecipe> recipes;
    std::vector<BakedClip> clips;  // without a file after a fault
    std::vector<FontEntry> fonts;
    std::vector<RasterizedDrawing> sprites;  // each of one drawing of the art
};

}  // namespace

void TryAssets(const Bakery& bakery, const Art& art, Faults& faults) {
    Goods(bakery, art, util::BuildCache(bakery.cacheFolder), faults);
}

void BakeAssets(const Bakery& bakery, const std::string& assetFolder, Faults& faults) {
    const util::BuildCache cache(bakery.cacheFolder);
    AssetFolder folder(assetFolder);
    const Art art = ReadArt(bakery.contentFolder, faults);
    const Goods goods(bakery, art, cache, faults);
    WriteTextures(goods.sprites, folder);
    for (std::size_t i = 0; i < goods.recipes.size(); ++i) {
        const BakedClip& clip = goods.clips[i];
        if (clip.file.empty()) continue;
        const std::string file = ProvideFromCache(folder, "clips", clip.file, "");
        folder.List(fmt::format("clip\t{}\t{}\t{}", goods.recipes[i].name, file, clip.seconds));
    }
    for (const FontEntry& font : goods.fonts) {
        if (!font.glyphs.empty()) WriteFont(font, folder);
    }
    for (const auto& [name, value] : art.palette) folder.List(fmt::format("color\t{}\t{}", name, value));
    CopyDocuments(bakery.contentFolder, folder);
    folder.Finish();
    // Comes last, as the files that the goods name are read from the cache up to here.
    cache.ForgetUnused();
}

}  // namespace baker
