#pragma once

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Color.h"
#include "util/Delegate.h"

namespace engine {

struct AudioClip;
class Font;
struct Sprite;

// The folder is missing, or was not made by this version of the build.
class AssetError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// What the build made of `content/`. Opening reads the index alone. All that is handed out lives as long as this does.
class Assets {
public:
    static std::string BesideProgram();  // the folder, whatever the working folder is

    Assets();  // the placeholder and nothing else
    // `locate` says where a picture's, clip's or font's file lies, if that may be outside the folder.
    explicit Assets(std::string folder, util::Delegate<std::string(const std::string& file)> locate = {});
    ~Assets();

    // Null or nothing for a name that is not there.
    const Sprite* FindSprite(std::string_view name) const;
    const AudioClip* FindClip(std::string_view name) const;
    const Font* FindFont(std::string_view name) const;            // "head" and "text": see content/fonts.txt
    std::optional<Color> FindColor(std::string_view text) const;  // `gold`, `night 60%` or `#rrggbb`

    const Sprite& Placeholder() const;  // what is shown in place of a picture that is missing

    // In alphabetical order.
    std::vector<std::string_view> SpriteNames(std::string_view prefix = {}) const;

    // Documents, texts and data: all of `content/` but the sources of pictures and sounds, by its path from there
    // (`ui/common.xml`). Only what the index lists can be read, so a name from outside leads nowhere else.
    std::vector<std::string_view> FileNames(std::string_view prefix = {}) const;
    std::string ReadFile(std::string_view name) const;  // throws AssetError

    const std::string& Folder() const;

    // For tests and tools; a name that is there already keeps what it has.
    const Sprite& Add(Sprite sprite);
    const AudioClip& Add(AudioClip clip);
    void AddFont(const std::string& name, std::string file);
    void AddColor(std::string name, Color color);

private:
    struct Index;
    std::unique_ptr<Index> index_;
};

}  // namespace engine
