#pragma once

#include "engine/draw/Rect.h"

// The space of objects: X is right, Y up, Z away. Angles are in degrees. A turn about Y takes Z towards X, one about Z
// takes X towards Y, which on the canvas is anticlockwise.
namespace engine {

using util::Vector3;

// A unit quaternion. (Those of a match follow rules of their own.)
struct Rotation {
    float x = 0, y = 0, z = 0, w = 1;

    static Rotation About(Vector3 unitAxis, float degrees);
    static Rotation Euler(Vector3 degrees);  // about Z, then X, then Y
    static Rotation Euler(float x, float y, float z) { return Euler({x, y, z}); }

    Vector3 EulerAngles() const;  // each from 0 to 360
    constexpr Rotation Inverse() const { return {-x, -y, -z, w}; }

    friend Rotation operator*(Rotation second, Rotation first);
    friend Vector3 operator*(Rotation rotation, Vector3 point);
    friend constexpr bool operator==(const Rotation&, const Rotation&) = default;
};

// Where a space lies in another: its origin, and what becomes of a step along each axis.
struct Matrix {
    Vector3 xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1}, origin{0, 0, 0};

    static Matrix From(Vector3 position, Rotation rotation, Vector3 scale);

    constexpr Vector3 Direction(Vector3 step) const { return xAxis * step.x + yAxis * step.y + zAxis * step.z; }
    constexpr Vector3 operator()(Vector3 point) const { return origin + Direction(point); }
    Matrix Inverse() const;  // of one that is squashed flat: all zero
    constexpr Affine Flat() const { return {xAxis.ToVector2(), yAxis.ToVector2(), origin.ToVector2()}; }

    // The right one acts first.
    friend constexpr Matrix operator*(const Matrix& outer, const Matrix& inner) {
        return {outer.Direction(inner.xAxis), outer.Direction(inner.yAxis), outer.Direction(inner.zAxis),
                outer(inner.origin)};
    }
};

}  // namespace engine
