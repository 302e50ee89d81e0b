#pragma once

#include <chrono>
#include <cstdint>
#include <unordered_map>

#include "engine/assets/Texture.h"
#include "engine/draw/DrawList.h"

namespace platform {

class TextureLoader;

// Draws lists with the OpenGL ES 3 context that is current. What it has made there goes with the context.
class Renderer {
public:
    Renderer();  // throws DeviceError

    void Draw(const engine::DrawList& list);
    engine::Pixels Capture(const engine::DrawList& list);

    // A texture in the driver's memory.
    struct Loaded {
        unsigned handle = 0;
        bool isOpaque = false;  // not looked at in atlases
        std::uint32_t version = 0;
        std::size_t guests = 0;       // of a gathered atlas: so many are uploaded
        bool staysLonger = false;     // when it is not drawn any more
        std::uint64_t keptUntil = 0;  // a frame
    };
    // For the TextureLoader. Load makes a texture in whatever context is current, and lets other contexts have their
    // turn in the pauses. Adopt takes it over. Keep is false if there is none yet; else it stays for a while, drawn or
    // not.
    Loaded Load(const engine::Texture& texture, std::chrono::microseconds pause = {}) const;
    void Adopt(const engine::Texture& texture, const Loaded& loaded);
    bool Keep(const engine::Texture& texture, bool forLonger);
    void LoadWith(TextureLoader& loader) { loader_ = &loader; }
    // True for a large picture that is not loaded yet. From then on it is being loaded, so a frame can do without it.
    // One that is there stays, since the screen shows it even if nobody draws it anew.
    bool IsAwaited(const engine::Texture& texture);

    bool DrawsInSoftware() const { return drawsInSoftware_; }
    void SampleCheaply() { samplesCheaply_ = true; }  // what is loaded from now on

    // The steps of Draw, for who needs less than all of it. The target is the one that is bound; `scale` is its pixels
    // for one of the screen's, and the triangles are those of the list's indices from `first` to `end`.
    void Begin(const engine::DrawList& list);
    void PaintGround(const engine::DrawList& list, const engine::Rect& within, float scale);
    void PaintTriangles(const engine::DrawList& list, std::size_t first, std::size_t end, const engine::Rect& within,
                        float scale, bool withAwaited = true);
    // Whether nothing shines through these triangles of a batch.
    bool IsOpaque(const engine::DrawList& list, const engine::DrawList::Batch& batch, std::size_t first,
                  std::size_t end);
    void End() { ReleaseUnused(); }

    std::size_t TextureCount() const { return textures_.size(); }

private:
    // One for text, one for everything else.
    struct Program {
        unsigned handle = 0;
        int screenSize = -1;
    };
    static Program MakeProgram(bool isForText);

    const Loaded& Bind(const engine::Texture& texture);
    int FirstLevel(const engine::Texture& texture) const;  // of its mipmaps that is kept
    void Use(Loaded& loaded);
    void ReleaseUnused();

    Program plain_, text_;
    bool drawsInSoftware_, samplesCheaply_ = false;
    TextureLoader* loader_ = nullptr;
    std::uint64_t frame_ = 0;
    std::unordered_map<std::uint64_t, Loaded> textures_;
};

}  // namespace platform
