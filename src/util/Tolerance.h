#pragma once

#include <cmath>
#include <limits>

// Comparisons that forgive a small difference, or ask for more than one. A difference of exactly `variance` is on the
// edge and fails all four.
namespace util {

inline bool CompareFloats(float a, float b) { return !(std::abs(a - b) > std::numeric_limits<float>::denorm_min()); }

constexpr bool IsEqualOrLower(float a, float b, float variance) { return b - a > -variance; }
constexpr bool IsEqualOrGreater(float a, float b, float variance) { return a - b > -variance; }
constexpr bool IsLower(float a, float b, float variance) { return b - a > variance; }
constexpr bool IsGreater(float a, float b, float variance) { return a - b > variance; }

}  // namespace util
