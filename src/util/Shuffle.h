#pragma once

#include <algorithm>
#include <utility>

#include "util/Numbers.h"
#include "util/SeededRandom.h"

namespace util {

// Puts a list in random order and returns it. From the last position to the first, each one is swapped with one out of
// the whole list, not only out of those not yet visited: one draw of NextDouble a position. Stored seeds and peers rely
// on it.
template <class List, class Random>
List& Shuffle(List& list, Random& random) {
    int count;
    if constexpr (requires { list.Count(); }) {
        count = list.Count();
    } else {
        count = static_cast<int>(list.size());
    }
    for (int i = count - 1; i >= 0; --i) {
        // A SeededRandom reaches 1.
        const int j = std::min(TruncToInt(random.NextDouble() * count), count - 1);
        std::swap(list[i], list[j]);
    }
    return list;
}

// The same order for one seed, always; a seed and its negative give the same one.
template <class List>
List& ShuffleSeeded(List& list, std::int32_t seed) {
    SeededRandom random(seed);
    return Shuffle(list, random);
}

}  // namespace util
