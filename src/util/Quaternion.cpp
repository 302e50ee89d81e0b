/*
 * Builds rotations from an axis, two directions or three angles, and applies them to vectors. The
 * sums are grouped with care for the order of addition: in single precision another grouping can
 * change the last bit, and peers must agree on every bit.
 */
#include "util/Quaternion.h"

namespace util {

// The half angle is negated to turn clockwise: 90 degrees about z gives (0, 0, -0.707, 0.707),
// which takes (1, 0, 0) to (0, -1, 0).
Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    const float squared = axis.MagnitudeSquared();
    if (squared == 0) return identity;
    const float length = Math::Sqrt(squared);
    const auto [s, c] = Math::SinCos(Math::Deg2Rad * degrees * -0.5f);
    return Normalize({axis.x / length * s, axis.y / length * s, axis.z / length * s, c});
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 upwards) {
    const Vector3 right = upwards.Cross(forward).Normalized();
    const float trace = forward.z / forward.Magnitude() + (upwards.y / upwards.Magnitude() + (right.x + 1));
    const float w = Math::Sqrt(trace) * 0.5f;
    const float k = 1 / (w * 4);
    return {(forward.y - upwards.z) * k, (right.z - forward.x) * k, (upwards.x - right.y) * k, w};
}

// The length must not be 0, so identity cannot go in: 0 times infinity is NaN.
Quaternion Quaternion::Normalize(Quaternion q) {
    const float inverse = 1 / q.Length();
    return {q.x * inverse, q.y * inverse, q.z * inverse, q.w * inverse};
}

Vector3 Quaternion::EulerAngles() const {
    return {Math::Atan2(2 * (w * x + y * z), 1 - 2 * (x * x + y * y)),
            Math::Asin(Math::Clamp(2 * (w * y - z * x), -1.0f, 1.0f)),
            Math::Atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z))};
}

// Turns about x first, then y, then z.
void Quaternion::SetEulerAngles(Vector3 radians) {
    const auto [sx, cx] = Math::SinCos(radians.x * 0.5f);
    const auto [sy, cy] = Math::SinCos(radians.y * 0.5f);
    const auto [sz, cz] = Math::SinCos(radians.z * 0.5f);
    x = cz * sx * cy - sz * cx * sy;
    y = sz * sx * cy + cz * cx * sy;
    z = sz * cx * cy - cz * sx * sy;
    w = cz * cx * cy + sz * sx * sy;
}

// Applied to a vector, the product turns by b first and then by a.
Quaternion operator*(Quaternion a, Quaternion b) {
    return {a.y * b.z + (a.w * b.x + a.x * b.w) - a.z * b.y, a.z * b.x + (a.w * b.y + a.y * b.w) - a.x * b.z,
            a.x * b.y + (a.w * b.z + a.z * b.w) - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vector3 operator*(Quaternion q, Vector3 p) {
    const float x2 = q.x + q.x, y2 = q.y + q.y, z2 = q.z + q.z;
    const float xx = q.x * x2, yy = q.y * y2, zz = q.z * z2;
    const float xy = q.x * y2, xz = q.x * z2, yz = q.y * z2;
    const float wx = q.w * x2, wy = q.w * y2, wz = q.w * z2;
    return {p.z * (xz + wy) + (p.y * (xy - wz) + p.x * (1 - (yy + zz))),
            p.z * (yz - wx) + (p.x * (xy + wz) + p.y * (1 - (xx + zz))),
            p.x * (xz - wy) + p.y * (yz + wx) + p.z * (1 - (xx + yy))};
}

}  // namespace util
