#pragma once

#include <algorithm>
#include <climits>
#include <cstring>
#include <random>

#include "util/Environment.h"

namespace coop {

// For the long run under the sanitizers: DAMAGED_INPUTS=1000000, for each test with "Damaged" in its name.
inline int CountOfDamagedInputs(int usual) { return NumberFromEnvironment("DAMAGED_INPUTS", usual); }

// With a byte changed, a number at its limit, or a piece missing or twice; now and then several of these.
template <class Bytes>
Bytes Damaged(Bytes bytes, std::minstd_rand& random) {
    constexpr int kNumbers[] = {0, 1, 2, 5, -1, 32'768, INT_MAX, INT_MIN, 0x7f7fffff, 0x7fc00000};  // two are floats
    do {
        if (bytes.empty()) break;
        const std::size_t at = random() % bytes.size(), left = bytes.size() - at;
        const Bytes piece(bytes.begin() + at, bytes.begin() + at + 1 + random() % left);
        switch (random() % 6) {
            case 0: bytes.erase(bytes.begin() + at, bytes.begin() + at + piece.size()); break;
            case 1: bytes.insert(bytes.begin() + at, piece.begin(), piece.end()); break;
            case 2: bytes[at] ^= 1 << random() % 8; break;
            case 3: bytes[at] = random() % 256; break;
            default: std::memcpy(&bytes[at], &kNumbers[random() % std::size(kNumbers)], std::min(left, sizeof(int)));
        }
    } while (random() % 3 == 0);
    return bytes;
}

}  // namespace coop
