/*
 * Serves sizes from 1 to 1024 bytes out of slabs and passes the rest to the heap. TakeBlock rounds
 * the size up to whole steps and picks the shelf for it, which pops a block off its first slab
 * with room and makes a slab if there is none. ReturnBlock must get the same size to reach the
 * same shelf, where the address of the block alone leads to its slab. Each shelf has its own
 * mutex, so different sizes do not wait for each other.
 */
#include "util/Blocks.h"

#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

#ifndef __has_feature
#define __has_feature(name) 0
#endif

namespace util {
namespace {

constexpr std::size_t kStep = alignof(std::max_align_t);
constexpr std::size_t kLargestBlock = 1024;
constexpr std::size_t kSlabAlignment = 16384;
constexpr std::size_t kSlabSize = kSlabAlignment - kStep;  // with the heap's own header one follows the other

bool FitsInSlab([[maybe_unused]] std::size_t size) {
#if defined(__SANITIZE_ADDRESS__) || __has_feature(address_sanitizer)
    return false;  // the sanitizer watches only what it hands out itself
#else
    return size > 0 && size <= kLargestBlock;
#endif
}

// Its blocks lie behind it.
struct alignas(kStep) Slab {
    struct Free {
        Free* next;
    };

    static Slab& Make(std::size_t blockSize) {
        void* memory = nullptr;
        if (posix_memalign(&memory, kSlabAlignment, kSlabSize) != 0) throw std::bad_alloc();
        Slab& slab = *new (memory) Slab;
        char* const blocks = reinterpret_cast<char*>(&slab + 1);
        // Runs from the last block to the first, so that a new slab hands them out by ascending
        // address.
        for (std::size_t i = (kSlabSize - sizeof(Slab)) / blockSize; i-- > 0;)
            slab.firstFree = new (blocks + i * blockSize) Free{slab.firstFree};
        return slab;
    }
    // A slab is shorter than its alignment, a power of two, so clearing the low bits of a block's
    // address gives the start of its slab.
    static Slab& Of(void* block) {
        return *reinterpret_cast<Slab*>(reinterpret_cast<std::uintptr_t>(block) & ~(kSlabAlignment - 1));
    }

    Free* firstFree = nullptr;
    Slab *previous = nullptr, *next = nullptr;  // among those with room
    int taken = 0;
};

// The slabs of one size of block.
class Shelf {
public:
    void* Take(std::size_t blockSize) {
        const std::lock_guard lock(mutex_);
        if (!withRoom_) List(Slab::Make(blockSize));
        Slab& slab = *withRoom_;
        void* const block = std::exchange(slab.firstFree, slab.firstFree->next);
        ++slab.taken;
        // A full slab is on no list until Return finds it through one of its blocks.
        if (!slab.firstFree) Unlist(slab);
        return block;
    }

    void Return(void* block) {
        const std::lock_guard lock(mutex_);
        Slab& slab = Slab::Of(block);
        // Without a free block the slab was full and unlisted. This must be asked before the block
        // is pushed.
        if (!slab.firstFree) List(slab);
        slab.firstFree = new (block) Slab::Free{slab.firstFree};
        // The last one stays, or one block that comes and goes would make a slab each time.
        if (--slab.taken > 0 || (!slab.previous && !slab.next)) return;
        Unlist(slab);
        std::free(&slab);
    }

private:
    void List(Slab& slab) {
        slab.previous = nullptr;
        slab.next = std::exchange(withRoom_, &slab);
        if (slab.next) slab.next->previous = &slab;
    }
    void Unlist(Slab& slab) {
        (slab.previous ? slab.previous->next : withRoom_) = slab.next;
        if (slab.next) slab.next->previous = slab.previous;
    }

    std::mutex mutex_;
    Slab* withRoom_ = nullptr;
};

// Initialized at compile time, so constructors of globals elsewhere can already take blocks.
constinit Shelf shelves[kLargestBlock / kStep];

// With steps of 16 bytes, 40 bytes make 3 steps: shelf 2, with blocks of 48.
std::size_t StepsOf(std::size_t size) { return (size + kStep - 1) / kStep; }

}  // namespace

void* TakeBlock(std::size_t size) {
    if (!FitsInSlab(size)) return ::operator new(size);
    return shelves[StepsOf(size) - 1].Take(StepsOf(size) * kStep);
}

void ReturnBlock(void* block, std::size_t size) noexcept {
    if (!FitsInSlab(size)) return ::operator delete(block);
    shelves[StepsOf(size) - 1].Return(block);
}

}  // namespace util
