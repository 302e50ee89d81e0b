/*
 * Log entries are caught by hooks that live as long as their scope, and a helper limits repeated
 * errors.
 */
#include "util/Log.h"

#include <gtest/gtest.h>

#include "util/CapturedLog.h"

namespace util {
namespace {

TEST(Log, TheLatestHookSeesEveryEntry) {
    CapturedLog outer;
    LogInformation("map loaded");
    {
        CapturedLog inner;
        LogError("no such unit: Vork");
        EXPECT_EQ(inner.Count(LogLevel::Error), 1);
        EXPECT_EQ(inner.CountOf("Vork"), 1);
    }
    LogWarning("slow tick");
    // The error went to the inner hook alone; once that was gone, the outer one heard entries
    // again.
    ASSERT_EQ(outer.Entries().size(), 2u);
    EXPECT_EQ(outer.Entries()[0].message, "map loaded");
    EXPECT_EQ(outer.Entries()[1].level, LogLevel::Warning);
}

TEST(Log, OnceMeansOncePerOwner) {
    CapturedLog log;
    LogOnce first, second;
    for (int tick = 0; tick < 3; ++tick) {
        first.Error("no path");
        first.Error("no exit");
        second.Error("no path");
    }
    // Three ticks give one "no path" from each owner.
    EXPECT_EQ(log.CountOf("no path"), 2);
    EXPECT_EQ(log.CountOf("no exit"), 1);
}

}  // namespace
}  // namespace util
