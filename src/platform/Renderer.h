#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/assets/Texture.h"
#include "engine/draw/Rect.h"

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
    unsigned Load(const engine::Texture& texture) const;
    void Adopt(const engine::Texture& texture, unsigned handle);
    bool Keep(const engine::Texture& texture);

    bool DrawsInSoftware() const { return drawsInSoftware_; }
    void SampleCheaply() { samplesCheaply_ = true; }  // what is loaded from now on

    // The steps of Draw, for who needs less than all of it. The target is the one that is bound; `scale` is its pixels
    // for one of the screen's.
    void Begin(const engine::DrawList& list);
    void PaintGround(const engine::DrawList& list, const engine::Rect& within, float scale);
    void PaintBatches(const engine::DrawList& list, std::size_t first, std::size_t end, const engine::Rect& within,
                      float scale);
    void End() { ReleaseUnused(); }

    std::size_t TextureCount() const { return textures_.size(); }

private:
    struct Loaded {
        unsigned handle = 0;
        std::uint32_t version = 0;
        std::size_t guests = 0;       // of a gathered atlas: so many are uploaded
        std::uint64_t keptUntil = 0;  // a frame
    };

    // One for text, one for everything else.
    struct Program {
        unsigned handle = 0;
        int screenSize = -1;
    };
    static Program MakeProgram(bool isForText);

    void Bind(const engine::Texture& texture);
    void ReleaseUnused();

    Program plain_, text_;
    bool drawsInSoftware_, samplesCheaply_ = false;
    std::uint64_t frame_ = 0;
    std::unordered_map<std::uint64_t, Loaded> textures_;
};

}  // namespace platform
