/*
 * Draws all numbers from one shared generator, so after Seed the same calls in the same order give
 * the same results.
 */
#include "engine/Random.h"

#include <random>

namespace engine::Random {
namespace {

std::mt19937_64& Generator() {
    static std::mt19937_64 generator(std::random_device{}());
    return generator;
}

}  // namespace

void Seed(std::uint64_t seed) { Generator().seed(seed); }

// Keeps the top 24 bits, which a float holds exactly: the largest result is 1 - 2^-24, and nothing
// rounds up to 1.
float Value() { return static_cast<float>(Generator()() >> 40) * 0x1p-24f; }

float Range(float min, float max) { return min + (max - min) * Value(); }

int Range(int min, int end) {
    // In 64 bits, because the distance between two ints can overflow an int.
    const std::int64_t count = std::int64_t{end} - min;
    return count > 0 ? static_cast<int>(min + static_cast<std::int64_t>(Generator()() % count)) : min;
}

}  // namespace engine::Random
