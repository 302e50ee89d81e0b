/*
 * Fixes the number sequences that a seed produces, through each kind of draw. The generator
 * multiplies its state by 16807 modulo 2147483647, and the other draws are derived from that
 * state. Besides known sequences, the tests cover the largest state, the bounds that take no draw,
 * the use count and the extreme seeds.
 */
#include "util/SeededRandom.h"

#include <gtest/gtest.h>

#include <vector>

namespace util {
namespace {

// Stored seeds and other devices rely on every one of these.
template <class Draw>
auto Draws(std::int64_t seed, int count, Draw draw) {
    // A fresh generator for each list, so the expected values count from the first draw of the
    // seed.
    SeededRandom random(seed);
    std::vector<decltype(draw(random))> result;
    for (int i = 0; i < count; ++i) result.push_back(draw(random));
    return result;
}

TEST(SeededRandom, KnownSequences) {
    using Ints = std::vector<std::int32_t>;
    using Floats = std::vector<float>;
    using Doubles = std::vector<double>;
    const auto next = [](SeededRandom& r) { return r.Next(); };
    // From seed 1 the first state is 16807 and the second its square, 282475249, still below the
    // modulus.
    EXPECT_EQ(Draws(1, 8, next),
              (Ints{16807, 282475249, 1622650073, 984943658, 1144108930, 470211272, 101027544, 1457850878}));
    EXPECT_EQ(Draws(1, 10000, next).back(), 1043618065);
    EXPECT_EQ(Draws(42, 3, next), (Ints{705894, 1126542223, 1579310009}));
    // The sign of a seed is dropped: 84035 is 5 * 16807.
    EXPECT_EQ(Draws(-5, 3, next), (Ints{84035, 1412376245, 1670799424}));
    EXPECT_EQ(Draws(1, 5, [](SeededRandom& r) { return r.NextFloat(); }),
              (Floats{7.82636926e-06f, 0.131537795f, 0.75560534f, 0.458650142f, 0.532767236f}));
    EXPECT_EQ(Draws(1, 3, [](SeededRandom& r) { return r.NextDouble(); }),
              (Doubles{7.8263692630700481e-06, 0.1315377882044183, 0.75560532254688939}));
    // Draws below one half give 1 and the others -1: the third NextDouble is about 0.76, hence the
    // first -1.
    EXPECT_EQ(Draws(1, 8, [](SeededRandom& r) { return r.sign(); }), (Ints{1, 1, -1, 1, -1, 1, 1, -1}));
    // Whole ranges use the remainder: 16807 modulo 10 is 7 and 282475249 modulo 10 is 9. Swapped
    // bounds have to give the same numbers.
    for (const auto& [a, b] : {std::pair{0, 10}, {10, 0}}) {
        EXPECT_EQ(Draws(1, 8, [&](SeededRandom& r) { return r.Range(a, b); }), (Ints{7, 9, 3, 8, 0, 2, 4, 8}));
    }
    for (const auto& [a, b] : {std::pair{-1.0f, 1.0f}, {1.0f, -1.0f}}) {
        EXPECT_EQ(Draws(1, 3, [&](SeededRandom& r) { return r.Range(a, b); }),
                  (Floats{-0.999984324f, -0.73692441f, 0.51121068f}));
    }
    EXPECT_EQ(Draws(1, 3, [](SeededRandom& r) { return r.NextNormal(); }),
              (Floats{0.910660744f, 0.409559786f, 0.527185559f}));
    // The normal draw is scaled and then cut, not rounded: 0.5271 of 100 is 52.
    EXPECT_EQ(Draws(1, 3, [](SeededRandom& r) { return r.NormalRange(0, 100); }), (Ints{91, 40, 52}));
}

TEST(SeededRandom, TheLargestStateReachesTheUpperEnd) {
    // 739806647 * 16807 leaves 2147483646, the largest possible state. NextDouble divides by that
    // same number, so its upper end of 1 is included and code that scales it to an index must
    // allow for that.
    const auto first = [](auto draw) { return Draws(739806647, 1, draw)[0]; };
    EXPECT_EQ(first([](SeededRandom& r) { return r.NextDouble(); }), 1.0);
    EXPECT_EQ(first([](SeededRandom& r) { return r.NextFloat(); }), 1.0f);
    EXPECT_EQ(first([](SeededRandom& r) { return r.sign(); }), -1);
    EXPECT_EQ(first([](SeededRandom& r) { return r.Range(2.0f, 3.0f); }), 3.0f);
    // A whole range leaves its upper bound out: 2147483646 modulo 10 is 6.
    EXPECT_EQ(first([](SeededRandom& r) { return r.Range(0, 10); }), 6);
}

TEST(SeededRandom, OnlyEqualWholeBoundsTakeNoDraw) {
    SeededRandom random(1);
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(random.UseCount(), 0);
    EXPECT_EQ(random.CurrentSeed(), 1);
    // Equal float bounds do take a draw, so replacing this with an early return would shift all
    // later numbers of the sequence.
    EXPECT_EQ(random.Range(5.0f, 5.0f), 5.0f);
    EXPECT_EQ(random.UseCount(), 1);
    random.Range(INT32_MIN, INT32_MAX);  // wider than an int: must not overflow
    random.SetSeed(4294967295u);         // unsigned seeds are taken as they are: this is 1 more than twice the modulus
    // Setting a seed also starts the count again.
    EXPECT_EQ(random.UseCount(), 0);
    EXPECT_EQ(random.Next(), 16807);
}

TEST(SeededRandom, TheSmallestSeedsDrawInRangeToo) {
    // The magnitude of each minimum does not fit the type it belongs to, so dropping the sign
    // needs care here. A state of 0 would stay 0 for good, as it is only multiplied.
    for (std::int64_t seed : {std::int64_t{INT32_MIN}, INT64_MIN}) EXPECT_GT(SeededRandom(seed).Next(), 0);
}

}  // namespace
}  // namespace util
