/*
 * Checks how floating-point values become whole numbers: by cutting, flooring and ceiling with
 * saturation, by four ways of counting seconds in sixtieths, and by rounding halves to even. The
 * tables concentrate on values where a plain cast would be undefined or where single-precision
 * rounding decides the result.
 */
#include "util/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace util {
namespace {

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
constexpr float kInfinity = std::numeric_limits<float>::infinity();

TEST(Numbers, FloatsBecomeIntsWithoutSurprises) {
    // 2147483520 is the largest float below 2 to the 31st and still converts exactly. The next
    // float, 2147483648, no longer fits and is held at INT32_MAX, as infinity is; NaN becomes 0.
    const struct {
        float value;
        int trunc, floor, ceil;
    } cases[] = {
        {2.9f, 2, 2, 3},
        {-2.9f, -2, -3, -2},
        {3.0f, 3, 3, 3},
        {-0.1f, 0, -1, 0},
        {2147483520.0f, 2147483520, 2147483520, 2147483520},
        {2147483648.0f, INT32_MAX, INT32_MAX, INT32_MAX},
        {-2147483648.0f, INT32_MIN, INT32_MIN, INT32_MIN},
        {kInfinity, INT32_MAX, INT32_MAX, INT32_MAX},
        {-kInfinity, INT32_MIN, INT32_MIN, INT32_MIN},
        {kNaN, 0, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(TruncToInt(c.value), c.trunc) << c.value;
        EXPECT_EQ(FloorToInt(c.value), c.floor) << c.value;
        EXPECT_EQ(CeilToInt(c.value), c.ceil) << c.value;
    }
    // Doubles can hold a fraction this close to the limits, so 2147483647.5 is cut to a value that
    // just fits.
    EXPECT_EQ(TruncToInt(2147483647.5), INT32_MAX);
    EXPECT_EQ(TruncToInt(-2147483648.5), INT32_MIN);
    EXPECT_EQ(TruncToInt(1e300), INT32_MAX);
    EXPECT_EQ(TruncToInt(std::nan("")), 0);
}

TEST(Numbers, SecondsBecomeTicksByTheRuleOfTheDefinition) {
    // The float nearest to 1/60 is slightly larger than 1/60. One second divided by it in single
    // precision lands just under 60 and is cut to 59, while 35 seconds round to exactly 2100. In
    // the same way 0.125 seconds land just under 7.5, so even halfUp gives 7. Multiplying by 60
    // gives 60 for one second, so the four functions cannot be exchanged for one another.
    const struct {
        float seconds;
        int truncated, halfUp, halfToEven, times60;
    } cases[] = {
        {1, 59, 60, 60, 60},
        {0.5f, 29, 30, 30, 30},
        {0.1f, 6, 6, 6, 6},
        {0.3f, 18, 18, 18, 18},
        {0.9f, 53, 54, 54, 54},
        {7, 419, 420, 420, 420},
        {60, 3599, 3600, 3600, 3600},
        {35, 2100, 2100, 2100, 2100},
        {0.025f, 1, 2, 2, 1},
        {0.075f, 4, 5, 4, 4},
        {0.125f, 7, 7, 7, 7},
        {9999999, 599999936, 599999936, 599999936, 599999936},
        {1e9f, INT32_MAX, INT32_MAX, INT32_MAX, INT32_MAX},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SecondsToTicks(c.seconds), c.truncated) << c.seconds;
        EXPECT_EQ(SecondsToTicksHalfUp(c.seconds), c.halfUp) << c.seconds;
        EXPECT_EQ(SecondsToTicksHalfToEven(c.seconds), c.halfToEven) << c.seconds;
        EXPECT_EQ(SecondsTimes60(c.seconds), c.times60) << c.seconds;
    }
}

TEST(Numbers, HalvesGoToTheEvenNeighbour) {
    // Adding 0.5 and flooring would fail two of these rows: 0.49999999999999994 would become 1,
    // and 4503599627370497, where doubles have no fractions left, would move up to its even
    // neighbour.
    const struct {
        double value, rounded;
    } cases[] = {
        {2.5, 2},
        {3.5, 4},
        {-2.5, -2},
        {-3.5, -4},
        {0.49999999999999994, 0},
        {2.51, 3},
        {4503599627370497.0, 4503599627370497.0},
    };
    for (const auto& c : cases) EXPECT_EQ(RoundHalfToEven(c.value), c.rounded) << c.value;
}

}  // namespace
}  // namespace util
