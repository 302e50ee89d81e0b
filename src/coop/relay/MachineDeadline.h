#pragma once

#include <chrono>

namespace coop {

// For a wait on the outside, during which a virtual clock stands still.
class MachineDeadline {
public:
    explicit MachineDeadline(double seconds) : end_(Clock::now() + std::chrono::duration<double>(seconds)) {}
    bool HasPassed() const { return Clock::now() >= end_; }

private:
    using Clock = std::chrono::steady_clock;
    std::chrono::time_point<Clock, std::chrono::duration<double, std::nano>> end_;
};

}  // namespace coop
