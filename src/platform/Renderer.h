#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/assets/Texture.h"

namespace engine {
class DrawList;
}

namespace platform {

// Draws lists with the OpenGL ES 3 context that is current. What it has made there goes with the context.
class Renderer {
public:
    Renderer();  // throws DeviceError

    void Draw(const engine::DrawList& list);
    engine::Pixels Capture(const engine::DrawList& list);

    // For the TextureLoader. Load makes a texture in whatever context is current, and Adopt takes it over. Keep is
    // false if there is none yet; else it stays for a while, drawn or not.
    static unsigned Load(const engine::Texture& texture);
    void Adopt(const engine::Texture& texture, unsigned handle);
    bool Keep(const engine::Texture& texture);

    std::size_t TextureCount() const { return textures_.size(); }

private:
    struct Loaded {
        unsigned handle = 0;
        std::uint32_t version = 0;
        std::size_t guests = 0;       // of a gathered atlas: so many are uploaded
        std::uint64_t keptUntil = 0;  // a frame
    };

    void Bind(const engine::Texture& texture);
    void ReleaseUnused();

    int screenSizeUniform_;
    std::uint64_t frame_ = 0;
    std::unordered_map<std::uint64_t, Loaded> textures_;
};

}  // namespace platform
