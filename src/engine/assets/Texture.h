#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/draw/Rect.h"

namespace engine {

class Device;
class GatheredAtlas;

struct TexelRect {
    int x, y, width, height;
};

// Pixels in memory, four bytes each: RGBA, premultiplied. As in picture files the first row is the top one; the
// functions count y from the bottom.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> bytes;

    Pixels() = default;
    Pixels(int width, int height);                     // all clear
    static Pixels Placeholder(int width, int height);  // pink checks

    std::uint8_t* At(int x, int y) { return &bytes[Offset(x, y)]; }
    const std::uint8_t* At(int x, int y) const { return &bytes[Offset(x, y)]; }
    Color Get(int x, int y) const;
    void Set(int x, int y, Color color);
    void Fill(Color color);
    void Paste(const Pixels& from, int x, int y);  // its bottom left corner there; it must fit
    Pixels Cut(int x, int y, int width, int height) const;
    Pixels Halved() const;

private:
    std::size_t Offset(int x, int y) const { return (static_cast<std::size_t>(height - 1 - y) * width + x) * 4; }
};

struct Sampling {
    bool repeats = false;
    bool mipmaps = true;
    bool smooth = true;  // else the nearest texel
};

// What is drawn from; (0, 0) is its bottom left, (1, 1) its top right. A built one is only a file's name until the
// device draws it for the first time, and the device lets go of it when it has not been drawn for a while.
class Texture {
public:
    Texture(std::string name, Pixels pixels, Sampling sampling = {});
    Texture(std::string name, std::string file, int width, int height, Sampling sampling, bool isAtlas);
    Texture(std::string name, const GatheredAtlas& atlas, int side);  // its page
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    // From a PNG or JPEG file that came from outside. Null, with an error that names it, if it is damaged, of another
    // kind, or has a side longer than `maxSide`.
    static std::shared_ptr<Texture> Decode(Device& device, std::string name, std::span<const std::uint8_t> file,
                                           int maxSide = 4096);

    const std::string& Name() const { return name_; }
    const std::string& File() const { return file_; }  // empty for one in memory
    int Width() const { return width_; }
    int Height() const { return height_; }
    Sampling GetSampling() const { return sampling_; }
    bool IsAtlas() const { return isAtlas_; }

    // A built one is read from its file anew each time. A damaged file gives an error and the placeholder's pattern.
    Pixels Read() const;
    Pixels Read(TexelRect part) const;  // for one drawing of an atlas, only that is read
    TexelRect TexelsOf(const Rect& uv) const;
    const Pixels* InMemory() const { return file_.empty() && !gathered_ ? &pixels_ : nullptr; }
    const GatheredAtlas* Gathered() const { return gathered_; }  // then its guests have the pixels
    Pixels& Edit();                                              // of one in memory; keep its size

    // For the device: no two textures ever have the same id, and each Edit makes a new version.
    std::uint64_t Id() const { return id_; }
    std::uint32_t Version() const { return version_; }

private:
    std::string name_, file_;
    int width_, height_;
    Sampling sampling_;
    bool isAtlas_ = false;
    Pixels pixels_;
    const GatheredAtlas* gathered_ = nullptr;
    std::uint64_t id_;
    std::uint32_t version_ = 0;
};

}  // namespace engine
