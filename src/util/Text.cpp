/*
 * Keeps one shared entry for each distinct text, which lets Text compare by pointer. Intern hashes
 * the characters, probes the table under a lock and, if allowed, adds an entry whose characters
 * follow it directly in memory. Known looks up without adding, while operator+ joins two parts and
 * interns the result.
 */
#include "util/Text.h"

#include <cstring>
#include <memory>
#include <mutex>
#include <vector>

namespace util {
namespace {

// FNV-1a in 32 bits. The bytes are taken as unsigned, so the result doesn't depend on whether char
// is signed.
std::uint32_t HashOf(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (unsigned char c : text) hash = (hash ^ c) * 16777619u;
    return hash;
}

}  // namespace

const Text::Entry* Text::Intern(std::string_view text, bool mayMake) {
    // One open-addressing table over entries in large blocks. The game-data load interns on its worker thread while the
    // main thread goes on, hence the lock.
    struct Pool {
        std::mutex mutex;
        std::vector<Entry*> slots = std::vector<Entry*>(1 << 14);
        std::size_t count = 0;
        std::vector<std::unique_ptr<char[]>> blocks;
        char* next = nullptr;
        std::size_t left = 0;

        // Sizes are rounded up to 8, which keeps the next entry aligned: "abc" needs 8 + 3 + 1 =
        // 12 bytes and takes 16. What is left of a block is given up when a new one starts.
        char* Allocate(std::size_t size) {
            size = (size + 7) & ~std::size_t(7);
            if (size > left) {
                left = size > 65536 ? size : 65536;
                blocks.push_back(std::make_unique<char[]>(left));
                next = blocks.back().get();
            }
            char* memory = next;
            next += size;
            left -= size;
            return memory;
        }
        // Only the pointers move to the new table; the entries stay put, so existing Texts remain
        // valid. The size stays a power of two, as the masks need.
        void Grow() {
            std::vector<Entry*> larger(slots.size() * 2);
            for (Entry* entry : slots) {
                if (!entry) continue;
                std::size_t i = entry->hash & (larger.size() - 1);
                while (larger[i]) i = (i + 1) & (larger.size() - 1);
                larger[i] = entry;
            }
            slots.swap(larger);
        }
    };
    static Pool& pool = *new Pool;  // never destroyed: texts in static objects outlive every other

    const std::uint32_t hash = HashOf(text);
    // Search and insertion share one lock. Otherwise two threads could each make an entry for the
    // same text, and equal Texts would differ.
    std::lock_guard lock(pool.mutex);
    std::size_t i = hash & (pool.slots.size() - 1);
    for (; Entry* entry = pool.slots[i]; i = (i + 1) & (pool.slots.size() - 1)) {
        if (entry->hash == hash && std::string_view(entry->Characters(), entry->size) == text) return entry;
    }
    if (!mayMake) return nullptr;
    char* memory = pool.Allocate(sizeof(Entry) + text.size() + 1);
    Entry* entry = new (memory) Entry{static_cast<std::uint32_t>(text.size()), hash};
    char* characters = memory + sizeof(Entry);
    if (!text.empty()) std::memcpy(characters, text.data(), text.size());
    characters[text.size()] = 0;
    pool.slots[i] = entry;
    // At most half of the slots stay filled, so a search always meets an empty one and ends. The
    // first growth comes with entry 8193 of 16384 slots.
    if (++pool.count * 2 > pool.slots.size()) pool.Grow();
    return entry;
}

Text Text::Known(std::string_view text) {
    Text known;
    known.entry_ = Intern(text, false);
    return known;
}

// Ids are put together in the middle of a tick, where nothing is allocated.
Text operator+(Text a, std::string_view b) {
    char joined[256];
    if (a.Size() + b.size() > sizeof joined) return std::string(a.View()).append(b);
    if (a.Size()) std::memcpy(joined, a.CString(), a.Size());
    if (!b.empty()) std::memcpy(joined + a.Size(), b.data(), b.size());
    return std::string_view(joined, a.Size() + b.size());
}

}  // namespace util
