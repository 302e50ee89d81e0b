#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <utility>
#include <vector>

#include "util/SizedList.h"

namespace simulation {

// Storage for a list that is short in most lives of an object and very long in a few. If each object kept its own, one
// after the other would outgrow it for as long as the match lasts; passed around, there is soon enough of every size.
// For a std::vector or a SizedList.
template <class List>
class ListPool {
public:
    // Before adding. The items stay as they are.
    void MakeRoom(List& list, int more) {
        const int needed = Count(list) + more;
        if (needed > Capacity(list)) Exchange(list, static_cast<unsigned>(std::max(needed, kSmallest)));
    }

    // Leaves it empty and without storage.
    void Return(List& list) {
        Clear(list);
        if (Capacity(list) < kSmallest) return;
        Size& size = sizes_[std::bit_width(static_cast<unsigned>(Capacity(list))) - 1];
        size.spare.push_back(std::move(list));
    }

private:
    static constexpr int kSmallest = 8;
    static constexpr bool kIsVector = requires(List list) { list.capacity(); };

    struct Size {
        std::vector<List> spare;
        int made = 0;
    };

    void Exchange(List& list, unsigned needed) {
        Size& size = sizes_[std::bit_width(needed - 1)];
        if (size.spare.empty()) Restock(size, static_cast<int>(std::bit_ceil(needed)));
        List larger = std::move(size.spare.back());
        size.spare.pop_back();
        larger = list;
        Return(list);
        list = std::move(larger);
    }

    // Twice as many as before, so that a new record is rare.
    static void Restock(Size& size, int capacity) {
        const int count = std::max(size.made, 4);
        size.made += count;
        size.spare.reserve(static_cast<std::size_t>(size.made));
        for (int i = 0; i < count; ++i) {
            if constexpr (kIsVector) size.spare.emplace_back().reserve(static_cast<std::size_t>(capacity));
            else size.spare.emplace_back().Reserve(capacity);
        }
    }

    static int Count(const List& list) {
        if constexpr (kIsVector) return static_cast<int>(list.size());
        else return list.Count();
    }
    static int Capacity(const List& list) {
        if constexpr (kIsVector) return static_cast<int>(list.capacity());
        else return list.Capacity();
    }
    static void Clear(List& list) {
        if constexpr (kIsVector) list.clear();
        else list.Clear();
    }

    std::array<Size, 32> sizes_;  // by the power of two of their capacity
};

}  // namespace simulation
