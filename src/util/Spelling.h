#pragma once

#include <map>
#include <string>
#include <string_view>

// What was meant by a name that does not exist.
namespace util {

// A letter too many, too few, wrong or in its neighbour's place.
bool IsSlip(std::string_view word, std::string_view name);

using Names = std::map<std::string, int, std::less<>>;  // with how often they are written

struct Guess {
    std::string_view name;  // empty if none is near
    int slips = 99;
};
// Of equally near names the one that is written most.
Guess Nearest(std::string_view word, const Names& names, bool mayBeCutShort = false);

std::string Ask(std::string_view name);  // ": did you mean 'rate'?"; nothing for no name

}  // namespace util
