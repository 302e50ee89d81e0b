/*
 * Gives vector tests readable failure output and a comparison with tolerance.
 */
#pragma once

#include <gtest/gtest.h>

#include <ostream>

#include "util/Vectors.h"

namespace util {

inline void PrintTo(const Vector2& v, std::ostream* out) { *out << '(' << v.x << ", " << v.y << ')'; }
inline void PrintTo(const Vector3& v, std::ostream* out) { *out << '(' << v.x << ", " << v.y << ", " << v.z << ')'; }

// The tolerance grows with the expected length: 1e-5 near zero, 6e-5 at length 5. A NaN in the
// actual vector fails, as its distance is not less than anything.
inline void ExpectNear(Vector3 actual, Vector3 expected) {
    EXPECT_LT(actual.Distance(expected), 1e-5f * (1 + expected.Magnitude()))
        << testing::PrintToString(actual) << " for " << testing::PrintToString(expected);
}

}  // namespace util
