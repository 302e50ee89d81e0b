#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/assets/Texture.h"

namespace engine {

// A built texture is a row of patches, one for each drawing, each compressed by itself. So when one drawing changes,
// the build strings the others together again without touching a pixel.
struct PatchHeader {
    std::int32_t x, y, width, height;
    std::uint32_t compressedSize;  // of the bytes that follow
};

// In an atlas the outermost texels of each patch are repeated this far, so that neither filtering nor the smaller
// mipmaps mix it with its surroundings.
inline constexpr int kAtlasMargin = 4;
inline constexpr int kAtlasMipmapLevels = 3;

// With its margins, and in whole texels of the smallest mipmap.
constexpr int RoomInAtlas(int texels) {
    constexpr int block = 1 << kAtlasMipmapLevels;
    return (texels + 2 * kAtlasMargin + block - 1) / block * block;
}

std::vector<std::uint8_t> CompressPixels(const Pixels& pixels);

// False if the bytes are damaged.
bool ExpandPixels(std::span<const std::uint8_t> compressed, Pixels& ofKnownSize);
bool ReadPatches(std::span<const std::uint8_t> file, int margin, Pixels& texture);
// Nothing unless the file has an undamaged patch at exactly that place.
std::optional<Pixels> ReadOnePatch(const std::string& path, TexelRect place);

// Pastes, and repeats the outermost texels all round. There must be room for that.
void PasteWithMargin(Pixels& texture, const Pixels& patch, int x, int y, int margin);

}  // namespace engine
