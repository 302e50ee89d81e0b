/*
 * Two hoards take and return blocks of random size, one on a second thread, and a mark in each
 * block shows whether another block wrote over it. Take fills a block with its mark and
 * ReturnAllBut checks the mark before giving the block back. A last test compares the heap in use
 * before and after everything is returned.
 */
#include "util/Blocks.h"

#include <malloc.h>

#include <algorithm>
#include <cstdint>
#include <random>
#include <span>
#include <thread>

#include <gtest/gtest.h>

namespace util {
namespace {

// Each is filled with a mark of its own, which no other must touch.
class Hoard {
public:
    explicit Hoard(unsigned seed) : random_(seed) {}

    void Take(int count) {
        for (int i = 0; i < count; ++i) {
            const std::size_t size = 1 + random_() % 1100;  // some are too large for a slab
            const std::span bytes(static_cast<std::uint8_t*>(TakeBlock(size)), size);
            EXPECT_EQ(reinterpret_cast<std::uintptr_t>(bytes.data()) % alignof(std::max_align_t), 0u);
            held_.push_back({bytes, static_cast<std::uint8_t>(random_())});
            std::ranges::fill(bytes, held_.back().mark);
        }
    }

    void ReturnAllBut(std::size_t count) {
        std::ranges::shuffle(held_, random_);
        // A damaged block ends the call here, because ASSERT returns from the function, and the
        // blocks not yet reached stay held.
        for (; held_.size() > count; held_.pop_back()) {
            const auto [bytes, mark] = held_.back();
            ASSERT_EQ(std::ranges::count(bytes, mark), std::ssize(bytes));
            ReturnBlock(bytes.data(), bytes.size());
        }
    }

private:
    struct Held {
        std::span<std::uint8_t> bytes;
        std::uint8_t mark;
    };
    std::mt19937 random_;
    std::vector<Held> held_;
};

TEST(Blocks, KeepTheirContentWhileOthersComeAndGoOnAnyThread) {
    const auto churn = [](Hoard& hoard) {
        for (int round = 0; round < 10; ++round) {
            hoard.Take(3000);
            hoard.ReturnAllBut(500);
        }
    };
    Hoard own(1), others(2);
    std::thread other(churn, std::ref(others));
    churn(own);
    other.join();
    // After the join this thread alone touches both hoards, and it returns blocks that the other
    // thread took.
    own.ReturnAllBut(0);
    others.ReturnAllBut(0);
}

TEST(Blocks, GoBackToTheHeapButForOneSlabOfEachSize) {
    const std::size_t before = mallinfo2().uordblks;
    {
        // The hoard dies before the heap is read again, so its own vector isn't counted.
        Hoard hoard(3);
        hoard.Take(20'000);  // 11 MB
        hoard.ReturnAllBut(0);
    }
    EXPECT_LT(mallinfo2().uordblks, before + 1'500'000);  // 64 sizes of 16 KB
}

}  // namespace
}  // namespace util
