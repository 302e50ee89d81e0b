/*
 * Splines are evaluated at and between their points and compared with values from the closed
 * formula of each piece. The parametric fit then spreads points evenly along a curve that need not
 * be a function of x.
 */
#include "util/CubicSpline.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace util {
namespace {

using testing::ElementsAre;
using testing::FloatNear;
using Floats = CubicSpline::Floats;

auto Near(float value) { return FloatNear(value, 1e-5f); }

TEST(CubicSpline, RunsThroughItsPoints) {
    // Without end slopes the curvature is 0 at both ends. The first half is then 1.5t - 0.5t³,
    // which gives 0.75 - 0.0625 = 0.6875 at t = 0.5.
    const CubicSpline hill({0, 1, 2}, {0, 1, 0});
    EXPECT_THAT(hill.Eval(Floats{0, 0.5f, 1, 1.5f, 2}),
                ElementsAre(Near(0), Near(0.6875f), Near(1), Near(0.6875f), Near(0)));
    EXPECT_THAT(hill.EvalSlope(Floats{0, 1, 2}), ElementsAre(Near(1.5f), Near(0), Near(-1.5f)));

    const CubicSpline flatEnds({0, 1}, {0, 1}, 0, 0);
    EXPECT_THAT(flatEnds.Eval(Floats{0.25f, 0.5f}), ElementsAre(Near(0.15625f), Near(0.5f)));  // 3t² - 2t³
    EXPECT_THAT(flatEnds.EvalSlope(Floats{0, 0.5f, 1}), ElementsAre(Near(0), Near(1.5f), Near(0)));
}

TEST(CubicSpline, SpacesPointsEvenlyAlongACurve) {
    Floats xs, ys;
    CubicSpline::FitParametric({0, 10}, {0, 0}, 3, xs, ys);
    EXPECT_THAT(xs, ElementsAre(0, 5, 10));
    EXPECT_THAT(ys, ElementsAre(0, 0, 0));

    // There and back: x can do what no function of x could.
    CubicSpline::FitParametric({0, 3, 0}, {0, 4, 8}, 5, xs, ys);
    // Both legs are 5 long, so the five points stand at distances 0, 2.5, 5, 7.5 and 10.
    EXPECT_THAT(xs, ElementsAre(Near(0), Near(3 * 0.6875f), Near(3), Near(3 * 0.6875f), Near(0)));
    EXPECT_THAT(ys, ElementsAre(Near(0), Near(2), Near(4), Near(6), Near(8)));
}

}  // namespace
}  // namespace util
