#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "util/Spelling.h"

namespace designer {

using util::Ask, util::Guess, util::IsSlip, util::Names, util::Nearest;

template <class Key>
Key MostFrequent(const std::map<Key, int>& counts) {
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? Key() : most->first;
}

// What a guess may stand for: "CashPerRound" has most of the words of "PerRoundCashBonusTower".
struct Kin {
    std::vector<std::string_view> names;  // those that fit equally well, at most three
    std::string word;                     // one that they have, if there are more
};
Kin FindKin(std::string_view guess, const Names& names);

}  // namespace designer
