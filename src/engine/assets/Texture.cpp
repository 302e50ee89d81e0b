/*
 * Keeps pictures as premultiplied bytes, and gives textures their pixels from memory or from a
 * file of patches. Functions on pixels reach them through At, which turns a y from the bottom into
 * a row from the top. Decode looks at the sides in a file's header before the device may decode
 * it. Read expands the file on each call and falls back to the placeholder, so its callers need
 * not handle a missing or damaged file.
 */
#include "engine/assets/Texture.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cmath>
#include <cstring>
#include <optional>
#include <system_error>

#include "engine/Device.h"
#include "engine/assets/Patch.h"
#include "engine/assets/Sprite.h"
#include "engine/draw/DrawList.h"
#include "util/Files.h"
#include "util/Log.h"

namespace engine {
namespace {

using Bytes = std::span<const std::uint8_t>;

// The counter is atomic, so textures made on several threads still get ids of their own. The first
// is 1, so 0 is never an id.
std::uint64_t NewId() {
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}

struct Sides {
    std::uint32_t width, height;
};

// The highest byte comes first: 00 00 04 00 gives 1024. More than four bytes would push the first
// ones out.
std::uint32_t BigEndian(Bytes bytes) {
    std::uint32_t value = 0;
    for (const std::uint8_t byte : bytes) value = value << 8 | byte;
    return value;
}

std::optional<Sides> SidesOfPng(Bytes file) {
    // Eight bytes of signature, the length 13 and the name IHDR make 16; width and height follow
    // with four bytes each.
    if (file.size() < 24 || std::memcmp(file.data(), "\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16) != 0) return {};
    return Sides{BigEndian(file.subspan(16, 4)), BigEndian(file.subspan(20, 4))};
}

// Goes from segment to segment until one begins a frame, which holds the sides. Each step moves
// ahead by at least one byte, so the loop ends on any input.
std::optional<Sides> SidesOfJpeg(Bytes file) {
    if (file.size() < 2 || file[0] != 0xFF || file[1] != 0xD8) return {};
    for (std::size_t at = 2; at + 9 <= file.size() && file[at] == 0xFF;) {
        const std::uint8_t marker = file[at + 1];
        // These markers have no length, and no place before the frame. A decoder would read on at another place than we
        // do.
        if (marker < 0xC0 || (marker >= 0xD0 && marker <= 0xDA)) return {};
        // C4, C8 and CC lie among the frame markers but begin no frame.
        const bool beginsFrame = marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        // After the marker come two bytes of length and one of precision, then the height before
        // the width.
        if (beginsFrame) return Sides{BigEndian(file.subspan(at + 7, 2)), BigEndian(file.subspan(at + 5, 2))};
        // The length counts its own two bytes but not the marker's: FF E0 00 10 is followed 18
        // bytes on by the next marker. A marker of FF is only padding, so one byte is skipped.
        at += marker == 0xFF ? 1 : 2 + BigEndian(file.subspan(at + 2, 2));
    }
    return {};
}

}  // namespace

Pixels::Pixels(int width, int height)
    : width(width), height(height), bytes(static_cast<std::size_t>(width) * height * 4) {}

Pixels Pixels::Placeholder(int width, int height) {
    constexpr int kCheck = 16;
    Pixels pixels(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const bool isDark = (x / kCheck + y / kCheck) % 2;
            std::memcpy(pixels.At(x, y), isDark ? "\xc0\x30\x90\xff" : "\xff\x60\xd0\xff", 4);
        }
    }
    return pixels;
}

Color Pixels::Get(int x, int y) const {
    const std::uint8_t* texel = At(x, y);
    const float alpha = texel[3];
    // Undoes the premultiplication: a red of 64 with an alpha of 128 gives 0.5. A clear texel has
    // no colour to recover, and would divide by zero.
    return alpha == 0 ? Color::clear : Color{texel[0] / alpha, texel[1] / alpha, texel[2] / alpha, alpha / 255};
}

void Pixels::Set(int x, int y, Color color) {
    const PackedPaint packed = Paint{color};
    std::ranges::copy(std::initializer_list{packed.r, packed.g, packed.b, packed.a}, At(x, y));
}

void Pixels::Fill(Color color) {
    if (bytes.empty()) return;
    // The top row comes first in memory, so this texel is the first four bytes, from which the
    // loop fills the rest.
    Set(0, height - 1, color);
    for (std::size_t i = 4; i < bytes.size(); ++i) bytes[i] = bytes[i % 4];
}

void Pixels::Paste(const Pixels& from, int x, int y) {
    assert(x >= 0 && y >= 0 && x + from.width <= width && y + from.height <= height);
    // PasteWithMargin needs a texel to repeat even without a margin, so an empty picture must not
    // get there.
    if (!from.bytes.empty()) PasteWithMargin(*this, from, x, y, 0);
}

Pixels Pixels::Cut(int x, int y, int cutWidth, int cutHeight) const {
    assert(x >= 0 && y >= 0 && x + cutWidth <= width && y + cutHeight <= height);
    Pixels cut(cutWidth, cutHeight);
    // Without the test of the width, At would index into an empty vector.
    for (int row = 0; row < cutHeight && cutWidth > 0; ++row) std::copy_n(At(x, y + row), cutWidth * 4, cut.At(0, row));
    return cut;
}

// Averages squares of four texels. Odd sides are rounded up and the last row or column counts
// twice: of 5 columns, the third result takes column 4 and again column 4. As the colours are
// premultiplied, clear texels do not tint the result.
Pixels Pixels::Halved() const {
    Pixels half((width + 1) / 2, (height + 1) / 2);
    for (int y = 0; y < half.height; ++y) {
        const std::uint8_t *lower = At(0, 2 * y), *upper = At(0, std::min(2 * y + 1, height - 1));
        std::uint8_t* to = half.At(0, y);
        for (int x = 0; x < half.width; ++x) {
            const int left = 8 * x, right = 4 * std::min(2 * x + 1, width - 1);
            for (int part = 0; part < 4; ++part) {
                const int sum = lower[left + part] + lower[right + part] + upper[left + part] + upper[right + part];
                *to++ = static_cast<std::uint8_t>((sum + 2) / 4);
            }
        }
    }
    return half;
}

// Only the address of the atlas is kept, so the atlas must outlive its page.
Texture::Texture(std::string name, const GatheredAtlas& atlas, int side)
    : name_(std::move(name)), width_(side), height_(side), isAtlas_(true), gathered_(&atlas), id_(NewId()) {}

// Members are initialized in the order of their declaration, so the sides are taken before the
// pixels are moved away.
Texture::Texture(std::string name, Pixels pixels, Sampling sampling)
    : name_(std::move(name)),
      width_(pixels.width),
      height_(pixels.height),
      sampling_(sampling),
      pixels_(std::move(pixels)),
      id_(NewId()) {}

Texture::Texture(std::string name, std::string file, int width, int height, Sampling sampling, bool isAtlas)
    : name_(std::move(name)),
      file_(std::move(file)),
      width_(width),
      height_(height),
      sampling_(sampling),
      isAtlas_(isAtlas),
      id_(NewId()) {}

std::shared_ptr<Texture> Texture::Decode(Device& device, std::string name, Bytes file, int maxSide) {
    std::optional<Sides> sides = SidesOfPng(file);
    if (!sides) sides = SidesOfJpeg(file);
    // Checked before decoding, so that a small file cannot make the decoder unpack an enormous
    // picture. The comparison is unsigned because a header can claim sides beyond the range of an
    // int.
    if (sides && std::max(sides->width, sides->height) > static_cast<std::uint32_t>(maxSide)) {
        util::LogError(fmt::format("The picture {} is too large: {} x {}", name, sides->width, sides->height));
        return nullptr;
    }
    std::optional<Pixels> pixels = sides ? device.DecodePicture(file) : std::nullopt;
    if (!pixels) {
        util::LogError(fmt::format("The picture {} is damaged, or neither a PNG nor a JPEG file", name));
        return nullptr;
    }
    return std::make_shared<Texture>(std::move(name), std::move(*pixels));
}

Pixels Texture::Read() const {
    if (file_.empty()) return pixels_;
    try {
        Pixels pixels(width_, height_);
        if (ReadPatches(util::ReadFile(file_), isAtlas_ ? kAtlasMargin : 0, pixels)) return pixels;
        util::LogError(fmt::format("The picture {} is damaged: {}", name_, file_));
    } catch (const std::system_error& error) {
        util::LogError(fmt::format("The picture {} cannot be read: {}", name_, error.what()));
    }
    return Pixels::Placeholder(width_, height_);
}

Pixels Texture::Read(TexelRect part) const {
    // The quick way works only if the part is exactly one patch. Any other part, or a damaged
    // patch, has the whole texture read and cut.
    if (std::optional<Pixels> patch = InMemory() ? std::nullopt : ReadOnePatch(file_, part)) return std::move(*patch);
    return Read().Cut(part.x, part.y, part.width, part.height);
}

TexelRect Texture::TexelsOf(const Rect& uv) const {
    const auto nearest = [](float share, int side) {
        return static_cast<int>(std::lround(std::clamp(share, 0.f, 1.f) * side));
    };
    // Rounds the edges and not the size, so neighbours meet without gap or overlap. At a width of
    // 100, a uv from 0.254 to 0.508 covers texels 25 to 51, and the next one begins at 51.
    const int x = nearest(uv.x, width_), y = nearest(uv.y, height_);
    return {x, y, nearest(uv.Right(), width_) - x, nearest(uv.Top(), height_) - y};
}

Pixels& Texture::Edit() {
    assert(file_.empty());
    // The version rises only here, so call Edit again for each change instead of writing later
    // through a kept reference.
    ++version_;
    return pixels_;
}

Sprite Sprite::Of(const Texture& texture) {
    const Vector2 half = Vector2{static_cast<float>(texture.Width()), static_cast<float>(texture.Height())} * 0.5f;
    // A texture of 6 x 4 gets bounds from (-3, -2) to (3, 2). The sprite points to the texture,
    // which must outlive it.
    return {.name = texture.Name(), .texture = &texture, .bounds = Rect::FromCorners(half * -1, half)};
}

}  // namespace engine
