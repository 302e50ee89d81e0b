#pragma once

#include "util/Numbers.h"

// The scalar functions of the match, in single precision. Geometry.h adds shapes, intersections and curves.
//
// Every peer must get the same bits. The C library picks its code by processor, so nothing here comes from <cmath> but
// what is exact by definition, and a match calls nothing but this.
namespace util::Math {

inline constexpr float FullCircle = 360;
inline constexpr float HalfCircle = 180;
inline constexpr float QuarterCircle = 90;
inline constexpr float Epsilon = 0x1p-149f;  // the smallest positive float; needs ExactFloats.h
inline constexpr float MAX = 9999;
inline constexpr float PI = 3.1415927f;
inline constexpr float Rad2Deg = 57.29578f;
inline constexpr float Deg2Rad = 0.017453292f;

struct SineAndCosine {
    float sin, cos;
};

// Radians.
SineAndCosine SinCos(float radians);  // the same bits as Sin and Cos, for the price of one
float Sin(float radians);
float Cos(float radians);
float Tan(float radians);
float Asin(float value);
float Acos(float value);
float Atan2(float y, float x);
float Atan2Difference(float y1, float x1, float y2, float x2);  // of two Atan2, to the bit, in the time of one
float Pow(float base, float exponent);

inline float Sqrt(float value) { return __builtin_sqrtf(value); }  // exact on every processor, and one instruction

using util::CeilToInt;
using util::FloorToInt;
using util::Max;
using util::Min;

constexpr float Pow2(float value) { return value * value; }
constexpr float Abs(float value) { return value > 0 ? value : -value; }
constexpr float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

template <class T>
constexpr T Clamp(T value, T min, T max) {
    return value < min ? min : value > max ? max : value;
}

constexpr float Floor(float value) { return Abs(value) < 8388608.0f ? static_cast<float>(FloorToInt(value)) : value; }
constexpr float Ceil(float value) { return Abs(value) < 8388608.0f ? static_cast<float>(CeilToInt(value)) : value; }

constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp(t, 0.0f, 1.0f); }

// Halves go to the even neighbour. Half is added in single precision, so 0.49999997 gives 1: prices depend on it.
float Round(float value);
int RoundToNearestInt(float value, int nearestIntValue);

// Angles in degrees.
float DeltaAngle(float from, float to);      // the short way round, in (-180, 180]
float LerpAngle(float a, float b, float t);  // the short way round; the result is not brought back into a circle
float CapAngle(float angle);                 // into [0, 360]: 360 stays 360
float CapAngle180(float angle);              // into [-180, 180]
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime);

constexpr float CircleCircumference(float radius) { return radius * 6.2831855f; }

constexpr bool NearlyEqual(float a, float b) {
    const float difference = Abs(a - b);
    if (a == b || difference < Epsilon) return true;
    return a != 0 && b != 0 && difference / (Abs(a) + Abs(b)) < Epsilon;
}

}  // namespace util::Math
