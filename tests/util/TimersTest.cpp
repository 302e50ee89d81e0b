/*
 * Checks the time helpers: a running average over a window of thirty entries, and named spans that
 * can be ended once for each start.
 */
#include "util/Timers.h"

#include <gtest/gtest.h>

#include <cmath>

#include "util/CapturedLog.h"

namespace util {
namespace {

TEST(Timers, TheAverageIsOfTheLastThirty) {
    AverageTime time;
    // With no entries there is nothing to divide by, and the answer is NaN.
    EXPECT_TRUE(std::isnan(time.GetAverage()));
    time.Add(std::chrono::seconds(9));
    // Thirty entries push the nine seconds out. Fifteen of 3 ms and fifteen of 1 ms average 2, so
    // the result is in milliseconds.
    for (int i = 0; i < 30; ++i) time.Add(std::chrono::milliseconds(i % 2 ? 1 : 3));
    EXPECT_FLOAT_EQ(time.GetAverage(), 2);
}

TEST(Timers, ASpanCountsOnce) {
    const CapturedLog log;
    ProcessTimer timer;
    timer.Start("load");
    EXPECT_TRUE(timer.End("load", "done").value().starts_with("load: done: "));
    EXPECT_FALSE(timer.End("load"));

    ProcessAccumulatingTimer sum;
    sum.Start("tick");
    sum.End("tick");
    const std::int64_t total = sum.GetTotalTicks("tick");
    // An end without a new start adds nothing. Final then returns the total and clears it.
    sum.End("tick");
    EXPECT_EQ(sum.Final("tick"), total);
    EXPECT_EQ(sum.GetTotalTicks("tick"), 0);
}

}  // namespace
}  // namespace util
