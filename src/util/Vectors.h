#pragma once

#include "util/Math.h"
#include "util/Ref.h"

// Positions and directions of a match: x is across, y along the map, z the height above it. Angles are in degrees; a
// direction's rotation is 0 along +y and 90 along +x. A 2 at the end of a name means: over x and y only.
//
// Nothing here checks for zero lengths. Peers must agree on what comes of them too: normalising (0, 0, 0) gives NaNs.
namespace util {

struct Quaternion;

struct Vector2 {
    float x, y;

    static const Vector2 zero;
    static const Vector2 forward;

    constexpr float Dot(Vector2 with) const { return with.x * x + with.y * y; }
    constexpr float MagnitudeSquared() const { return x * x + y * y; }
    float Magnitude() const { return Math::Sqrt(MagnitudeSquared()); }
    float Rotation() const { return Math::Atan2(x, y) * Math::Rad2Deg; }

    constexpr float DistanceSquared(Vector2 b) const { return (x - b.x) * (x - b.x) + (y - b.y) * (y - b.y); }
    float Distance(Vector2 b) const { return Math::Sqrt(DistanceSquared(b)); }

    Vector2 Normalized() const {
        const float length = Magnitude();
        return {x / length, y / length};
    }
    void Normalize() { *this = Normalized(); }
    void Truncate(float length);              // shortens to this length, never lengthens
    void Rotate(float degrees);               // Rotation() grows by this much
    float AngleBetween(Vector2 other) const;  // the signed turn from here to the other direction, in [-180, 180]
    constexpr Vector2 Perpendicular() const { return {y, -x}; }
    constexpr struct Vector3 ToVector3() const;

    static Vector2 Lerp(Vector2 from, Vector2 to, float t);
    static Vector2 CatmullRom(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t);
    static Vector2 QuadraticBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t);  // cubic, despite the name
    static Vector2 RadianToVector2(float radian);
    static Vector2 DegreeToVector2(float degree);

    friend constexpr bool operator==(const Vector2&, const Vector2&) = default;
};

struct Vector3 {
    float x, y, z;

    static const Vector3 up;
    static const Vector3 forward;
    static const Vector3 back;
    static const Vector3 left;   // +x: seen from someone who looks along -y
    static const Vector3 right;  // -x
    static const Vector3 zero;
    static const Vector3 one;
    static const Vector3 invalid;  // a position that nobody has set

    // Exactly, which is how lists look for an element; == forgives the smallest distance.
    constexpr bool Equals(Vector3 b) const { return x == b.x && y == b.y && z == b.z; }

    constexpr float Dot(Vector3 with) const { return with.x * x + with.y * y + with.z * z; }
    constexpr Vector3 Cross(Vector3 o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    static constexpr float Dot(Vector3 a, Vector3 b) { return a.Dot(b); }
    static constexpr Vector3 Cross(Vector3 a, Vector3 b) { return a.Cross(b); }
    constexpr float MagnitudeSquared() const { return x * x + y * y + z * z; }
    float Magnitude() const { return Math::Sqrt(MagnitudeSquared()); }
    float Rotation() const { return Math::Atan2(x, y) * Math::Rad2Deg; }
    float SimToDispRotation() const { return Math::Atan2(x, -y) * Math::Rad2Deg; }

    constexpr float DistanceSquared(Vector3 b) const {
        return (x - b.x) * (x - b.x) + (y - b.y) * (y - b.y) + (z - b.z) * (z - b.z);
    }
    constexpr float DistanceSquared2(Vector3 b) const { return (x - b.x) * (x - b.x) + (y - b.y) * (y - b.y); }
    constexpr float DistanceSquared2(Vector2 b) const { return (x - b.x) * (x - b.x) + (y - b.y) * (y - b.y); }
    float Distance(Vector3 b) const { return Math::Sqrt(DistanceSquared(b)); }

    Vector3 Normalized() const {
        const float length = Magnitude();
        return {x / length, y / length, z / length};
    }
    void Normalize() { *this = Normalized(); }
    void Rotate(float degrees);  // about the height axis, as Vector2::Rotate
    void RotateByQuaternion(const Quaternion& q);
    float AngleBetween(Vector3 other) const { return ToVector2().AngleBetween(other.ToVector2()); }
    constexpr Vector2 ToVector2() const { return {x, y}; }
    constexpr Vector3 Flip(bool inverseYAxis) const { return {x, inverseYAxis ? -z : z, y}; }

    // Display space has its second axis upwards. The camera looks at the map from a slant, so what flies is drawn
    // further up the screen: transformByCamera counts that in.
    constexpr Vector3 ToDisplaySpace(bool transformByCamera) const;
    constexpr Vector3 ToSimulationSpace(bool transformByCamera) const;
    constexpr Vector3 AddDisplaySpaceHeight(float height, bool transformByCamera) const;

    // Draws NextDouble twice: the length, then the direction. Offsets are denser towards the middle.
    template <class Random>
    static Vector3 GetOffsetFromRadius(Random& random, float radius) {
        Vector3 offset{static_cast<float>(random.NextDouble()) * radius, 0, 0};
        offset.Rotate(static_cast<float>(random.NextDouble()) * 360);
        return offset;
    }
    template <class Random>
    void RandomOffsetFromRadius(Random& random, float radius);

    static Vector3 Lerp(Vector3 from, Vector3 to, float t);
    static Vector3 MoveTowards(Vector3 from, Vector3 to, float speed);
    // Turns by at most so many degrees, while the length changes by at most maxMagnitudeDelta.
    static Vector3 RotateTowards(Vector3 from, Vector3 to, float degrees, float maxMagnitudeDelta);
};

// The camera's tilt is a rule of the game, not a setting of the screen: eject points and aim depend on it.
inline constexpr float kCameraTilt = 60;                    // degrees
inline constexpr float kCameraTiltTangent = 0x1.bb67bp+0f;  // Math::Tan of it, to the bit

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, float value) { return {a.x * value, a.y * value}; }
constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator*(Vector3 a, float value) { return {a.x * value, a.y * value, a.z * value}; }
constexpr Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
constexpr Vector2& operator-=(Vector2& a, Vector2 b) { return a = a - b; }
constexpr Vector3& operator+=(Vector3& a, Vector3 b) { return a = a + b; }
constexpr Vector3& operator-=(Vector3& a, Vector3 b) { return a = a - b; }

// Equal within the smallest distance that a float can hold. With a NaN both are false.
constexpr bool operator==(Vector3 a, Vector3 b) { return a.DistanceSquared(b) <= Math::Epsilon; }
constexpr bool operator!=(Vector3 a, Vector3 b) { return a.DistanceSquared(b) > Math::Epsilon; }

inline constexpr Vector2 Vector2::zero{0, 0};
inline constexpr Vector2 Vector2::forward{0, 1};
inline constexpr Vector3 Vector3::up{0, 0, 1};
inline constexpr Vector3 Vector3::forward{0, 1, 0};
inline constexpr Vector3 Vector3::back{0, -1, 0};
inline constexpr Vector3 Vector3::left{1, 0, 0};
inline constexpr Vector3 Vector3::right{-1, 0, 0};
inline constexpr Vector3 Vector3::zero{0, 0, 0};
inline constexpr Vector3 Vector3::one{1, 1, 1};
inline constexpr Vector3 Vector3::invalid{-1000, -1000, -1000};

constexpr Vector3 Vector2::ToVector3() const { return {x, y, 0}; }

constexpr Vector3 Vector3::ToDisplaySpace(bool transformByCamera) const {
    return {x, z, transformByCamera ? -y - z / kCameraTiltTangent : -y};
}
constexpr Vector3 Vector3::ToSimulationSpace(bool transformByCamera) const {
    return {x, transformByCamera ? -z - y / kCameraTiltTangent : -z, y};
}
constexpr Vector3 Vector3::AddDisplaySpaceHeight(float height, bool transformByCamera) const {
    if (transformByCamera) return {x, y - height / kCameraTiltTangent, z};
    return {x, y, z + height};
}

template <class Random>
void Vector3::RandomOffsetFromRadius(Random& random, float radius) {
    *this += GetOffsetFromRadius(random, radius);
}

// A vector that several owners hold and see change. Where a Vector3 is wanted it gives a copy, so the operators above
// work on it.
class Vector3Boxed final : public Counted {
public:
    static const Vector3Boxed zero;
    static const Vector3Boxed foward;  // along +x, unlike Vector3::forward

    Vector3Boxed() = default;
    Vector3Boxed(float x, float y, float z) : data{x, y, z} {}
    explicit Vector3Boxed(Vector3 value) : data(value) {}

    operator Vector3() const { return data; }

    float X() const { return data.x; }
    float Y() const { return data.y; }
    float Z() const { return data.z; }
    void Set(Vector3 value) { data = value; }
    void Set(float x, float y, float z) { data = {x, y, z}; }
    void Normalize() { data.Normalize(); }
    void Rotate(float degrees) { data.Rotate(degrees); }
    void RotateByQuaternion(const Quaternion& q) { data.RotateByQuaternion(q); }

    float MagnitudeSquared() const { return data.MagnitudeSquared(); }
    float Magnitude() const { return data.Magnitude(); }
    float Rotation() const { return data.Rotation(); }
    float Dot(Vector3 with) const { return data.Dot(with); }
    float AngleBetween(Vector3 other) const { return data.AngleBetween(other); }
    Vector2 ToVector2() const { return data.ToVector2(); }
    Vector3 ToVector3() const { return data; }
    Vector3 Flips(bool inverseYAxis) const { return data.Flip(inverseYAxis); }
    Vector3 ToDisplaySpace(bool transformByCamera) const { return data.ToDisplaySpace(transformByCamera); }
    Vector3 ToSimulationSpace(bool transformByCamera) const { return data.ToSimulationSpace(transformByCamera); }

    float DistanceSquared(Vector3 b) const { return data.DistanceSquared(b); }
    float DistanceSquared(Vector2 b) const { return data.DistanceSquared2(b); }
    float DistanceSquared2(Vector3 b) const { return data.DistanceSquared2(b); }
    float DistanceSquared2(Vector2 b) const { return data.DistanceSquared2(b); }
    float Distance(Vector3 b) const { return data.Distance(b); }
    // To the point on the ground: the height held here counts in full, unlike in DistanceSquared.
    float Distance(Vector2 b) const { return data.Distance(b.ToVector3()); }

    Vector3 data{};
};

class FloatBoxed final : public Counted {
public:
    FloatBoxed() = default;
    explicit FloatBoxed(float start) : value(start) {}

    float value = 0;
};

}  // namespace util
