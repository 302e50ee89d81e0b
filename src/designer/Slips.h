#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace designer {

// A letter too many, too few, wrong or in its neighbour's place.
bool IsSlip(std::string_view word, std::string_view name);

using Names = std::map<std::string, int, std::less<>>;  // with how often they are written

template <class Key>
Key MostFrequent(const std::map<Key, int>& counts) {
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? Key() : most->first;
}

struct Guess {
    std::string_view name;  // empty if none is near
    int slips = 99;
};
// Of equally near names the one that is written most.
Guess Nearest(std::string_view word, const Names& names, bool mayBeCutShort = false);

std::string Ask(std::string_view name);  // ": did you mean 'rate'?"; nothing for no name

// What a guess may stand for: "CashPerRound" has most of the words of "PerRoundCashBonusTower".
struct Kin {
    std::vector<std::string_view> names;  // those that fit equally well, at most three
    std::string word;                     // one that they have, if there are more
};
Kin FindKin(std::string_view guess, const Names& names);

}  // namespace designer
