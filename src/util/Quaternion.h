#pragma once

#include "util/Vectors.h"

namespace util {

struct Quaternion {
    float x, y, z, w;

    // All zero. A display node whose rotation equals it has none, and a vector times it stays as it is.
    static const Quaternion identity;

    // Turns the way Vector3::Rotate does: clockwise, seen from above.
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion LookRotation(Vector3 forward, Vector3 upwards);  // for unit directions at right angles
    static Quaternion Normalize(Quaternion q);

    float Length() const { return Math::Sqrt(x * x + y * y + z * z + w * w); }
    Vector3 EulerAngles() const;  // radians
    void SetEulerAngles(Vector3 radians);

    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;
};

inline constexpr Quaternion Quaternion::identity{0, 0, 0, 0};

Quaternion operator*(Quaternion lhs, Quaternion rhs);
Vector3 operator*(Quaternion rotation, Vector3 point);

}  // namespace util
