#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/DrawList.h"

namespace platform {

class Renderer;

// Where no graphics card helps, each pixel counts. So only those parts of the screen are drawn in which something has
// changed, and in a large window the world at half the resolution, under a sharp interface. What a wall covers is not
// drawn at all: a menu's boards, which fill the screen. They themselves are drawn once and kept.
class Economy {
public:
    // In a window with so few pixels the world is as sharp as the rest.
    explicit Economy(Renderer& renderer, float smallWindow = 1.1e6f) : renderer_(renderer), smallWindow_(smallWindow) {}
    Economy(const Economy&) = delete;
    ~Economy() { Release(); }

    // False if the screen shows all of it already.
    bool Draw(const engine::DrawList& list);
    // The window has lost what it showed, as when another one lay over it.
    void Uncover() { isShown_ = false; }

private:
    // A picture in the driver's memory that stays from frame to frame.
    struct Target {
        unsigned framebuffer = 0, texture = 0;
    };
    // What makes a triangle look different although its corners are the same.
    struct Look {
        std::uint64_t texture = 0;
        std::uint32_t version = 0;
        bool isAwaited = false;  // it is not there yet, and its triangles are left out
        engine::Rect clip;

        friend bool operator==(const Look&, const Look&) = default;
    };
    // Of the list's indices, or of a frame's triangles.
    struct Range {
        std::size_t first = 0, end = 0;

        bool IsEmpty() const { return first == end; }
    };
    // What can be seen of a frame, as far as the next one is compared with it.
    struct Frame {
        std::vector<engine::Vertex> vertices;
        std::vector<std::uint32_t> indices;
        std::vector<Look> looks;            // of the batches
        std::vector<std::uint16_t> lookOf;  // each triangle's
        std::vector<engine::DrawList::Ground> grounds;
        std::size_t worldEnd = 0;  // so many triangles come first that are the world's

        void Take(const engine::DrawList& list, Range range, Renderer& renderer);
        std::size_t TriangleCount() const { return indices.size() / 3; }
    };

    void Resize(engine::Vector2 size);
    void Release();
    static Target MakeTarget(int width, int height);
    // The last thing that covers the whole screen and lets nothing through, with what lies over all of it.
    Range FindWall(const engine::DrawList& list) const;
    void PaintWorld(const engine::DrawList& list, std::size_t end, const std::vector<engine::Rect>& rects);
    // What lies lowest in the world is drawn once and kept if it is opaque, as a map's own picture is. Gives where the
    // rest begins.
    std::size_t KeepFloor(const engine::DrawList& list);
    // Gives where the rest begins: what lies over the wall that is kept, such as another one that fades in.
    std::size_t PaintWall(const engine::DrawList& list, Range wall, const std::vector<engine::Rect>& rects);
    // Whether the first `indexCount` corners of the frame that is shown begin with what was kept.
    bool BeginsWith(const Frame& kept, std::size_t indexCount) const;
    static bool AreSame(const Frame& a, std::size_t one, const Frame& b, std::size_t other);
    using Tiles = std::vector<std::uint8_t>;  // those that have changed, row after row from the bottom
    void MarkChanges(Range before, Range now, Tiles& tiles) const;
    void Mark(const Frame& frame, std::size_t triangle, Tiles& tiles) const;
    std::vector<engine::Rect> RectsOf(const Tiles& tiles) const;

    Renderer& renderer_;
    float smallWindow_;
    engine::Vector2 size_{};
    float worldScale_ = 1;
    Target world_, floor_, wall_, screen_;
    Frame shown_, next_, keptFloor_, keptWall_;
    bool isShown_ = false;
    int columns_ = 0, rows_ = 0;
    Tiles worldTiles_, tiles_;
};

}  // namespace platform
