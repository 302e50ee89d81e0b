#pragma once

#include "util/Vectors.h"

// Flat geometry. As everywhere in the engine, y is up.
namespace engine {

using util::Vector2;

struct Rect {
    float x = 0, y = 0;  // the bottom left corner
    float width = 0, height = 0;

    static constexpr Rect FromCorners(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

    constexpr float Right() const { return x + width; }
    constexpr float Top() const { return y + height; }
    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {Right(), Top()}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return At({0.5f, 0.5f}); }
    // (0, 0) is the bottom left corner, (1, 1) the top right.
    constexpr Vector2 At(Vector2 share) const { return {x + width * share.x, y + height * share.y}; }

    constexpr bool IsEmpty() const { return !(width > 0 && height > 0); }
    constexpr bool Contains(Vector2 point) const {
        return point.x >= x && point.x < Right() && point.y >= y && point.y < Top();
    }
    constexpr bool Overlaps(const Rect& other) const {
        return other.x < Right() && x < other.Right() && other.y < Top() && y < other.Top();
    }
    constexpr Rect Grown(float by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
    Rect Intersection(const Rect& other) const;  // empty if they are apart
    Rect Union(const Rect& other) const;
    Rect Fitted(Vector2 proportions) const;  // the largest of this shape that lies within, in the middle

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

struct Insets {
    float left = 0, top = 0, right = 0, bottom = 0;

    friend constexpr bool operator==(const Insets&, const Insets&) = default;
};

// Where a plane lies in another: its origin, and what becomes of a step along each axis.
struct Affine {
    Vector2 xAxis{1, 0}, yAxis{0, 1}, origin{0, 0};

    static constexpr Affine Shift(Vector2 by) { return {{1, 0}, {0, 1}, by}; }
    static constexpr Affine Scale(Vector2 by) { return {{by.x, 0}, {0, by.y}, {0, 0}}; }
    static Affine Turn(float degrees);  // anticlockwise

    constexpr Vector2 Direction(Vector2 step) const { return xAxis * step.x + yAxis * step.y; }
    constexpr Vector2 operator()(Vector2 point) const { return origin + Direction(point); }
    constexpr float Determinant() const { return xAxis.x * yAxis.y - xAxis.y * yAxis.x; }
    Affine Inverse() const;  // of one that is squashed flat: not finite, so that no rectangle contains its points
    Rect Around(const Rect& rect) const;  // the upright box around where the rectangle comes to lie

    // The right one acts first.
    friend constexpr Affine operator*(const Affine& outer, const Affine& inner) {
        return {outer.Direction(inner.xAxis), outer.Direction(inner.yAxis), outer(inner.origin)};
    }
};

}  // namespace engine
