#pragma once

#include <cstdint>
#include <string>

#include "engine/draw/Rect.h"

namespace engine {

class Texture;

// How a drawing takes a rectangle of another shape.
enum class Fit : std::uint8_t {
    contain,  // as large as fits
    cover,    // all of the rectangle, and the rest is cut off
    stretch,
    slice,  // the corners keep their size
    tile,   // over and over at its own size; it has a repeating texture to itself
    row,    // as high as the rectangle, and over and over from left to right
};

// A drawing in a texture. Its lengths are in the units of where it is meant to be: the world or the canvas.
struct Sprite {
    std::string name;
    const Texture* texture = nullptr;
    Rect uv{0, 0, 1, 1};
    Rect bounds;         // around its pivot, which is (0, 0)
    Insets border;       // of a nine-slice, from the edges of its bounds
    float overhang = 0;  // how far a nine-slice reaches beyond the rectangle that it is given
    Fit fit = Fit::contain;

    Vector2 Size() const { return bounds.Size(); }
    Vector2 Pivot() const { return {-bounds.x, -bounds.y}; }  // from the bottom left

    // All of a texture, one unit a texel, with the pivot in the middle.
    static Sprite Of(const Texture& texture);
};

}  // namespace engine
