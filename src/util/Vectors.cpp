/*
 * Implements the longer vector operations: turning, blending, curves and stepping towards a
 * target. Turns of a Vector3 by degrees go through Vector2 and leave the height alone, while
 * quaternions and RotateTowards work in all three dimensions. Regrouping the arithmetic can change
 * the last bits of a result, on which peers must agree.
 */
#include "util/Vectors.h"

#include "util/Quaternion.h"

namespace util {

const Vector3Boxed Vector3Boxed::zero;
const Vector3Boxed Vector3Boxed::foward{1, 0, 0};

// A zero vector is not longer than any length, so it isn't normalised here.
void Vector2::Truncate(float length) {
    if (MagnitudeSquared() > length * length) *this = Normalized() * length;
}

// The angle is negated because rotations run from +y towards +x: (0, 1) turned by 90 becomes (1,
// 0).
void Vector2::Rotate(float degrees) {
    const auto [s, c] = Math::SinCos(-(Math::Deg2Rad * degrees));
    *this = {c * x - s * y, s * x + c * y};
}

float Vector2::AngleBetween(Vector2 other) const {
    float angle = Math::Atan2Difference(other.y, other.x, y, x);
    // One full turn brings the angle back within half a turn: 3.5 becomes about -2.78 radians. The
    // sign then flips to match Rotate.
    if (angle > Math::PI) angle -= 2 * Math::PI;
    else if (angle < -Math::PI) angle += 2 * Math::PI;
    return angle * -Math::Rad2Deg;
}

Vector2 Vector2::Lerp(Vector2 from, Vector2 to, float t) { return from + (to - from) * Math::Clamp(t, 0.0f, 1.0f); }

// The curve runs from p1 at t = 0 to p2 at t = 1; p0 and p3 only shape it. Unlike in Lerp, t isn't
// clamped.
Vector2 Vector2::CatmullRom(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t) {
    const Vector2 linear = (p2 - p0) * t;
    const Vector2 square = (p0 * 2 - p1 * 5 + p2 * 4 - p3) * (t * t);
    const Vector2 cube = (p1 * 3 - p0 - p2 * 3 + p3) * (t * t * t);
    return (p1 * 2 + linear + square + cube) * 0.5f;
}

// The weights add up to 1; at t = 0.5 they are 1/8, 3/8, 3/8 and 1/8.
Vector2 Vector2::QuadraticBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t) {
    const float u = 1 - t;
    const float u2 = u * u;
    const float t2 = t * t;
    return p0 * (u * u2) + p1 * (3 * u2 * t) + p2 * (3 * u * t2) + p3 * (t2 * t);
}

// Angle 0 gives (0, -1), whereas Rotation() is 0 along +y, so this doesn't undo it.
Vector2 Vector2::RadianToVector2(float radian) {
    const auto [s, c] = Math::SinCos(radian);
    return {s, -c};
}

Vector2 Vector2::DegreeToVector2(float degree) { return RadianToVector2(degree * Math::Deg2Rad); }

void Vector3::Rotate(float degrees) {
    Vector2 flat = ToVector2();
    flat.Rotate(degrees);
    x = flat.x;
    y = flat.y;
}

// Expects a quaternion of length 1; another length would scale the vector by its square. A quarter
// turn about +z takes (1, 0, 0) to (0, 1, 0), the opposite sense of Rotate(90).
void Vector3::RotateByQuaternion(const Quaternion& q) {
    const float d = 2 * (q.z * z + (q.x * x + q.y * y));
    const float e = q.w * q.w - (q.z * q.z + (q.x * q.x + q.y * q.y));
    const float w2 = 2 * q.w;
    *this = {q.x * d + e * x + w2 * (q.y * z - q.z * y), q.y * d + e * y + w2 * (q.z * x - q.x * z),
             q.z * d + e * z + w2 * (q.x * y - q.y * x)};
}

Vector3 Vector3::Lerp(Vector3 from, Vector3 to, float t) { return from + (to - from) * Math::Clamp(t, 0.0f, 1.0f); }

Vector3 Vector3::MoveTowards(Vector3 from, Vector3 to, float speed) {
    const Vector3 way = to - from;
    const float squared = way.MagnitudeSquared();
    // Returning `to` itself prevents overshooting and a division by zero.
    if (squared == 0 || squared <= speed * speed) return to;
    const float distance = Math::Sqrt(squared);
    return {from.x + way.x / distance * speed, from.y + way.y / distance * speed, from.z + way.z / distance * speed};
}

Vector3 Vector3::RotateTowards(Vector3 from, Vector3 to, float degrees, float maxMagnitudeDelta) {
    const float fromLength = from.Magnitude();
    const float toLength = to.Magnitude();
    // A zero vector has no direction to turn, so it moves in a straight line.
    if (fromLength == 0 || toLength == 0) return MoveTowards(from, to, maxMagnitudeDelta);

    // From length 5 to 10 with a limit of 2, the result has length 7.
    const float change = Math::Clamp(toLength - fromLength, -maxMagnitudeDelta, maxMagnitudeDelta);
    const Vector3 start = from.Normalized();
    const Vector3 end = to.Normalized();
    // Rounding can push the product slightly past 1, where the arc cosine is undefined.
    const float cosine = Math::Clamp(start.Dot(end), -1.0f, 1.0f);
    const float step = degrees * Math::Deg2Rad;
    if (Math::Acos(cosine) <= step) return end * (fromLength + change);

    // The turn happens in the plane of both directions; opposite ones have none, so they turn about the height axis,
    // or about the x axis where that is the direction itself.
    Vector3 side = end - start * cosine;
    if (side.MagnitudeSquared() < 1e-10f) side = Cross(start.x == 0 && start.y == 0 ? left : up, start);
    side.Normalize();
    const auto [s, c] = Math::SinCos(step);
    // `start` and `side` are perpendicular unit vectors, so the sum has length 1 before scaling.
    // From (0, 1, 0) towards (1, 0, 0) by 30 degrees it is about (0.5, 0.87, 0).
    return (start * c + side * s) * (fromLength + change);
}

}  // namespace util
