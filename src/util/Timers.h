#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "util/OrderedMap.h"

// Stopwatches for whoever develops the game. They read the machine's clock, and nothing in the game depends on them.
namespace util {

// The mean of the last 30 spans between Start and Stop.
class AverageTime {
public:
    using Clock = std::chrono::steady_clock;

    void Start() { started_ = Clock::now(); }
    void Stop() { Add(Clock::now() - started_); }
    void Add(Clock::duration sample);
    float GetAverage() const;  // milliseconds; NaN before the first Stop

private:
    static constexpr std::size_t sampleCount = 30;

    Clock::time_point started_;
    std::vector<Clock::duration> simulationTimeSamples_;
};

// Ticks are nanoseconds in both of these.
class ProcessTimer {
public:
    void Start(const std::string& id) { timers_[id] = AverageTime::Clock::now(); }
    // Logs and returns the line; nothing for an id that is not running.
    std::optional<std::string> End(const std::string& id, std::string_view message = {});

private:
    OrderedMap<std::string, AverageTime::Clock::time_point> timers_;
};

class ProcessAccumulatingTimer {
public:
    void Start(const std::string& id) { timers_[id] = AverageTime::Clock::now(); }
    void End(const std::string& id);  // does nothing for an id that is not running
    std::int64_t GetTotalTicks(const std::string& id) const;
    std::int64_t Final(const std::string& id);  // logs the total and forgets the id

private:
    OrderedMap<std::string, AverageTime::Clock::time_point> timers_;
    OrderedMap<std::string, std::int64_t> ticks_;
};

}  // namespace util
