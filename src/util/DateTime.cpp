#include "util/DateTime.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <ctime>

namespace util {
namespace {

constexpr std::int64_t kMaxMilliseconds = DateTime::kMaxTicks / TimeSpan::kMillisecond;
constexpr std::int64_t kUnixEpochDay = DateTime::kUnixEpochTicks / TimeSpan::kDay;

std::chrono::year_month_day CivilDay(int year, int month, int day) { return std::chrono::year(year) / month / day; }

// Reads a date and time from the left; after the first surprise it only remembers that there was one.
class IsoReader {
public:
    explicit IsoReader(std::string_view text) : rest_(text) {}

    bool Skip(char expected) {
        if (!rest_.starts_with(expected)) return false;
        rest_.remove_prefix(1);
        return true;
    }
    void Expect(char expected) { failed_ |= !Skip(expected); }

    int Number(int digits, int highest) {
        int number = 0;
        for (int i = 0; i < digits; ++i) number = number * 10 + Digit();
        failed_ |= number > highest;
        return number;
    }
    std::int64_t FractionTicks() {
        std::int64_t ticks = 0, worth = TimeSpan::kSecond;
        do {
            worth /= 10;
            ticks += worth * Digit();
        } while (AtDigit());
        return ticks;
    }
    bool IsComplete() const { return !failed_ && rest_.empty(); }

private:
    bool AtDigit() const { return !rest_.empty() && rest_[0] >= '0' && rest_[0] <= '9'; }
    int Digit() {
        if (!AtDigit()) {
            failed_ = true;
            return 0;
        }
        const int digit = rest_[0] - '0';
        rest_.remove_prefix(1);
        return digit;
    }

    std::string_view rest_;
    bool failed_ = false;
};

std::int64_t ReadTimeOfDay(IsoReader& reader) {
    std::int64_t ticks = reader.Number(2, 23) * TimeSpan::kHour;
    reader.Expect(':');
    ticks += reader.Number(2, 59) * TimeSpan::kMinute;
    if (!reader.Skip(':')) return ticks;
    ticks += reader.Number(2, 59) * TimeSpan::kSecond;
    return reader.Skip('.') ? ticks + reader.FractionTicks() : ticks;
}

void ReadZone(IsoReader& reader, DateTime& time) {
    if (reader.Skip('Z')) {
        time.kind = DateTime::Kind::Utc;
        return;
    }
    const int sign = reader.Skip('+') ? 1 : reader.Skip('-') ? -1 : 0;
    if (sign == 0) return;
    const int hours = reader.Number(2, 14);
    reader.Skip(':');
    time.kind = DateTime::Kind::Local;
    time.offsetMinutes = static_cast<std::int16_t>(sign * (hours * 60 + reader.Number(2, 59)));
}

}  // namespace

TimeSpan TimeSpan::FromMilliseconds(double milliseconds) {
    if (std::isnan(milliseconds)) return {};
    const double limit = static_cast<double>(kMaxMilliseconds);
    return {std::llround(std::clamp(milliseconds, -limit, limit)) * kMillisecond};
}

DateTime DateTime::FromDate(int year, int month, int day, Kind kind) {
    const std::int64_t days = std::chrono::sys_days(CivilDay(year, month, day)).time_since_epoch().count();
    return {(kUnixEpochDay + days) * TimeSpan::kDay, kind};
}

DateTime DateTime::FromUnixMilliseconds(std::int64_t milliseconds) {
    const TimeSpan span{std::clamp(milliseconds, -kMaxMilliseconds, kMaxMilliseconds) * TimeSpan::kMillisecond};
    return DateTime{kUnixEpochTicks, Kind::Utc} + span;
}

std::int64_t DateTime::ToUnixMilliseconds() const {
    return (ToUniversalTime().ticks - kUnixEpochTicks) / TimeSpan::kMillisecond;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
    IsoReader reader(text);
    const int year = reader.Number(4, 9999);
    reader.Expect('-');
    const int month = reader.Number(2, 12);
    reader.Expect('-');
    const int day = reader.Number(2, 31);
    if (year < 1 || !CivilDay(year, month, day).ok()) return std::nullopt;

    DateTime time = FromDate(year, month, day);
    if (reader.Skip('T') || reader.Skip(' ')) {
        time.ticks += ReadTimeOfDay(reader);
        ReadZone(reader, time);
    }
    if (!reader.IsComplete()) return std::nullopt;
    return time;
}

std::string DateTime::ToString() const {
    const auto [year, month, day] = ToDay();
    const TimeSpan time = TimeOfDay();
    std::string text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", year, month, day, time.Hours(),
                                   time.Minutes(), time.Seconds());
    if (const std::int64_t fraction = ticks % TimeSpan::kSecond) {
        text += fmt::format(".{:07}", fraction);
        text.erase(text.find_last_not_of('0') + 1);
    }
    if (kind == Kind::Utc) text += 'Z';
    if (kind == Kind::Local) {
        const int minutes = std::abs(offsetMinutes);
        text += fmt::format("{}{:02}:{:02}", offsetMinutes < 0 ? '-' : '+', minutes / 60, minutes % 60);
    }
    return text;
}

DateTime::Day DateTime::ToDay() const {
    const std::chrono::sys_days days{std::chrono::days(ticks / TimeSpan::kDay - kUnixEpochDay)};
    const std::chrono::year_month_day civil(days);
    return {static_cast<int>(civil.year()), static_cast<int>(static_cast<unsigned>(civil.month())),
            static_cast<int>(static_cast<unsigned>(civil.day()))};
}

DateTime DateTime::ToUniversalTime() const {
    return DateTime{ticks, Kind::Utc} - TimeSpan{kind == Kind::Local ? offsetMinutes * TimeSpan::kMinute : 0};
}

DateTime DateTime::ToLocalTime() const {
    const std::time_t seconds = ToUnixMilliseconds() / 1000;
    std::tm local{};
    const auto minutes = static_cast<std::int16_t>(localtime_r(&seconds, &local) ? local.tm_gmtoff / 60 : 0);
    return DateTime{ToUniversalTime().ticks, Kind::Local, minutes} + TimeSpan{minutes * TimeSpan::kMinute};
}

DateTime operator+(DateTime time, TimeSpan span) {
    time.ticks += std::clamp(span.ticks, -time.ticks, DateTime::kMaxTicks - time.ticks);
    return time;
}

}  // namespace util
