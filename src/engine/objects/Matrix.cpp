/*
 * Turns angles into unit quaternions and back, and builds and inverts the matrices that place one
 * space in another. Turning a point and reading angles both go through Matrix::From, so the signs
 * there and in EulerAngles() must change together.
 */
#include "engine/objects/Matrix.h"

#include <algorithm>
#include <cmath>

namespace engine {

using util::Math::Deg2Rad;
using util::Math::Rad2Deg;

Rotation Rotation::About(Vector3 unitAxis, float degrees) {
    if (degrees == 0) return {};
    // A quaternion holds half the angle: 90 degrees about Z gives a z and w of about 0.707 each.
    const float half = degrees * Deg2Rad / 2;
    const auto [sine, cosine] = util::Math::SinCos(half);  // maps are made of objects, and peers agree on maps
    return {unitAxis.x * sine, unitAxis.y * sine, unitAxis.z * sine, cosine};
}

Rotation Rotation::Euler(Vector3 degrees) {
    return About({0, 1, 0}, degrees.y) * About({1, 0, 0}, degrees.x) * About({0, 0, 1}, degrees.z);
}

Vector3 Rotation::EulerAngles() const {
    const auto toCircle = [](float radians) {
        // A turn of -90 becomes 270, while a rounding error just below zero becomes 0 and not
        // nearly 360.
        return radians < -1e-6f ? radians * Rad2Deg + 360 : std::max(radians, 0.0f) * Rad2Deg;
    };
    const Matrix m = Matrix::From({}, *this, Vector3::one);
    // Rounding can push the sine slightly past 1, where it has no arcsine.
    const float pitch = util::Math::Asin(std::clamp(-m.zAxis.y, -1.0f, 1.0f));
    // Looking straight up or down, the two other turns are one.
    if (std::abs(m.zAxis.y) > 0.999999f)
        return {toCircle(pitch), toCircle(util::Math::Atan2(-m.xAxis.z, m.xAxis.x)), 0};
    return {toCircle(pitch), toCircle(util::Math::Atan2(m.zAxis.x, m.zAxis.z)),
            toCircle(util::Math::Atan2(m.xAxis.y, m.yAxis.y))};
}

Rotation operator*(Rotation a, Rotation b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vector3 operator*(Rotation rotation, Vector3 point) {
    return Matrix::From({}, rotation, Vector3::one).Direction(point);
}

Matrix Matrix::From(Vector3 position, Rotation rotation, Vector3 scale) {
    const auto [x, y, z, w] = rotation;
    // Scaling the turned axes means that the scale acts first, then the turn, then the position.
    return {Vector3{1 - 2 * (y * y + z * z), 2 * (x * y + w * z), 2 * (x * z - w * y)} * scale.x,
            Vector3{2 * (x * y - w * z), 1 - 2 * (x * x + z * z), 2 * (y * z + w * x)} * scale.y,
            Vector3{2 * (x * z + w * y), 2 * (y * z - w * x), 1 - 2 * (x * x + y * y)} * scale.z, position};
}

Matrix Matrix::Inverse() const {
    const float determinant = xAxis.Dot(yAxis.Cross(zAxis));
    const float factor = determinant == 0 ? 0 : 1 / determinant;
    const Vector3 a = yAxis.Cross(zAxis) * factor, b = zAxis.Cross(xAxis) * factor, c = xAxis.Cross(yAxis) * factor;
    // The three cross products are the rows of the inverse, so each axis takes one number from
    // each.
    return {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {-a.Dot(origin), -b.Dot(origin), -c.Dot(origin)}};
}

}  // namespace engine
