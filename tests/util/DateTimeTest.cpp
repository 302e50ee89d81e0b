/*
 * Texts are parsed and written back unchanged at the limits of the calendar, and malformed or
 * impossible dates give no value.
 */
#include "util/DateTime.h"

#include <gtest/gtest.h>

namespace util {
namespace {

TEST(DateTime, KeepsItsKindAndStopsAtTheEndsOfTheCalendar) {
    for (const char* text : {"0001-01-01T00:00:00", "9999-12-31T23:59:59.9999999Z", "2028-02-29T12:00:00-08:00"}) {
        EXPECT_EQ(DateTime::Parse(text).value().ToString(), text);
    }
    // One o'clock at +01:00 is midnight UTC, exactly one day after the epoch.
    EXPECT_EQ(DateTime::Parse("1970-01-02T01:00:00+01:00")->ToUnixMilliseconds(), 86'400'000);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(INT64_MAX).ticks, DateTime::kMaxTicks);
}

TEST(DateTime, RefusesWhatIsNoDate) {
    for (const char* text : {"", "2027-02-29", "0000-01-01", "2027-1-1", "2027-01-01T24:00", "2027-01-01T12:00:00Zx"})
        EXPECT_FALSE(DateTime::Parse(text)) << text;
}

}  // namespace
}  // namespace util
