/*
 * Converts pictures between the engine's pixels and SDL's surfaces, and so to and from files. Both
 * directions use RowOf to turn the rows around, and both convert the colours. Writing throws when
 * it fails, while reading gives nothing for a file that cannot be decoded.
 */
#include "platform/Pictures.h"

#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace platform {
namespace {

// Pixels count rows from the bottom, a surface from the top: of 10 rows, row 0 is the surface's
// row 9. Rows lie `pitch` bytes apart, which may be more than the width needs.
std::uint8_t* RowOf(const SDL_Surface& surface, int y) {
    return static_cast<std::uint8_t*>(surface.pixels) + static_cast<std::size_t>(surface.h - 1 - y) * surface.pitch;
}

}  // namespace

Surface ToSurface(const engine::Pixels& pixels) {
    Surface surface(SDL_CreateRGBSurfaceWithFormat(0, pixels.width, pixels.height, 32, SDL_PIXELFORMAT_RGBA32),
                    SDL_FreeSurface);
    if (!surface) throw std::runtime_error(SDL_GetError());
    for (int y = 0; y < pixels.height; ++y) {
        std::uint8_t* texel = RowOf(*surface, y);
        std::copy_n(pixels.At(0, y), pixels.width * 4, texel);
        for (int x = 0; x < pixels.width; ++x, texel += 4) {
            // Alpha 0 would divide by zero, and 255 changes nothing. In between, 64 at alpha 128
            // becomes 64 * 255 / 128 = 127. The limit is for colours brighter than their alpha,
            // which would overflow the byte.
            if (texel[3] == 0 || texel[3] == 255) continue;
            for (int i = 0; i < 3; ++i) texel[i] = std::min(texel[i] * 255 / texel[3], 255);
        }
    }
    return surface;
}

void WritePng(const engine::Pixels& pixels, const std::string& path) {
    if (IMG_SavePNG(ToSurface(pixels).get(), path.c_str()) != 0) {
        throw std::runtime_error(fmt::format("{} cannot be written: {}", path, IMG_GetError()));
    }
}

std::optional<engine::Pixels> ReadPngOrJpeg(std::span<const std::uint8_t> file) {
    SDL_RWops* source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    if (!source) return {};
    // By name: SDL_image would try a dozen other formats on what a stranger sent.
    const Surface decoded(IMG_isPNG(source) ? IMG_LoadPNG_RW(source) : IMG_LoadJPG_RW(source), SDL_FreeSurface);
    SDL_RWclose(source);
    if (!decoded) return {};
    const Surface surface(SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return {};

    engine::Pixels pixels(surface->w, surface->h);
    for (int y = 0; y < pixels.height; ++y) {
        std::uint8_t* texel = pixels.At(0, y);
        std::copy_n(RowOf(*surface, y), pixels.width * 4, texel);
        for (int x = 0; x < pixels.width; ++x, texel += 4) {
            // Adding 127 rounds to the nearest: 127 at alpha 128 gives 16383 / 255 = 64, where it
            // would otherwise be 63.
            for (int i = 0; i < 3; ++i) texel[i] = (texel[i] * texel[3] + 127) / 255;
        }
    }
    return pixels;
}

}  // namespace platform
