#pragma once

#include <cstddef>
#include <vector>

// Memory for small objects that come by the thousand, also in the middle of a frame: definitions, objects, components.
// Blocks of one size lie side by side in slabs, so that hundreds of them cost one call of the heap, and a slab goes
// back when it is empty. Any thread may take and return them.
namespace util {

// Aligned as by `new`. What is too large for a slab comes from the heap.
void* TakeBlock(std::size_t size);
void ReturnBlock(void* block, std::size_t size) noexcept;  // with the size that was asked for; null with 0

// A base that makes `new` and `delete` use blocks. A class with subclasses needs a virtual destructor for it.
struct InBlocks {
    static void* operator new(std::size_t size) { return TakeBlock(size); }
    static void operator delete(void* block, std::size_t size) noexcept { ReturnBlock(block, size); }
};

template <class T>
struct BlockAllocator {
    using value_type = T;

    BlockAllocator() = default;
    template <class U>
    BlockAllocator(const BlockAllocator<U>&) {}

    T* allocate(std::size_t count) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        return static_cast<T*>(TakeBlock(count * sizeof(T)));
    }
    void deallocate(T* items, std::size_t count) noexcept { ReturnBlock(items, count * sizeof(T)); }
    friend bool operator==(BlockAllocator, BlockAllocator) { return true; }
};

// For the short lists that each such object has.
template <class T>
using BlockVector = std::vector<T, BlockAllocator<T>>;

}  // namespace util
