/*
 * Compares the texts of each language with the English ones, in both directions. A key that is
 * missing is told at the English line, as the other table has none for it; a wrong place or a
 * surplus key is told at the line of the language itself.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"

// That each language has all texts, with the same places for values.
namespace designer {
namespace {

// The numbers of its {0} and {1:N0}.
std::set<int> PlacesIn(std::string_view text) {
    // A set, so a translation may change the order of its places or repeat one.
    std::set<int> places;
    // In `{1:N0}` the number runs from after the brace to the colon, which gives 1. A brace that
    // no number follows is passed over, and the search goes on right behind it.
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        if (const auto number = util::ParseNumber<int>(text.substr(at + 1, text.find_first_of(":,}", at) - at - 1)))
            places.insert(*number);
    return places;
}

}  // namespace

void CheckLanguages(Session& session) {
    using player::LocalizationManager;
    const TextTable& english = session.Texts(LocalizationManager::kEnglish);
    for (const Text language : LocalizationManager::languageCodes) {
        const TextTable& table = session.Texts(language);
        // A language without any texts is left alone; else each English key would be a fault.
        if (table.empty()) continue;
        for (const auto& [key, original] : english) {
            const auto translated = table.find(key);
            if (translated == table.end())
                session.faults.Refuse(original.place, fmt::format("'{}' is not in {}", key, language.View()));
            else if (PlacesIn(translated->second.value) != PlacesIn(original.value))
                session.faults.Refuse(translated->second.place,
                                      fmt::format("'{}' has other {{0}} places than in English", key));
        }
        // The way back: a key that English lacks, perhaps one that was renamed there only.
        for (const auto& [key, entry] : table)
            if (!english.contains(key))
                session.faults.Refuse(entry.place,
                                      {FaultKind::unknownText, key, fmt::format("'{}' is not in English", key)});
    }
}

}  // namespace designer
