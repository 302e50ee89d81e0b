/*
 * Goes through the tables of texts one language after the other and tells their faults to the
 * session. The lines are first judged as they are written: encoding, double quotes, a missing
 * value, a key that is taken already. A language other than English is then compared with the
 * English table by key, for texts that are absent, still English, or have other places for values.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cctype>

#include "designer/Checks.h"
#include "engine/xml/FaultKinds.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

// The tables of texts: each line, and each language beside English.
namespace designer {
namespace {

using player::LocalizationManager;

std::string WhyItIsNoText(std::string_view line) {
    // Comment signs are looked for first, since such a line may have a comma by chance and would
    // get the wrong advice below.
    if (line.starts_with('#') || line.starts_with("<!--") || line.starts_with("/*")) return "a comment begins with //";
    if (line.find(',') == line.npos) return "this is not key,value: there is no comma between the two";
    return "this is not key,value: a value with a comma needs double quotes";
}

// Those around a text only keep its commas together.
bool HasInnerQuote(std::string_view line) {
    // In Key,"a, b" the first quote follows a comma and the last one ends the line, so neither
    // counts. In Key,say "hi" now the quote before hi stands between a blank and a letter, and
    // does.
    for (std::size_t at = line.find('"'); at != line.npos; at = line.find('"', at + 1))
        if (at > 0 && at + 1 < line.size() && line[at - 1] != ',' && line[at + 1] != ',' && line[at + 1] != '\r')
            return true;
    return false;
}

// As "DartVezado". A line break is written as \n, and a word may follow it.
std::string_view IdIn(std::string_view text) {
    const auto isLetter = [](char letter) { return std::isalpha(static_cast<unsigned char>(letter)) != 0; };
    for (std::size_t i = 1; i < text.size(); ++i) {
        if (!std::islower(static_cast<unsigned char>(text[i - 1])) ||
            !std::isupper(static_cast<unsigned char>(text[i])))
            continue;
        // In "DartVezado" the V at 4 follows a small t. From there it widens both ways up to what
        // is no letter, which gives 0 to 10.
        std::size_t begin = i, end = i;
        while (begin > 0 && isLetter(text[begin - 1])) --begin;
        while (end < text.size() && isLetter(text[end])) ++end;
        return text.substr(begin, end - begin);
    }
    return "";
}

void CheckValue(Faults& faults, const TextLine& line) {
    const auto& [place, written, key, value] = line;
    // An empty text ends the check, while the faults below may be told together for one line.
    if (Trim(*value).empty()) return faults.Refuse(place, fmt::format("'{}' has no text", key));
    if (Trim(key) != key) faults.Refuse(place, "a key neither begins nor ends with a blank");
    if (Trim(*value) != *value) faults.Refuse(place, "a text neither begins nor ends with a blank");
    // An ü is C3 BC in UTF-8. Read as two Latin-1 letters and written as UTF-8 again it is C3 83
    // C2 BC, which begins with these three bytes.
    if (value->find("\xC3\x83\xC2") != std::string::npos)  // as an umlaut becomes two letters
        faults.Refuse(place, "this was saved as Latin-1 and again as UTF-8: type its special letters anew");
    if (const std::string_view id = IdIn(*value); !id.empty())
        faults.Report(place, fmt::format("players would read '{}': is that an id?", id));
}

void CheckLines(Session& session, Text language) {
    Faults& faults = session.faults;
    Text fileInOtherLetters;  // is told once
    ForEachTextLine(session, language, [&](const TextLine& line) {
        const auto& [place, written, key, value] = line;
        // The exchange runs for a faulty line only. It notes the file and gives back the one noted
        // before, so the next bad line of the same file stays silent.
        if (util::FirstLineThatIsNoUtf8(written) > 0 && std::exchange(fileInOtherLetters, place.file) != place.file)
            faults.Refuse(place, "this is not UTF-8: save the file as such");
        if (std::ranges::count(written, '"') % 2 != 0) faults.Refuse(place, "a double quote is missing");
        else if (!value) faults.Refuse(place, WhyItIsNoText(written));
        else if (HasInnerQuote(written)) faults.Refuse(place, "the game leaves out \" within a text: write “ and ”");
        else CheckValue(faults, line);
        // Counts on the table having an entry for the trimmed key of any line that is walked. A
        // line that finds another place than its own there is a duplicate.
        const Place& first = session.Texts(language).find(Trim(key))->second.place;
        if (first != place) faults.Refuse(place, fmt::format("'{}' is at {} already", Trim(key), first.ToString()));
    });
}

// A name may be the same in both, and has capitals. "{0} × {1}" has no words.
bool IsStillEnglish(std::string_view translated, std::string_view original) {
    constexpr int kWords = 3;
    const auto isWord = [](std::string_view piece) {
        return !piece.empty() && std::isalpha(static_cast<unsigned char>(piece[0]));
    };
    const auto isUsual = [](std::string_view word) {
        return word.size() > 1 && std::ranges::all_of(word, [](unsigned char one) { return std::islower(one); });
    };
    const std::vector<std::string_view> pieces = Split(original, ' ');
    // "Dart Tower" may stay as it is: two words, both with capitals. "Place here" is told for its
    // small word, and "Ring Of Fire" for having three.
    return translated == original && (original.ends_with('.') || std::ranges::count_if(pieces, isWord) >= kWords ||
                                      std::ranges::any_of(pieces, isUsual));
}

// Of a block that nobody has translated one line tells.
void TellWhatIsUntranslated(Faults& faults, std::vector<std::pair<std::string_view, Place>> keys, Text language) {
    constexpr int kGap = 3;  // with a heading between them
    std::ranges::stable_sort(keys, {},
                             [](const auto& key) { return std::pair(key.second.file.View(), key.second.line); });
    for (std::size_t first = 0, next; first < keys.size(); first = next) {
        const auto& [key, place] = keys[first];
        for (next = first + 1; next < keys.size(); ++next)
            if (keys[next].second.file != place.file || keys[next].second.line > keys[next - 1].second.line + kGap)
                break;
        const std::string others =
            next == first + 1 ? " is" : fmt::format(" and others up to line {} are", keys[next - 1].second.line);
        faults.Report(place, fmt::format("'{}'{} not in {}", key, others, language.View()));
    }
}

void CompareWithEnglish(Session& session, Text language) {
    const TextTable &english = session.Texts(LocalizationManager::kEnglish), &table = session.Texts(language);
    // A language without any texts would otherwise have its whole table told as missing.
    if (table.empty()) return;
    std::vector<std::pair<std::string_view, Place>> untranslated;
    for (const auto& [key, original] : english) {
        const auto translated = table.find(key);
        if (translated == table.end()) untranslated.emplace_back(key, original.place);
        else if (IsStillEnglish(translated->second.value, original.value))
            session.faults.Report(translated->second.place, "this is still the English text");
        else if (!original.value.empty() && PlacesIn(translated->second.value) != PlacesIn(original.value))
            session.faults.Refuse(
                translated->second.place,
                {FaultKind::placesDiffer, key, fmt::format("'{}' has other {{0}} places than in English", key)});
    }
    bool isMisspelt = false;  // then it is the other that has no translation
    for (const auto& [key, entry] : table) {
        if (english.contains(key)) continue;
        session.faults.Report(entry.place, fmt::format("'{}' is not in English", key));
        isMisspelt = true;
    }
    // One unknown key keeps back the whole list for this language, or a single misspelling would
    // be told twice: as unknown, and as missing.
    if (!isMisspelt) TellWhatIsUntranslated(session.faults, std::move(untranslated), language);
}

}  // namespace

void CheckTextTables(Session& session) {
    for (const Text language : LocalizationManager::languageCodes) {
        CheckLines(session, language);
        if (language != LocalizationManager::kEnglish) CompareWithEnglish(session, language);
    }
}

}  // namespace designer
