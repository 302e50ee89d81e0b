#pragma once

#include <cstddef>
#include <ctime>

// For one source file of a program: it replaces malloc with one that counts.
namespace bench {

inline long allocations = 0;
inline void (*onAllocation)() = nullptr;

// CPU time, so that other programs hardly count.
inline double Milliseconds() { return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

struct Cost {
    double milliseconds = 0;
    long allocations = 0;

    template <class Work>
    void Add(Work&& work) {
        const long allocationsBefore = bench::allocations;
        const double before = Milliseconds();
        work();
        milliseconds += Milliseconds() - before;
        allocations += bench::allocations - allocationsBefore;
    }
};

}  // namespace bench

extern "C" void* __libc_malloc(std::size_t);
extern "C" void* malloc(std::size_t size) {
    ++bench::allocations;
    if (bench::onAllocation) bench::onAllocation();
    return __libc_malloc(size);
}
