/*
 * Judges whether a name was misspelled and which known name comes nearest. IsSlip compares two
 * names; Nearest goes through a whole table and keeps the best candidate. Both check length, first
 * letter and digits before Slips does the costlier counting, and Ask words the chosen name as a
 * question.
 */
#include "util/Spelling.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <utility>
#include <vector>

#include "util/TextFormat.h"

namespace util {
namespace {

// Letters to add, drop, replace or swap with their neighbour.
int Slips(std::string_view a, std::string_view b) {
    // Three rows of the edit-distance table are enough: previous is the row above, before the one
    // above that, which a swap needs. "rtae" against "rate" costs 1 that way instead of 2.
    std::vector<int> previous(b.size() + 1), before, row(b.size() + 1);
    for (std::size_t j = 0; j <= b.size(); ++j) previous[j] = static_cast<int>(j);
    for (std::size_t i = 1; i <= a.size(); ++i) {
        row[0] = static_cast<int>(i);
        for (std::size_t j = 1; j <= b.size(); ++j) {
            row[j] = std::min({previous[j] + 1, row[j - 1] + 1, previous[j - 1] + (a[i - 1] != b[j - 1])});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                row[j] = std::min(row[j], before[j - 2] + 1);
        }
        before = std::exchange(previous, row);
    }
    return previous.back();
}

int MostSlips(std::size_t length) { return length < 7 ? 1 : 2; }

// A slip seldom hits the first letter.
bool BeginAlike(std::string_view a, std::string_view b) {
    // b must not be empty; IsSlip and Nearest see to that first. The casts are needed because
    // tolower does not take negative char values.
    return !a.empty() &&
           std::tolower(static_cast<unsigned char>(a[0])) == std::tolower(static_cast<unsigned char>(b[0]));
}

// "Rank 6" is no slip for "Rank 5", nor a word for itself. But a blank is one.
bool DifferOnlyInDigits(std::string_view a, std::string_view b) {
    const auto withoutDigits = [](std::string_view text) {
        std::string letters(text);
        std::erase_if(letters, [](char letter) { return letter == ' ' || (letter >= '0' && letter <= '9'); });
        return letters;
    };
    constexpr const char* kDigits = "0123456789";
    const bool haveDigits = a.find_first_of(kDigits) != a.npos || b.find_first_of(kDigits) != b.npos;
    // Without digits only identical texts count, so "fire rate" against "firerate" can still be a
    // slip. With digits, "Rank5" and "Rank 5" match, since blanks are dropped too.
    return (haveDigits || a == b) && withoutDigits(a) == withoutDigits(b);
}

}  // namespace

bool IsSlip(std::string_view word, std::string_view name) {
    constexpr std::size_t kShortest = 4;
    const bool areOfOneLength = word.size() <= name.size() + 1 && name.size() <= word.size() + 1;
    // Slips minds case, so "Rate" is one slip from "rate"; identical words have none and fail.
    return name.size() >= kShortest && areOfOneLength && BeginAlike(word, name) && !DifferOnlyInDigits(word, name) &&
           Slips(word, name) == 1;
}

Guess Nearest(std::string_view word, const Names& names, bool mayBeCutShort) {
    constexpr std::size_t kShortest = 3;
    // One more than is allowed, so the first acceptable candidate gets in.
    Guess best{.slips = MostSlips(word.size()) + 1};
    if (word.size() < kShortest) return {};
    const auto own = names.find(word);
    int most = own == names.end() ? 0 : own->second - 1;
    for (const auto& [name, count] : names) {
        const int difference = std::abs(static_cast<int>(name.size()) - static_cast<int>(word.size()));
        if (difference > best.slips || !BeginAlike(name, word) || DifferOnlyInDigits(name, word)) continue;
        // With mayBeCutShort, "rat" is one slip from "ratio" instead of two, which keeps it within
        // the limit for short words.
        const int slips = IsSameIgnoringCase(word, name)            ? 0
                          : mayBeCutShort && name.starts_with(word) ? 1
                                                                    : Slips(word, name);
        // On a tie only a higher count replaces the best; among equal counts the first in map
        // order stays.
        if (slips > MostSlips(word.size()) || slips > best.slips || (slips == best.slips && count <= most)) continue;
        // The view points at the key in names, so the Guess must not outlive that entry.
        best = {name, slips};
        most = count;
    }
    return best.name.empty() ? Guess() : best;
}

std::string Ask(std::string_view name) { return name.empty() ? "" : fmt::format(": did you mean '{}'?", name); }

}  // namespace util
