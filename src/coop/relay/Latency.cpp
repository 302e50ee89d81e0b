/*
 * Keeps the recent latency checks and derives a long and a short median from them.
 */
#include "coop/relay/Latency.h"

#include <algorithm>
#include <stdexcept>

namespace coop {

void LatencyStats::Add(LatencyMeasurement measurement) {
    const double now = measurement.Time;
    Latest = measurement;
    // Its own age is 0, so the trimming that follows stops here at the latest and never empties
    // the deque.
    Results.push_back(measurement);
    while (now - Results.front().Time > LatencyLongTermAveragePeriod) Results.pop_front();

    std::vector<std::int64_t> all, recent;
    for (const LatencyMeasurement& result : Results) {
        if (!result.Success()) continue;
        all.push_back(result.Result->ticks);
        if (now - result.Time < LatencyShortTermAveragePeriod) recent.push_back(result.Result->ticks);
    }
    if (!all.empty()) LongTermMedian = {Median(std::move(all))};
    if (!recent.empty()) ShortTermMedian = {Median(std::move(recent))};
}

std::int64_t Median(std::vector<std::int64_t> values) {
    if (values.empty()) throw std::out_of_range("can't calculate median of zero elements");
    std::ranges::sort(values);
    const std::int64_t sum = values[(values.size() - 1) / 2] + values[values.size() / 2];
    const std::int64_t below = sum >> 1;
    // With 3 and 4 in the middle, sum is 7 and below is 3, both odd, so 1 is added and gives 4.
    // With 2 and 3, below is 2 and stays.
    return below + (sum & below & 1);
}

}  // namespace coop
