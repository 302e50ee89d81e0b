/*
 * Measures work in CPU time and heap requests. The allocation functions here bump one shared
 * counter and hand the request on to glibc, and a Cost takes the difference of counter and clock
 * around the work it is given, so its sums can grow over several calls.
 */
#pragma once

#include <cerrno>
#include <cstddef>

#include "Gauges.h"

// For one source file of a program: it replaces malloc and its aligned forms with ones that count.
namespace bench {

inline long allocations = 0;
inline void (*onAllocation)() = nullptr;

inline void CountAllocation() {
    ++allocations;
    // This runs inside malloc, so a hook must not allocate, or it would enter itself again.
    if (onAllocation) onAllocation();
}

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
    bench::CountAllocation();
    return __libc_malloc(size);
}

extern "C" void* __libc_memalign(std::size_t, std::size_t);
extern "C" void* aligned_alloc(std::size_t alignment, std::size_t size) {
    bench::CountAllocation();
    return __libc_memalign(alignment, size);
}
extern "C" int posix_memalign(void** memory, std::size_t alignment, std::size_t size) {
    *memory = aligned_alloc(alignment, size);
    return *memory ? 0 : ENOMEM;
}
