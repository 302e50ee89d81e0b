#pragma once

#include <cfenv>

namespace util {

// While one of these lives, the thread calculates by the rules that peers share: rounding to nearest, and no flushing
// of the smallest numbers to zero. Graphics and sound libraries like to switch that on: whoever runs a match holds one.
class ExactFloats {
public:
    ExactFloats() {
        std::fegetenv(&before_);
        std::fesetenv(FE_DFL_ENV);
    }
    ~ExactFloats() { std::fesetenv(&before_); }
    ExactFloats(const ExactFloats&) = delete;
    ExactFloats& operator=(const ExactFloats&) = delete;

private:
    std::fenv_t before_;
};

}  // namespace util
