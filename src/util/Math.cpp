#include "util/Math.h"

#include <sleef.h>

namespace util::Math {

// The "cinz ... purec" functions give the same result on every processor: plain code without fused operations, never
// chosen at run time. Sleef's single sine and cosine differ from the pair in the last bit, so all three use the pair.
// Their "sse2" forms give the same bits, and sooner.
#ifdef __SSE2__
SineAndCosine SinCos(float radians) {
    const Sleef___m128_2 pair = Sleef_cinz_sincosf4_u10sse2(_mm_set1_ps(radians));
    return {pair.x[0], pair.y[0]};
}
float Atan2(float y, float x) { return Sleef_cinz_atan2f4_u10sse2(_mm_set1_ps(y), _mm_set1_ps(x))[0]; }
float Atan2Difference(float y1, float x1, float y2, float x2) {
    const __m128 angles = Sleef_cinz_atan2f4_u10sse2(_mm_setr_ps(y1, y2, y1, y2), _mm_setr_ps(x1, x2, x1, x2));
    return angles[0] - angles[1];
}
#else
SineAndCosine SinCos(float radians) {
    const Sleef_float_2 pair = Sleef_cinz_sincosf1_u10purec(radians);
    return {pair.x, pair.y};
}
float Atan2(float y, float x) { return Sleef_cinz_atan2f1_u10purec(y, x); }
float Atan2Difference(float y1, float x1, float y2, float x2) { return Atan2(y1, x1) - Atan2(y2, x2); }
#endif
float Sin(float radians) { return SinCos(radians).sin; }
float Cos(float radians) { return SinCos(radians).cos; }
float Tan(float radians) { return Sleef_cinz_tanf1_u10purec(radians); }
float Asin(float value) { return Sleef_cinz_asinf1_u10purec(value); }
float Acos(float value) { return Sleef_cinz_acosf1_u10purec(value); }
float Pow(float base, float exponent) { return Sleef_cinz_powf1_u10purec(base, exponent); }

float Round(float value) {
    const int whole = TruncToInt(value);
    const float fraction = value - static_cast<float>(whole);
    const bool odd = whole & 1;
    if (value >= 0) return fraction != 0.5f ? Floor(value + 0.5f) : static_cast<float>(odd ? whole + 1 : whole);
    return fraction != -0.5f ? Ceil(value - 0.5f) : static_cast<float>(odd ? whole - 1 : whole);
}

int RoundToNearestInt(float value, int nearestIntValue) {
    const float nearest = static_cast<float>(nearestIntValue);
    return TruncToInt(Round(value / nearest) * nearest);
}

static float Repeat(float value, float length) { return Clamp(value - Floor(value / length) * length, 0.0f, length); }

float DeltaAngle(float from, float to) {
    const float turn = Repeat(to - from, 360);
    return turn > 180 ? turn - 360 : turn;
}

float LerpAngle(float a, float b, float t) { return a + DeltaAngle(a, b) * Clamp(t, 0.0f, 1.0f); }

// Single turns keep the exact bits of ordinary angles. A huge one would never end: one turn less is the same float.
static float WithoutManyTurns(float angle) { return Abs(angle) > 1e6f ? Repeat(angle, 360) : angle; }

float CapAngle(float angle) {
    angle = WithoutManyTurns(angle);
    while (angle < 0) angle += 360;
    while (angle > 360) angle -= 360;
    return angle;
}

float CapAngle180(float angle) {
    angle = WithoutManyTurns(angle);
    while (angle < -180) angle += 360;
    while (angle > 180) angle -= 360;
    return angle;
}

// A critically damped spring, advanced by one tick.
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime) {
    const float stiffness = 2 / Max(0.0001f, smoothTime);
    const float step = stiffness * kFixedUpdateTime;
    const float decay = 1 / (1 + step + 0.48f * step * step + 0.235f * step * step * step);
    const float offset = -DeltaAngle(current, target);
    const float push = (velocity + stiffness * offset) * kFixedUpdateTime;
    velocity = (velocity - stiffness * push) * decay;
    return current - offset + (offset + push) * decay;
}

}  // namespace util::Math
