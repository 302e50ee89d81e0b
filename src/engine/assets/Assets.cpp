/*
 * Opens a built asset folder by reading its index, and then finds sprites, clips, fonts, colours
 * and files by name. The constructor checks the first line and hands each later one as a Record to
 * Index::Read, which picks the reader for its kind. A Record remembers whether any field was bad,
 * and the constructor turns that into an AssetError with the number of the line. Sprites point to
 * textures and fonts to their fallbacks, so the order of the lines matters and the containers must
 * never move their elements.
 */
#include "engine/assets/Assets.h"

#include <fmt/format.h>

#include <charconv>
#include <deque>
#include <filesystem>
#include <map>
#include <system_error>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/AudioClip.h"
#include "engine/assets/Font.h"
#include "engine/assets/GlyphAtlas.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace engine {
namespace {

using util::TakeUntil;

constexpr int kLargestTextureSide = 16384;

// std::less<> allows a search by string_view without making a string. A map leaves its elements in
// place when others are added, which the pointers handed out depend on.
template <class T>
using ByName = std::map<std::string, T, std::less<>>;

template <class T>
const T* Find(const ByName<T>& assets, std::string_view name) {
    const auto found = assets.find(name);
    return found == assets.end() ? nullptr : &found->second;
}

template <class T>
std::vector<std::string_view> NamesFrom(const ByName<T>& assets, std::string_view prefix) {
    std::vector<std::string_view> names;
    // Names with the same prefix lie side by side in a sorted map, so the first that differs ends
    // the search. An empty prefix gives all names. The views point to the keys of the map.
    for (auto at = assets.lower_bound(prefix); at != assets.end() && at->first.starts_with(prefix); ++at) {
        names.push_back(at->first);
    }
    return names;
}

std::string ReadText(const std::string& path) {
    try {
        return util::ReadText(path);
    } catch (const std::system_error& error) {
        // Lets callers handle unreadable files and a bad index as one kind of error.
        throw AssetError(fmt::format("The game's assets cannot be read: {}", error.what()));
    }
}

// A line of the index, read from left to right.
class Record {
public:
    explicit Record(std::string_view line) : rest_(line) {}

    std::string Text() { return std::string(TakeUntil(rest_, '\t')); }
    template <class T = float>
    T Number() {
        const std::string_view text = TakeUntil(rest_, '\t');
        T number{};
        // A field that is no number, or does not fit the type, leaves 0 and marks the record;
        // reading goes on, and the constructor rejects the line afterwards.
        Require(std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc{});
        return number;
    }
    template <class T>
    T Four() {
        // The braces matter: they evaluate from left to right, which the arguments of a call in
        // parentheses need not do, and each Number() takes the next field.
        return T{Number(), Number(), Number(), Number()};
    }

    // Once false it stays false, so the result also tells whether all earlier fields were sound.
    bool Require(bool condition) { return isSound_ &= condition; }
    bool IsSound() const { return isSound_; }

private:
    std::string_view rest_;
    bool isSound_ = true;
};

}  // namespace

struct Assets::Index {
    std::string folder;
    util::Delegate<std::string(const std::string&)> locate;
    Texture placeholderTexture{"placeholder", Pixels::Placeholder(64, 64)};
    // Points to the member before it, so an Index must stay where it was made; Assets holds it by
    // pointer.
    Sprite placeholder{.name = "placeholder", .texture = &placeholderTexture, .bounds = {-5, -5, 10, 10}};
    // Shared by all fonts, and declared before them so that it is destroyed after them.
    GlyphAtlas glyphs;
    // A deque, because sprites keep pointers to its elements and adding at its end does not move
    // them.
    std::deque<Texture> textures;
    ByName<Sprite> sprites;
    ByName<AudioClip> clips;
    ByName<Font> fonts;
    ByName<Color> colors;
    ByName<std::string> paths;

    std::string PathOf(const std::string& file) const { return locate ? locate(file) : folder + '/' + file; }

    void ReadTexture(const std::string& name, Record& record) {
        const std::string file = PathOf(record.Text());
        const int width = record.Number<int>(), height = record.Number<int>();
        const std::string kind = record.Text();
        // Both sides must be from 1 to kLargestTextureSide.
        record.Require(std::min(width, height) > 0 && std::max(width, height) <= kLargestTextureSide);
        textures.emplace_back(name, file, width, height, Sampling{.repeats = kind == "repeat"}, kind == "atlas");
    }

    void ReadSprite(const std::string& name, Record& record) {
        // Without an earlier texture there is no back() to point to.
        if (!record.Require(!textures.empty())) return;
        // Read within braces, so the fields are taken in the order of the line. A repeated name
        // replaces the earlier sprite, unlike with fonts.
        sprites[name] = {name,
                         &textures.back(),
                         record.Four<Rect>(),
                         record.Four<Rect>(),
                         record.Four<Insets>(),
                         record.Number(),
                         static_cast<Fit>(record.Number<std::uint8_t>())};
    }

    void ReadFont(const std::string& name, Record& record) {
        const std::string file = PathOf(record.Text());
        const std::string baked = PathOf(record.Text());
        // Sought before the new font is added, so a font cannot fall back on itself, and chains of
        // fallbacks have no loops. A name not listed earlier gives null.
        const Font* fallback = Find(fonts, record.Text());
        const auto [font, isNew] = fonts.try_emplace(name, name, file, baked, glyphs);
        if (record.Require(isNew)) font->second.fallback = fallback;
    }

    void Read(Record& record) {
        const std::string kind = record.Text();
        const std::string name = record.Text();
        if (kind == "texture") {
            ReadTexture(name, record);
        } else if (kind == "sprite") {
            ReadSprite(name, record);
        } else if (kind == "clip") {
            clips[name] = {name, PathOf(record.Text()), record.Number()};
        } else if (kind == "font") {
            ReadFont(name, record);
        } else if (kind == "color") {
            const std::optional<Color> color = Color::FromHex(record.Text());
            if (record.Require(color.has_value())) colors[name] = *color;
        } else if (record.Require(kind == "file")) {
            // Does not ask `locate`: "ui/common.xml" lies at files/ui/common.xml in the folder.
            paths[name] = fmt::format("{}/{}/{}", folder, kCopiesFolder, name);
        }
    }
};

std::string Assets::BesideProgram() {
    // On Linux this link leads to the running program, wherever it was started from. If it cannot
    // be read, std::filesystem throws, not AssetError.
    return (std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets").string();
}

Assets::Assets() : index_(std::make_unique<Index>()) {}

Assets::Assets(std::string folder, util::Delegate<std::string(const std::string&)> locate) : Assets() {
    index_->locate = std::move(locate);
    index_->folder = std::move(folder);
    // The index goes through PathOf as well, so a `locate` must also know where index.txt lies.
    const std::string path = index_->PathOf(std::string(kIndexFile));
    const std::string text = ReadText(path);
    std::string_view rest = text;
    if (TakeUntil(rest, '\n') != kIndexFirstLine) throw AssetError(path + " was made by another version of the game");
    // Counts from 2, since the first line has been taken already.
    for (int line = 2; !rest.empty(); ++line) {
        Record record(TakeUntil(rest, '\n'));
        index_->Read(record);
        if (!record.IsSound()) throw AssetError(fmt::format("{}:{}: the line is damaged", path, line));
    }
}

// Defined here, where Index is complete, as the unique_ptr needs that to delete it.
Assets::~Assets() = default;

const Sprite* Assets::FindSprite(std::string_view name) const { return Find(index_->sprites, name); }
const AudioClip* Assets::FindClip(std::string_view name) const { return Find(index_->clips, name); }
const Font* Assets::FindFont(std::string_view name) const { return Find(index_->fonts, name); }

std::optional<Color> Assets::FindColor(std::string_view text) const {
    // Leaves in `text` what follows the space: "night 60%" gives "night" and "60%". A listed name
    // goes before a hex value.
    const std::string_view name = TakeUntil(text, ' ');
    const Color* named = Find(index_->colors, name);
    const std::optional<Color> color = named ? *named : Color::FromHex(name);
    if (!color || text.empty()) return color;

    float percent = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), percent);
    // Exactly "%" must follow the number, so "60" and "60 %" give nothing. The negated range also
    // turns away NaN, which from_chars can read.
    if (error != std::errc{} || text.substr(end - text.data()) != "%" || !(percent >= 0 && percent <= 100)) return {};
    return color->Faded(percent / 100);
}

const Sprite& Assets::Placeholder() const { return index_->placeholder; }

std::vector<std::string_view> Assets::SpriteNames(std::string_view prefix) const {
    return NamesFrom(index_->sprites, prefix);
}
std::vector<std::string_view> Assets::FileNames(std::string_view prefix) const {
    return NamesFrom(index_->paths, prefix);
}

std::string Assets::ReadFile(std::string_view name) const {
    const std::string* path = Find(index_->paths, name);
    if (!path) throw AssetError(fmt::format("The game's assets have no file '{}'", name));
    return ReadText(*path);
}

const std::string& Assets::Folder() const { return index_->folder; }

// Returns what is stored under the name, which is the earlier sprite if there was one.
const Sprite& Assets::Add(Sprite sprite) { return index_->sprites.try_emplace(sprite.name, sprite).first->second; }
const AudioClip& Assets::Add(AudioClip clip) { return index_->clips.try_emplace(clip.name, clip).first->second; }
void Assets::AddFont(const std::string& name, std::string file) {
    index_->fonts.try_emplace(name, name, std::move(file), "", index_->glyphs);
}

void Assets::AddColor(std::string name, Color color) { index_->colors.try_emplace(std::move(name), color); }

}  // namespace engine
