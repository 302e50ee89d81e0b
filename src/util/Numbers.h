#pragma once

#include <cstdint>

// Every way in which a number of the game becomes a whole one. Which one applies is a rule of the game, so a cast from
// a floating-point number to an int is never written anywhere else.
namespace util {

// One tick in seconds: the single-precision number nearest to 1/60, a little above it. That is why a whole number of
// seconds loses a tick when truncated.
inline constexpr float kFixedUpdateTime = 0.016666668f;

// Truncates towards zero; beyond the ints it stops at the last one, and NaN gives 0.
constexpr std::int32_t TruncToInt(float value) {
    if (value > -2147483648.0f && value < 2147483648.0f) return static_cast<std::int32_t>(value);
    return value > 0 ? INT32_MAX : value < 0 ? INT32_MIN : 0;
}
constexpr std::int32_t TruncToInt(double value) {
    if (value > -2147483649.0 && value < 2147483648.0) return static_cast<std::int32_t>(value);
    return value > 0 ? INT32_MAX : value < 0 ? INT32_MIN : 0;
}

constexpr std::int32_t FloorToInt(float value) {
    const std::int32_t whole = TruncToInt(value);
    return static_cast<float>(whole) > value && whole != INT32_MIN ? whole - 1 : whole;
}
constexpr std::int32_t CeilToInt(float value) {
    const std::int32_t whole = TruncToInt(value);
    return static_cast<float>(whole) < value && whole != INT32_MAX ? whole + 1 : whole;
}

// To the nearest whole number, exact halves to the even neighbour. Math::Round differs just below a half.
constexpr double RoundHalfToEven(double value) {
    constexpr double kNoFraction = 4503599627370496.0;  // 2^52: from here on a double has no digits after the point
    if (value >= 0 && value < kNoFraction) return (value + kNoFraction) - kNoFraction;
    if (value < 0 && value > -kNoFraction) return (value - kNoFraction) + kNoFraction;
    return value;
}

// For amounts that come from outside: the sum stops at the last int.
constexpr std::int32_t SaturatingAdd(std::int32_t a, std::int32_t b) { return TruncToInt(static_cast<double>(a) + b); }

// The rule for durations: 1 s gives 59 ticks, 0.5 s 29, 0.1 s 6.
constexpr std::int32_t SecondsToTicks(float seconds) { return TruncToInt(seconds / kFixedUpdateTime); }

// The exceptions, each of which belongs to a few definitions that say so: 1 s gives 60 ticks in all of them. They
// differ from one another at the halves (0.075 s, four and a half ticks, gives 5, 4 and 4).
constexpr std::int32_t SecondsToTicksHalfUp(float seconds) { return TruncToInt(seconds / kFixedUpdateTime + 0.5f); }
constexpr std::int32_t SecondsToTicksHalfToEven(float seconds) {
    return TruncToInt(RoundHalfToEven(seconds / kFixedUpdateTime));
}
constexpr std::int32_t SecondsTimes60(float seconds) { return TruncToInt(seconds * 60.0f); }

// Speeds, turn rates and the like.
constexpr float PerSecondToPerTick(float rate) { return rate * kFixedUpdateTime; }

// Of equal numbers the first is returned (0 and -0 are equal), of a number and a NaN the second, whichever that is.
template <class T>
constexpr T Max(T a, T b) {
    return a >= b ? a : b;
}
template <class T>
constexpr T Min(T a, T b) {
    return a <= b ? a : b;
}

}  // namespace util
