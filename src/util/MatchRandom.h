#pragma once

#include <array>
#include <cstdint>

namespace util {

// The random generator of a match: subtractive, with 55 entries. Peers agree only while they draw the same numbers in
// the same order, so each call below takes exactly one draw, even where the result is certain.
class MatchRandom {
public:
    explicit MatchRandom(std::int32_t seed);  // a seed and its negative give the same numbers

    // The upper end is never reached: 2^31 - 1, max or 1. Equal bounds give min.
    std::int32_t Next();
    std::int32_t Next(std::int32_t max);
    std::int32_t Next(std::int32_t min, std::int32_t max);
    double NextDouble();

    // All that the next draws depend on.
    struct State {
        std::array<std::int32_t, 55> entries;
        std::int32_t place;
        friend bool operator==(const State&, const State&) = default;
    };
    const State& GetState() const { return state_; }

private:
    State state_;
};

}  // namespace util
