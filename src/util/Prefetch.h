#pragma once

#include <cstddef>

namespace util {

// Asks for memory that will be read in a moment. Going through thousands of scattered objects is mostly waiting for
// them; asked for together, they come in the time of one. Any address will do, also null.
inline void Prefetch(const void* memory, std::size_t bytes) {
    constexpr std::size_t kCacheLine = 64;
    const auto first = reinterpret_cast<std::size_t>(memory);
    for (std::size_t offset = 0; offset < bytes + kCacheLine / 2; offset += kCacheLine) {
        __builtin_prefetch(reinterpret_cast<const void*>(first + offset));
    }
}

template <class T>
void Prefetch(const T* object) {
    Prefetch(object, sizeof(T));
}

}  // namespace util
