/*
 * Finds the names that share words with a guess, where comparing letters wouldn't help. Names and
 * guess are cut into lower-case words, each word of the guess raises the score of the names that
 * have it or a synonym, and the sorted scores decide which few names are returned.
 */
#include "designer/Slips.h"

#include <algorithm>
#include <cctype>
#include <tuple>
#include <utility>
#include <vector>

namespace designer {
namespace {

// "SlowQuorbsZone" as "slow", "quorb" and "zone".
std::vector<std::string> WordsOf(std::string_view name) {
    std::vector<std::string> words;
    for (const unsigned char letter : name) {
        // Each capital starts a word, and so does the first letter, whatever its case.
        if (words.empty() || std::isupper(letter)) words.emplace_back();
        words.back() += static_cast<char>(std::tolower(letter));
    }
    // Takes off a plural 's' so that both forms match. Words of up to three letters keep theirs:
    // 'gas' stays, 'stings' becomes 'sting'.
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
            // Synonyms work one way, from the guess to the name: 'gold' finds a name with 'cash',
            // but 'cash' doesn't find one with 'gold'.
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
            // Keeps the name's own word and not that of the guess, so after a synonym the result
            // still holds a word that occurs in the names.
            if (uses < one.rarest) one.rarest = uses, one.word = *find(one);
        }
    }
    // More shared words come first, then fewer others, then the rarer word, then the higher count.
    // 'CashPerRound' gives 'PerRoundCashBonusTower' 3 shared words and 2 others, so it sorts by -3
    // and then 2.
    std::ranges::stable_sort(all, {}, &Likely::Order);
    Kin kin;
    // "CreateTower" for "CreateTowerOnExpire"
    for (const Likely& one : all)
        if (one.Others() == 0 && one.shared > 1 && one.shared < all[0].shared && kin.names.size() + 1 < kMost)
            kin.names.push_back(one.name);
    for (const Likely& one : all) {
        // The list is sorted by these same values, so nothing after the first misfit can fit.
        if (one.shared == 0 || one.shared < all[0].shared || one.Others() > all[0].Others() + 1) break;
        if (one.shared == 1 && one.rarest > all[0].rarest) continue;
        // The word is set only when a further name fits and there is no room for it.
        if (kin.names.size() == kMost) kin.word = all[0].word;
        else kin.names.push_back(one.name);
    }
    return kin;
}

}  // namespace designer
