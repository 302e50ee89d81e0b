/*
 * Draws repeatable pseudo-random numbers from one integer state, which Next multiplies by 16807
 * and reduces modulo 2^31 - 1. The other draws are built on Next and advance the same state, so
 * adding, dropping or reordering one shifts what follows. SetSeed starts a sequence over.
 */
#include "util/SeededRandom.h"

#include <sleef.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "util/Numbers.h"
#include "util/Vectors.h"

namespace util {
namespace {

constexpr float kTwoPi = 6.2831855f;

// Wraps around instead of overflowing.
std::int32_t Add(std::int32_t a, std::int32_t b) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) + static_cast<std::uint32_t>(b));
}
std::int32_t Subtract(std::int32_t a, std::int32_t b) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
}

// INT64_MIN has no positive counterpart, so std::abs would overflow on it.
std::int64_t Magnitude(std::int64_t seed) { return seed == INT64_MIN ? INT64_MAX : std::abs(seed); }

}  // namespace

SeededRandom::SeededRandom(std::int64_t seed) : currentSeed_(Magnitude(seed)) {}

void SeededRandom::SetSeed(std::int64_t seed) {
    // Comes before the reset below, or it would print 0.
    if (reportUsecountFlag) ReportUseCount();
    currentSeed_ = Magnitude(seed);
    useCount_ = 0;
}

std::int32_t SeededRandom::Next() {
    // A state below the modulus keeps the product under 2^46. From seed 1 the draws are 16807,
    // then 282475249.
    const std::uint64_t product = static_cast<std::uint64_t>(currentSeed_) * Multiplier;
    currentSeed_ = static_cast<std::int64_t>(product) % Modulus;
    ++useCount_;
    return static_cast<std::int32_t>(currentSeed_);
}

// The largest draw, 2147483646, rounds up to 2^31 as a float; that is how the result reaches 1.
float SeededRandom::NextFloat() { return static_cast<float>(Next()) * 0x1p-31f; }

// Divided by the largest state, not by the modulus.
double SeededRandom::NextDouble() { return Next() / 2147483646.0; }

std::int32_t SeededRandom::sign() { return NextFloat() < 0.5f ? 1 : -1; }

Vector2 SeededRandom::point() {
    const float x = NextFloat();
    return {x, NextFloat()};
}

std::int32_t SeededRandom::Range(std::int32_t min, std::int32_t max) {
    // A span of 0 would divide by zero below.
    if (min == max) return min;
    const auto [low, high] = std::minmax(min, max);
    return Add(low, Next() % Subtract(high, low));
}

float SeededRandom::Range(float min, float max) {
    const float part = NextFloat();
    const float high = min > max ? min : max;
    const float low = min > max ? max : min;
    return low + (high - low) * part;
}

float SeededRandom::NextNormal() {
    const float first = NextFloat();
    const float second = NextFloat();
    const double radius = std::sqrt(-2.0 * Sleef_cinz_logd1_u10purec(first));
    const float normal = static_cast<float>(radius * Sleef_cinz_cosd1_u10purec(second * kTwoPi));
    // Puts four standard deviations at the ends: a normal of 2 gives 0.75, one of 5 is clamped to
    // 1.
    return std::clamp(normal * 0.25f * 0.5f + 0.5f, 0.0f, 1.0f);
}

float SeededRandom::NormalRange(float min, float max) { return (max - min) * NextNormal() + min; }

std::int32_t SeededRandom::NormalRange(std::int32_t min, std::int32_t max) {
    // The casts choose the float overload; with whole numbers the call would come back here.
    return TruncToInt(NormalRange(static_cast<float>(min), static_cast<float>(max)));
}

void SeededRandom::ReportUseCount() const {
    std::printf("Random has been used %d times since last set seed.\n", useCount_);
}

}  // namespace util
