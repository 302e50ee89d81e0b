#include "designer/Slips.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <tuple>
#include <utility>
#include <vector>

#include "util/TextFormat.h"

namespace designer {
namespace {

// Letters to add, drop, replace or swap with their neighbour.
int Slips(std::string_view a, std::string_view b) {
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
    return (haveDigits || a == b) && withoutDigits(a) == withoutDigits(b);
}

// "SlowQuorbsZone" as "slow", "quorb" and "zone".
std::vector<std::string> WordsOf(std::string_view name) {
    std::vector<std::string> words;
    for (const unsigned char letter : name) {
        if (words.empty() || std::isupper(letter)) words.emplace_back();
        words.back() += static_cast<char>(std::tolower(letter));
    }
    for (std::string& word : words)
        if (word.size() > 3 && word.ends_with('s')) word.pop_back();
    return words;
}

// What others call it.
constexpr std::pair<std::string_view, std::string_view> kSynonyms[] = {
    {"aura", "zone"},         {"aura", "support"},    {"buff", "support"}, {"boost", "support"}, {"income", "cash"},
    {"money", "cash"},        {"gold", "cash"},       {"spawn", "create"}, {"death", "expire"},  {"exhaust", "expire"},
    {"follow", "travel"},     {"move", "travel"},     {"fly", "travel"},   {"speed", "rate"},    {"enemy", "quorb"},
    {"ricochet", "retarget"}, {"bounce", "retarget"},
};

}  // namespace

bool IsSlip(std::string_view word, std::string_view name) {
    constexpr std::size_t kShortest = 4;
    const bool areOfOneLength = word.size() <= name.size() + 1 && name.size() <= word.size() + 1;
    return name.size() >= kShortest && areOfOneLength && BeginAlike(word, name) && !DifferOnlyInDigits(word, name) &&
           Slips(word, name) == 1;
}

Guess Nearest(std::string_view word, const Names& names, bool mayBeCutShort) {
    constexpr std::size_t kShortest = 3;
    Guess best{.slips = MostSlips(word.size()) + 1};
    if (word.size() < kShortest) return {};
    const auto own = names.find(word);
    int most = own == names.end() ? 0 : own->second - 1;
    for (const auto& [name, count] : names) {
        const int difference = std::abs(static_cast<int>(name.size()) - static_cast<int>(word.size()));
        if (difference > best.slips || !BeginAlike(name, word) || DifferOnlyInDigits(name, word)) continue;
        const int slips = util::IsSameIgnoringCase(word, name)      ? 0
                          : mayBeCutShort && name.starts_with(word) ? 1
                                                                    : Slips(word, name);
        if (slips > MostSlips(word.size()) || slips > best.slips || (slips == best.slips && count <= most)) continue;
        best = {name, slips};
        most = count;
    }
    return best.name.empty() ? Guess() : best;
}

std::string Ask(std::string_view name) { return name.empty() ? "" : fmt::format(": did you mean '{}'?", name); }

Kin FindKin(std::string_view guess, const Names& names) {
    constexpr std::size_t kMost = 3;
    struct Likely {
        std::string_view name;
        int count = 0;
        std::vector<std::string> words;
        int shared = 0;      // words that it has of the guess
        int rarest = 99999;  // names with one of these: "stun" says more than "quorb"
        std::string word;    // that one
        int Others() const { return static_cast<int>(words.size()) - shared; }
        auto Order() const { return std::tuple(-shared, Others(), rarest, -count); }
    };
    std::vector<Likely> all;
    for (const auto& [name, count] : names) all.push_back({.name = name, .count = count, .words = WordsOf(name)});
    for (const std::string& word : WordsOf(guess)) {
        const auto find = [&](const Likely& one) {
            return std::ranges::find_if(one.words, [&](const std::string& own) {
                return own == word ||
                       std::ranges::count(kSynonyms, std::pair<std::string_view, std::string_view>(word, own));
            });
        };
        const auto hasIt = [&](const Likely& one) { return find(one) != one.words.end(); };
        const int uses = static_cast<int>(std::ranges::count_if(all, hasIt));
        for (Likely& one : all) {
            if (!hasIt(one)) continue;
            ++one.shared;
            if (uses < one.rarest) one.rarest = uses, one.word = *find(one);
        }
    }
    std::ranges::stable_sort(all, {}, &Likely::Order);
    Kin kin;
    // "CreateTower" for "CreateTowerOnExpire"
    for (const Likely& one : all)
        if (one.Others() == 0 && one.shared > 1 && one.shared < all[0].shared && kin.names.size() + 1 < kMost)
            kin.names.push_back(one.name);
    for (const Likely& one : all) {
        if (one.shared == 0 || one.shared < all[0].shared || one.Others() > all[0].Others() + 1) break;
        if (one.shared == 1 && one.rarest > all[0].rarest) continue;
        if (kin.names.size() == kMost) kin.word = all[0].word;
        else kin.names.push_back(one.name);
    }
    return kin;
}

}  // namespace designer
