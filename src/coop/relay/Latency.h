#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "util/DateTime.h"

namespace coop {

struct LatencyMeasurement {
    double Time = 0;                       // real seconds, when the check ended
    std::optional<util::TimeSpan> Result;  // none when no echo came in time

    bool Success() const { return Result.has_value(); }
};

// Of the way to the relay and back. A median stays as it is while its window holds no success.
struct LatencyStats {
    static constexpr double LatencyLongTermAveragePeriod = 300, LatencyShortTermAveragePeriod = 16;  // seconds

    util::TimeSpan LongTermMedian, ShortTermMedian;
    LatencyMeasurement Latest;
    std::deque<LatencyMeasurement> Results;  // the oldest first

    void Add(LatencyMeasurement measurement);
};

// Between two middle values their mean, a half going to the even side. Throws std::out_of_range for none.
std::int64_t Median(std::vector<std::int64_t> values);

}  // namespace coop
