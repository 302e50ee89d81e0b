#pragma once

#include <utility>

namespace util {

// Sorts in place. `comparison(a, b)` gives 1 or more when a belongs after b, else 0 or less; equal items keep their
// order. `scratch` has room for half of the items; a list that is in order already costs one comparison a pair.
template <class T, class Comparison>
void StableSort(T* items, int count, T* scratch, Comparison& comparison) {
    constexpr int kShort = 12;
    if (count <= kShort) {
        for (int i = 1; i < count; ++i) {
            if (comparison(items[i - 1], items[i]) < 1) continue;
            T item = std::move(items[i]);
            int place = i;
            do {
                items[place] = std::move(items[place - 1]);
                --place;
            } while (place > 0 && comparison(items[place - 1], item) >= 1);
            items[place] = std::move(item);
        }
        return;
    }

    const int half = count / 2;
    StableSort(items, half, scratch, comparison);
    StableSort(items + half, count - half, scratch, comparison);
    if (comparison(items[half - 1], items[half]) < 1) return;

    for (int i = 0; i < half; ++i) scratch[i] = std::move(items[i]);
    int left = 0, right = half, place = 0;
    while (left < half && right < count) {
        items[place++] =
            comparison(scratch[left], items[right]) >= 1 ? std::move(items[right++]) : std::move(scratch[left++]);
    }
    while (left < half) items[place++] = std::move(scratch[left++]);
}

}  // namespace util
