#pragma once

#include <malloc.h>

#include <ctime>

namespace bench {

// CPU time of the whole process, so that other programs hardly count.
inline double Milliseconds() { return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

inline double HeapBytes() {
    const struct mallinfo2 heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

}  // namespace bench
