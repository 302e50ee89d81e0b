/*
 * Holds the longer calculations on upright rectangles and on the planes they are placed in.
 */
#include "engine/draw/Rect.h"

#include <algorithm>
#include <cmath>

namespace engine {

Rect Rect::Intersection(const Rect& other) const {
    const Vector2 min{std::max(x, other.x), std::max(y, other.y)};
    const Vector2 max{std::min(Right(), other.Right()), std::min(Top(), other.Top())};
    // Rectangles that are apart would give a negative size; 0 makes IsEmpty true.
    return {min.x, min.y, std::max(max.x - min.x, 0.f), std::max(max.y - min.y, 0.f)};
}

Rect Rect::Union(const Rect& other) const {
    return FromCorners({std::min(x, other.x), std::min(y, other.y)},
                       {std::max(Right(), other.Right()), std::max(Top(), other.Top())});
}

Rect Rect::Fitted(Vector2 proportions) const {
    // 16 by 9 within 100 by 100: the smaller factor is 6.25, so the result is 100 by 56.25.
    const Vector2 half = proportions * (std::min(width / proportions.x, height / proportions.y) / 2);
    return FromCorners(Center() - half, Center() + half);
}

Affine Affine::Turn(float degrees) {
    const float radians = degrees * util::Math::Deg2Rad;
    const float sine = std::sin(radians), cosine = std::cos(radians);
    return {{cosine, sine}, {-sine, cosine}, {0, 0}};
}

Affine Affine::Inverse() const {
    const float factor = 1 / Determinant();
    Affine inverse{Vector2{yAxis.y, -xAxis.y} * factor, Vector2{-yAxis.x, xAxis.x} * factor};
    // Undoing a point means taking the origin off first, which equals adding its negative, turned
    // back.
    inverse.origin = inverse.Direction(origin) * -1;
    return inverse;
}

Rect Affine::Around(const Rect& rect) const {
    const Vector2 center = (*this)(rect.Center());
    const Vector2 across = xAxis * rect.width, up = yAxis * rect.height;
    // Absolute values let all four corners count, whichever way the axes point: a square of side 2
    // turned by 45 degrees needs a box about 2.83 wide.
    const Vector2 half = Vector2{std::abs(across.x) + std::abs(up.x), std::abs(across.y) + std::abs(up.y)} * 0.5f;
    return Rect::FromCorners(center - half, center + half);
}

}  // namespace engine
