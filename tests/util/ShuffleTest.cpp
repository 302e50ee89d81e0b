/*
 * Fixes the orders that seeded shuffling gives and the number of draws it takes. Both matter to
 * callers who share one generator or rely on a seed to repeat an order.
 */
#include "util/Shuffle.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace util {
namespace {

std::vector<int> Numbers(int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

TEST(Shuffle, KnownOrdersOfASeed) {
    std::vector<int> five = Numbers(5), ten = Numbers(10);
    EXPECT_EQ(ShuffleSeeded(five, 1), (std::vector{1, 4, 3, 2, 0}));
    EXPECT_EQ(ShuffleSeeded(ten, -1), (std::vector{0, 6, 4, 9, 2, 5, 8, 7, 1, 3}));
}

TEST(Shuffle, ADrawOfOneTakesTheLastPosition) {
    std::vector<int> numbers = Numbers(3);
    // Scaled by the length, a draw of 1 would point one past the last element, so it has to be
    // held inside the list.
    ShuffleSeeded(numbers, 739806647);  // its first NextDouble is exactly 1
    std::sort(numbers.begin(), numbers.end());
    EXPECT_EQ(numbers, Numbers(3));
}

TEST(Shuffle, TakesOneDrawForEachPosition) {
    SeededRandom random(1);
    std::vector<int> none, one = {7};
    Shuffle(none, random);
    EXPECT_EQ(random.UseCount(), 0);
    // A single element cannot move but still costs a draw. Skipping it would change whatever is
    // drawn next from the same generator.
    Shuffle(one, random);
    EXPECT_EQ(random.UseCount(), 1);
}

}  // namespace
}  // namespace util
