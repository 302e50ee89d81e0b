/*
 * Pins the results of the maths functions down to the bit, since the expected values are written
 * as hexadecimal floats and compared for equality. Tables of inputs run through the trigonometric,
 * arc and power functions, then through rounding and angle wrapping. One further test, built where
 * SSE exists, changes the processor's float control register and puts it back, so its steps depend
 * on their order.
 */
#include "util/Math.h"

#include <gtest/gtest.h>
#if defined(__SSE__)
#include <xmmintrin.h>
#endif

#include <limits>

#include "util/ExactFloats.h"

namespace util {
namespace {

// Peers play together only if these bits are the same everywhere. If this fails after a change of library, compiler or
// flags, the new build must not meet older ones in a match, and recorded matches no longer replay.
TEST(Math, FunctionsGiveTheseBits) {
    // Hexadecimal floats spell out the exact bits, so no decimal conversion can blur an
    // expectation. The inputs include float neighbours of multiples of pi: the one next to pi/4
    // has the tangent 0x1.000002p+0, which is one step above 1 and not 1 itself.
    const struct {
        float angle, sin, cos, tan;
    } turns[] = {
        {0x1.99999ap-4, 0x1.98eaeep-4, 0x1.fd713p-1, 0x1.9af888p-4},
        {0x1.921fb6p-1, 0x1.6a09e6p-1, 0x1.6a09e6p-1, 0x1.000002p+0},
        {0x1p+0, 0x1.aed54ap-1, 0x1.14a282p-1, 0x1.8eb246p+0},
        {0x1.921fb6p+0, 0x1p+0, -0x1.777a5cp-25, -0x1.5d1494p+24},
        {0x1.921fb6p+1, -0x1.777a5cp-24, -0x1p+0, 0x1.777a5cp-24},
        {-0x1.4p+1, -0x1.326af2p-1, -0x1.9a2f8p-1, 0x1.7e79b6p-1},
        {0x1.9p+6, -0x1.03425cp-1, 0x1.b981dcp-1, -0x1.2ca74ep-1},
        {-0x1.81cd6cp+13, 0x1.68961p-1, 0x1.6b7c4p-1, 0x1.fbea94p-1},
    };
    for (const auto& c : turns) {
        EXPECT_EQ(Math::Sin(c.angle), c.sin) << c.angle;
        EXPECT_EQ(Math::Cos(c.angle), c.cos) << c.angle;
        EXPECT_EQ(Math::Tan(c.angle), c.tan) << c.angle;
    }
    // The ends of the domain are included: at -1 and 1 the arc sine is minus and plus pi/2, and
    // the arc cosine is pi and 0.
    const struct {
        float value, asin, acos;
    } arcs[] = {
        {-0x1p+0, -0x1.921fb6p+0, 0x1.921fb6p+1},      {-0x1.333334p-2, -0x1.38015ap-2, 0x1.e0200cp+0},
        {0x1.99999ap-4, 0x1.9a4928p-4, 0x1.787b22p+0}, {0x1p-1, 0x1.0c1524p-1, 0x1.0c1524p+0},
        {0x1.fae148p-1, 0x1.6de3c8p+0, 0x1.21df6ap-3}, {0x1p+0, 0x1.921fb6p+0, 0x0p+0},
    };
    for (const auto& c : arcs) {
        EXPECT_EQ(Math::Asin(c.value), c.asin) << c.value;
        EXPECT_EQ(Math::Acos(c.value), c.acos) << c.value;
    }
    // The order is y before x, as in the call. The signs matter: y = 0 with x = -1 gives pi, and
    // both negative gives an angle just inside -pi.
    const struct {
        float y, x, angle;
    } directions[] = {
        {0x1p+0, 0x0p+0, 0x1.921fb6p+0},
        {0x0p+0, -0x1p+0, 0x1.921fb6p+1},
        {0x1.8p+1, 0x1p+2, 0x1.4978fap-1},
        {-0x1.666666p-1, 0x1.99999ap-3, -0x1.4ae11p+0},
        {-0x1.0624dep-10, -0x1.f4p+7, -0x1.921f94p+1},
        {0x1.edd2f2p+6, -0x1.3b999ap+6, 0x1.11da0ap+1},
    };
    for (const auto& c : directions) EXPECT_EQ(Math::Atan2(c.y, c.x), c.angle) << c.y << ' ' << c.x;
    // A readable row to check by hand is the fifth: 3 to the power of 4 is 0x1.44p+6, or 81.
    const struct {
        float base, exponent, power;
    } powers[] = {
        {0x1.051eb8p+0, 0x1.4p+5, 0x1.1aa0fep+1},
        {0x1p+1, 0x1p-1, 0x1.6a09e6p+0},
        {0x1.ccccccp-1, 0x1.ecccccp+2, 0x1.c6f426p-2},
        {0x1.54p+6, 0x1.cp+0, 0x1.296f8cp+11},
        {0x1.8p+1, 0x1p+2, 0x1.44p+6},
        {0x1.0624dep-10, 0x1.554c98p-2, 0x1.99b1cp-4},
    };
    for (const auto& c : powers) EXPECT_EQ(Math::Pow(c.base, c.exponent), c.power) << c.base << ' ' << c.exponent;
}

#if defined(__SSE__)
TEST(Math, KeepsTheSmallestNumbersWhateverOtherLibrariesSwitched) {
    const unsigned before = _mm_getcsr();
    // Bit 0x8000 turns denormal results into 0 and bit 0x0040 reads denormal inputs as 0.
    constexpr unsigned kFlushToZero = 0x8040;
    _mm_setcsr(before | kFlushToZero);
    // Volatile, so that no calculation moves across a switch.
    volatile float small = 1e-20f, lost, kept;
    // 1e-20 squared is 1e-40, below the smallest normal float of about 1.2e-38, so with the bits
    // set the product is lost.
    lost = small * small;
    {
        const ExactFloats exact;
        kept = small * small;
    }
    const unsigned after = _mm_getcsr();
    // The register has to be restored before the comparisons. While denormal inputs are read as 0,
    // a lost product would compare equal to the tiny number expected in kept.
    _mm_setcsr(before);
    EXPECT_EQ(lost, 0);
    EXPECT_EQ(kept, 0x1.16c2p-133f);
    // The bits are set again after the scope, so ExactFloats gives back the mode it found.
    EXPECT_EQ(after & kFlushToZero, kFlushToZero);
}
#endif

TEST(Math, RoundsHalvesToEvenInSinglePrecision) {
    // 0.49999997f goes to 1 because adding 0.5 to it in single precision already gives 1. 3e9f
    // lies beyond a 32-bit int and has to come back unchanged.
    const struct {
        float value, rounded;
    } cases[] = {
        {2.5f, 2}, {3.5f, 4}, {-2.5f, -2}, {-3.5f, -4}, {2.4f, 2}, {-2.6f, -3}, {0.49999997f, 1}, {3e9f, 3e9f},
    };
    for (const auto& c : cases) EXPECT_EQ(Math::Round(c.value), c.rounded) << c.value;

    // The halves are judged in steps of 5: 12.5 is 2.5 steps and goes to 2, 17.5 is 3.5 steps and
    // goes to 4, and 13 is 2.6 steps and goes to 3.
    EXPECT_EQ(Math::RoundToNearestInt(12.5f, 5), 10);
    EXPECT_EQ(Math::RoundToNearestInt(17.5f, 5), 20);
    EXPECT_EQ(Math::RoundToNearestInt(13, 5), 15);
}

TEST(Math, AnglesStayInTheirCircle) {
    // Both ends of the full circle stay as they are: CapAngle keeps 0 and 360 apart, and
    // CapAngle180 keeps -180.
    const struct {
        float angle, cap, cap180;
    } cases[] = {
        {-30, 330, -30}, {360, 360, 0}, {725, 5, 5}, {190, 190, -170}, {-180, 180, -180}, {0, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Math::CapAngle(c.angle), c.cap) << c.angle;
        EXPECT_EQ(Math::CapAngle180(c.angle), c.cap180) << c.angle;
    }
    // Turning back one circle at a time would go on for ever.
    for (const float huge : {1e12f, -1e12f, std::numeric_limits<float>::infinity()}) {
        // Written as a negation so that a NaN passes too, as comparisons with NaN are false.
        EXPECT_FALSE(Math::CapAngle(huge) > 360 || Math::CapAngle180(huge) < -180) << huge;
    }
    EXPECT_EQ(Math::DeltaAngle(350, 10), 20);
    EXPECT_EQ(Math::DeltaAngle(10, 350), -20);
    // The difference is taken the short way and added to the start without wrapping: 350 + 0.5 *
    // 20 is 360. In the next line the share of 2 counts as 1, so 10 - 20 gives -10 and not -30.
    EXPECT_EQ(Math::LerpAngle(350, 10, 0.5f), 360);
    EXPECT_EQ(Math::LerpAngle(10, 350, 2), -10);
}

}  // namespace
}  // namespace util
