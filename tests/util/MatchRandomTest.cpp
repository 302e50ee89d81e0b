/*
 * Random numbers are pinned down to the last bit for fixed seeds, since equal seeds must give
 * equal sequences. The other tests check how many draws each call uses up, the range of the
 * results, and that a copy continues from the same state.
 */
#include "util/MatchRandom.h"

#include <gtest/gtest.h>

namespace util {
namespace {

// Peers of different builds meet in one match: these numbers never change.
TEST(MatchRandom, FirstDrawsOfASeed) {
    const struct {
        std::int32_t seed;
        double draws[3];
    } cases[] = {
        {1, {0.24866858415709278, 0.11074397718102856, 0.46701067987224587}},
        {-1, {0.24866858415709278, 0.11074397718102856, 0.46701067987224587}},
        {0, {0.72624326996795985, 0.81732535959096875, 0.76802268939466345}},
        {17865, {0.85448125882748571, 0.74092860600954324, 0.18847257140487086}},
    };
    for (const auto& [seed, draws] : cases) {
        MatchRandom random(seed);
        // The comparison is exact, without a tolerance. The sign of the seed has no effect, as the
        // rows for 1 and -1 show.
        for (double expected : draws) EXPECT_EQ(random.NextDouble(), expected) << "seed " << seed;
    }
}

TEST(MatchRandom, EveryCallTakesOneDraw) {
    MatchRandom reference(17865);
    for (int i = 0; i < 5; ++i) reference.Next();

    MatchRandom random(17865);
    random.Next();
    random.Next(1);
    EXPECT_EQ(random.Next(10, 110), 28);  // third draw: 0.188... x 100 + 10
    // A range with a single possible result still uses up a draw; otherwise the states would
    // differ at the end.
    EXPECT_EQ(random.Next(7, 7), 7);
    random.NextDouble();
    EXPECT_EQ(random.GetState(), reference.GetState());
}

TEST(MatchRandom, StaysInRangeForExtremeSeedsAndBounds) {
    // INT32_MIN has no positive counterpart in 32 bits, so dropping its sign is a special case.
    for (std::int32_t seed : {INT32_MIN, INT32_MAX, 161803398, 161803399, 2000000000}) {
        MatchRandom random(seed);
        for (int i = 0; i < 2000; ++i) {
            const std::int32_t draw = random.Next();
            ASSERT_TRUE(draw >= 0 && draw < INT32_MAX) << "seed " << seed << ", draw " << i;
        }
    }
    MatchRandom random(5);
    bool above = false, below = false;
    // The distance between these bounds doesn't fit into 32 signed bits, so results of both signs
    // show that it didn't overflow.
    for (int i = 0; i < 100; ++i) (random.Next(INT32_MIN, INT32_MAX) < 0 ? below : above) = true;
    EXPECT_TRUE(above && below);
}

TEST(MatchRandom, ACopyGoesOnAlike) {
    MatchRandom random(3);
    random.Next();
    MatchRandom copy = random;
    EXPECT_EQ(random.Next(), copy.Next());
    EXPECT_EQ(random.GetState(), copy.GetState());
}

}  // namespace
}  // namespace util
