/*
 * Draws repeatable numbers from a ring of 55 entries that the seed fills and four rounds mix. Each
 * draw subtracts one entry from another, replaces the first and moves on; the other forms scale
 * that one draw.
 */
#include "util/MatchRandom.h"

#include <cmath>
#include <cstdlib>

#include "util/Numbers.h"

namespace util {
namespace {

constexpr std::int32_t kModulus = INT32_MAX;
constexpr int kEntries = 55;
constexpr int kLag = 21;

// Wraps around at 32 bits before it returns into the range: large seeds begin below zero and rely on it.
std::int32_t Subtract(std::int32_t a, std::int32_t b) {
    std::uint32_t difference = static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b);
    if (static_cast<std::int32_t>(difference) < 0) difference += kModulus;
    return static_cast<std::int32_t>(difference);
}

}  // namespace

MatchRandom::MatchRandom(std::int32_t seed) {
    // The magnitude of INT32_MIN doesn't fit into 32 bits.
    const std::int32_t magnitude = seed == INT32_MIN ? INT32_MAX : std::abs(seed);
    std::int32_t last = 161803398 - magnitude;
    std::int32_t next = 1;
    state_.entries[kEntries - 1] = last;
    for (int i = 1; i < kEntries; ++i) {
        // 21 and 55 share no factor, so each of the first 54 entries is filled once, in the order
        // 20, 41, 7 and so on.
        std::int32_t& entry = state_.entries[21 * i % kEntries - 1];
        entry = next;
        next = Subtract(last, next);
        last = entry;
    }
    for (int round = 0; round < 4; ++round) {
        for (int i = 0; i < kEntries; ++i) {
            // Works in place: from i = 24 on, it reads entries already changed in this round.
            state_.entries[i] = Subtract(state_.entries[i], state_.entries[(i + 31) % kEntries]);
        }
    }
    state_.place = 0;
}

std::int32_t MatchRandom::Next() {
    const int place = state_.place;
    const int other = place + kLag < kEntries ? place + kLag : place + kLag - kEntries;
    std::int32_t draw = Subtract(state_.entries[place], state_.entries[other]);
    // Keeps the draw below the modulus, and so NextDouble below 1.
    if (draw == kModulus) --draw;
    state_.entries[place] = draw;
    state_.place = place + 1 < kEntries ? place + 1 : 0;
    return draw;
}

double MatchRandom::NextDouble() { return Next() * (1.0 / kModulus); }

std::int32_t MatchRandom::Next(std::int32_t max) { return TruncToInt(NextDouble() * max); }

std::int32_t MatchRandom::Next(std::int32_t min, std::int32_t max) {
    // The width is taken as a double because max - min can exceed 32 bits. Truncating before min
    // is added keeps negative ranges even: -3 to 0 at 0.5 gives -3 + 1 = -2.
    return TruncToInt(min + std::trunc(NextDouble() * (static_cast<double>(max) - min)));
}

}  // namespace util
