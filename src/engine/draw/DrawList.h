#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/draw/Rect.h"

namespace engine {

class GatheredAtlas;
struct Sprite;
class Texture;

enum class Shade : std::uint8_t {
    plain,       // the texture times the colour
    grey,        // the same, then without its hues
    silhouette,  // the colour, in the shape of the texture
    glyph,       // the texture is a distance field
    solid,       // the colour alone
};

struct Paint {
    Color color;
    Shade shade = Shade::plain;
    bool additive = false;
    float edge = 0.5f;  // of a glyph: the value of the field at which it ends
};

// A paint as the device takes it. The colour is premultiplied, so one that adds has alpha 0.
struct PackedPaint {
    std::uint8_t r, g, b, a;
    Shade shade;
    std::uint8_t edge;
    std::uint8_t unused[2];

    PackedPaint() = default;
    PackedPaint(const Paint& paint);
    bool IsInvisible() const { return (r | g | b | a) == 0; }
};

struct Vertex {
    Vector2 position;
    Vector2 uv;
    PackedPaint paint;
};

// How a picture that is only partly shown grows.
enum class FillMethod : std::uint8_t { fromLeft, fromRight, fromBottom, fromTop, clockwise, anticlockwise };

// All that a frame shows, back to front, in pixels from the bottom left. It is made anew every frame and keeps its
// memory. It points to its textures, so they must live until it is presented.
//
// The shapes are given in a plane of their own; `place` says where that lies on the screen.
class DrawList {
public:
    struct Batch {
        const Texture* texture;  // none while all of it is solid
        Rect clip;
        std::uint32_t firstIndex, indexCount;
        bool hasGlyphs = false;
    };
    // What lies below everything, of one colour.
    struct Ground {
        Rect pixels;
        Color color;
    };

    void Begin(Vector2 screenSize, Color background = Color::black, GatheredAtlas* gathered = nullptr);

    void PushClip(const Rect& pixels);  // within the present one
    void PopClip();
    const Rect& Clip() const { return clips_.back(); }

    // These enclose a camera's picture. `background` is what it shows where nothing is drawn. Pictures that come before
    // all else may be drawn more coarsely.
    void BeginWorld(const Rect& pixels, Color background);
    void EndWorld();

    void AddRect(const Rect& rect, const Affine& place, Color color);
    void AddQuad(const Texture* texture, const Rect& uv, const Rect& rect, const Affine& place, PackedPaint paint);
    void AddTriangle(const Texture* texture, const Vertex& a, const Vertex& b, const Vertex& c);
    void AddTriangles(const Texture* texture, std::span<const Vertex> vertices, std::span<const std::uint32_t> indices);

    // At its own size, with its pivot at the origin. From the gathered atlas, if there is one.
    void AddSprite(const Sprite& sprite, const Affine& place, PackedPaint paint);
    // Over a rectangle, as its `fit` says.
    void AddImage(const Sprite& sprite, const Rect& rect, const Affine& place, PackedPaint paint);
    // The same, but only a share of it, from 0 to 1. The two that go round begin at the top.
    void AddFilled(const Sprite& sprite, const Rect& rect, const Affine& place, PackedPaint paint, FillMethod method,
                   float amount);

    Vector2 ScreenSize() const { return clips_.front().Size(); }
    Color Background() const { return background_; }
    std::span<const Vertex> Vertices() const { return {vertices_.data(), vertexCount_}; }
    std::span<const std::uint32_t> Indices() const { return {indices_.data(), indexCount_}; }
    std::span<const Batch> Batches() const { return batches_; }
    std::span<const Ground> Grounds() const { return grounds_; }
    std::size_t WorldBatchCount() const { return worldBatchCount_; }  // the first ones

private:
    struct Room {
        Vertex* vertices;
        std::uint32_t* indices;
        std::uint32_t firstVertex;
    };
    Room Take(const Texture* texture, std::size_t vertexCount, std::size_t indexCount, Shade shade);

    // The vectors only grow; the counts say how much of them this frame has used.
    std::vector<Vertex> vertices_;
    std::vector<std::uint32_t> indices_;
    std::size_t vertexCount_ = 0, indexCount_ = 0;
    std::vector<Batch> batches_;
    std::vector<Ground> grounds_;
    std::size_t worldBatchCount_ = 0;
    bool isWorldFirst_ = false;
    std::vector<Rect> clips_{Rect{}};
    Color background_ = Color::black;
    GatheredAtlas* gathered_ = nullptr;
};

}  // namespace engine
