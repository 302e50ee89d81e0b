#pragma once

#include <cstdint>

namespace util {

struct Vector2;

// The generator for everything that one seed must give alike on every device: free-play rounds, generated towers, loot,
// shuffled lists. Multiplicative, with the state itself as the draw. A seed and its negative give the same numbers; 0
// and the multiples of 2^31 - 1 give nothing but zeros.
class SeededRandom {
public:
    static constexpr std::int32_t Multiplier = 16807;
    static constexpr std::int32_t Modulus = 2147483647;

    explicit SeededRandom(std::int64_t seed);

    void SetSeed(std::int64_t seed);
    void SetSeed(std::int32_t seed) { SetSeed(std::int64_t{seed}); }
    void SetSeed(std::uint32_t seed) { SetSeed(std::int64_t{seed}); }
    std::int64_t CurrentSeed() const { return currentSeed_; }
    std::int32_t UseCount() const { return useCount_; }  // draws since the last SetSeed

    std::int32_t Next();
    float NextFloat();    // above 0, up to and including 1
    double NextDouble();  // above 0, up to and including 1
    std::int32_t sign();  // 1 or -1
    Vector2 point();      // two draws of NextFloat, x first

    // The bounds may stand in either order. Whole numbers leave the larger one out, and equal ones take no draw; floats
    // reach both ends and always take one.
    std::int32_t Range(std::int32_t min, std::int32_t max);
    float Range(float min, float max);

    // Two draws each: a bell curve around the middle, cut off at the ends.
    float NextNormal();
    float NormalRange(float min, float max);
    std::int32_t NormalRange(std::int32_t min, std::int32_t max);

    // For hunting sequences that went apart: with the flag set, every SetSeed first prints the draws since the last
    // one.
    static inline bool reportUsecountFlag = false;
    void ReportUseCount() const;

private:
    std::int64_t currentSeed_;
    std::int32_t useCount_ = 0;
};

}  // namespace util
