#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <optional>

namespace host {

inline constexpr std::int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;

// The host's calendar, in milliseconds since 1970: the machine's, or one that runs on from a given date.
class Clock {
public:
    explicit Clock(std::optional<std::int64_t> startDate) : offset_(startDate ? *startDate - MachineDate() : 0) {}

    std::int64_t Now() const { return MachineDate() + offset_; }
    void Skip(std::int64_t milliseconds) { offset_ += milliseconds; }

private:
    static std::int64_t MachineDate() {
        using namespace std::chrono;
        return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    }

    std::atomic<std::int64_t> offset_;
};

}  // namespace host
