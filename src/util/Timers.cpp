/*
 * Measures spans of real time and reports them. AverageTime keeps a sliding window of samples,
 * while the two process timers keep start times by id. Both end a span through StopWatch, which
 * removes the start time, so a second End without a new Start finds nothing. A repeated Start
 * begins the span anew.
 */
#include "util/Timers.h"

#include <fmt/core.h>

#include "util/Log.h"

namespace util {
namespace {

using Clock = AverageTime::Clock;

// Nanoseconds since the stopwatch of that id was started, which is then gone.
std::optional<std::int64_t> StopWatch(OrderedMap<std::string, Clock::time_point>& timers, const std::string& id) {
    const Clock::time_point* started = timers.Find(id);
    if (!started) return std::nullopt;
    // The span is taken before Remove, since `started` points into the map.
    const std::chrono::nanoseconds elapsed = Clock::now() - *started;
    timers.Remove(id);
    return elapsed.count();
}

}  // namespace

void AverageTime::Add(Clock::duration sample) {
    // The oldest sample stands first and makes room for the new one.
    if (simulationTimeSamples_.size() == sampleCount) simulationTimeSamples_.erase(simulationTimeSamples_.begin());
    simulationTimeSamples_.push_back(sample);
}

float AverageTime::GetAverage() const {
    Clock::duration sum{};
    for (const Clock::duration sample : simulationTimeSamples_) sum += sample;
    return std::chrono::duration<float, std::milli>(sum).count() / static_cast<float>(simulationTimeSamples_.size());
}

std::optional<std::string> ProcessTimer::End(const std::string& id, std::string_view message) {
    const std::optional<std::int64_t> ticks = StopWatch(timers_, id);
    if (!ticks) return std::nullopt;
    // Milliseconds are cut to whole ones: 12345678 ticks read as 12ms. The line break goes only
    // into the returned text, not the log.
    const std::string line = fmt::format("{}: {}: {}ms / {} ticks", id, message, *ticks / 1'000'000, *ticks);
    LogInformation(line);
    return line + "\n\r";
}

void ProcessAccumulatingTimer::End(const std::string& id) {
    if (const std::optional<std::int64_t> ticks = StopWatch(timers_, id)) ticks_[id] += *ticks;
}

// A span that is still running isn't counted; an unknown id gives 0.
std::int64_t ProcessAccumulatingTimer::GetTotalTicks(const std::string& id) const {
    const std::int64_t* total = ticks_.Find(id);
    return total ? *total : 0;
}

// The total is read before its entry goes. A span still running is dropped uncounted.
std::int64_t ProcessAccumulatingTimer::Final(const std::string& id) {
    const std::int64_t total = GetTotalTicks(id);
    timers_.Remove(id);
    ticks_.Remove(id);
    LogInformation(fmt::format("Total Ticks - {}: {}", id, total));
    return total;
}

}  // namespace util
