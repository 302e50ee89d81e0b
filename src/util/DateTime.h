#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Calendar values. Nothing here reads a clock: "now" comes from whoever owns one, so that a script can set it.
namespace util {

// A length of time in ticks of 100 nanoseconds.
struct TimeSpan {
    static constexpr std::int64_t kMillisecond = 10'000;
    static constexpr std::int64_t kSecond = 1000 * kMillisecond;
    static constexpr std::int64_t kMinute = 60 * kSecond;
    static constexpr std::int64_t kHour = 60 * kMinute;
    static constexpr std::int64_t kDay = 24 * kHour;

    std::int64_t ticks = 0;

    // Rounded to whole milliseconds, halves away from zero; at most as long as the calendar.
    static TimeSpan FromMilliseconds(double milliseconds);
    static TimeSpan FromSeconds(double seconds) { return FromMilliseconds(seconds * 1000); }
    static TimeSpan FromMinutes(double minutes) { return FromMilliseconds(minutes * 60'000); }
    static TimeSpan FromHours(double hours) { return FromMilliseconds(hours * 3'600'000); }
    static TimeSpan FromDays(double days) { return FromMilliseconds(days * 86'400'000); }

    // The components, each truncated towards zero.
    constexpr int Days() const { return static_cast<int>(ticks / kDay); }
    constexpr int Hours() const { return static_cast<int>(ticks / kHour % 24); }
    constexpr int Minutes() const { return static_cast<int>(ticks / kMinute % 60); }
    constexpr int Seconds() const { return static_cast<int>(ticks / kSecond % 60); }

    constexpr double TotalDays() const { return static_cast<double>(ticks) / kDay; }
    constexpr double TotalHours() const { return static_cast<double>(ticks) / kHour; }
    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / kSecond; }
    constexpr double TotalMilliseconds() const { return static_cast<double>(ticks) / kMillisecond; }

    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;
};

// What a wall clock shows, in ticks since 0001-01-01 00:00:00. Comparing and subtracting look at the ticks alone:
// bring local times to UTC first. Arithmetic stops at the ends of the calendar.
struct DateTime {
    enum class Kind : std::uint8_t { Unspecified, Utc, Local };
    static constexpr std::int64_t kMaxTicks = 3'155'378'975'999'999'999;  // the end of 9999
    static constexpr std::int64_t kUnixEpochTicks = 621'355'968'000'000'000;

    struct Day {
        int year, month, day;
    };

    std::int64_t ticks = 0;
    Kind kind = Kind::Unspecified;
    std::int16_t offsetMinutes = 0;  // east of UTC, for a local time

    static DateTime FromDate(int year, int month, int day, Kind kind = Kind::Unspecified);
    static DateTime FromUnixMilliseconds(std::int64_t milliseconds);  // UTC
    std::int64_t ToUnixMilliseconds() const;

    // ISO 8601: 2030-01-01T12:00:00, then a fraction if there is one, then "Z", an offset or nothing, by the kind.
    // Parse also takes a bare date, and a time without seconds.
    static std::optional<DateTime> Parse(std::string_view text);
    std::string ToString() const;

    Day ToDay() const;
    TimeSpan TimeOfDay() const { return {ticks % TimeSpan::kDay}; }
    DateTime Date() const { return *this - TimeOfDay(); }

    // A time of no kind counts as UTC.
    DateTime ToUniversalTime() const;
    DateTime ToLocalTime() const;

    friend DateTime operator+(DateTime time, TimeSpan span);
    friend DateTime operator-(DateTime time, TimeSpan span) { return time + TimeSpan{-span.ticks}; }
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
    friend constexpr bool operator==(DateTime a, DateTime b) { return a.ticks == b.ticks; }
    friend constexpr auto operator<=>(DateTime a, DateTime b) { return a.ticks <=> b.ticks; }
};

}  // namespace util
