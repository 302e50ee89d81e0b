#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/assets/Texture.h"

struct SDL_Surface;

// Between our pixels, whose colours are premultiplied, and picture files and SDL's surfaces, whose colours are not.
namespace platform {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

Surface ToSurface(const engine::Pixels& pixels);
void WritePng(const engine::Pixels& pixels, const std::string& path);
std::optional<engine::Pixels> ReadPngOrJpeg(std::span<const std::uint8_t> file);

}  // namespace platform
