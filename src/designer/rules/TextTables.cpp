/*
 * Reads the text tables of the languages line by line and refuses a line that is malformed or
 * whose key the table has from another place.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

// Lines of texts that the game would pass over, or read otherwise.
namespace designer {
namespace {

// Returns the first fault found, or null if there is none. The order matters: the tests after the
// one for a missing value dereference it.
const char* WhatIsWrongWith(const TextLine& line) {
    if (util::FirstLineThatIsNoUtf8(line.written) > 0) return "this is not UTF-8: save the file as such";
    if (std::ranges::count(line.written, '"') % 2 != 0) return "a double quote is missing";
    if (!line.value)
        return "this is not key,value: a value with a comma needs double quotes, and a comment begins with //";
    if (util::Trim(*line.value).empty()) return "this key has no text";
    if (util::Trim(line.key) != line.key || util::Trim(*line.value) != *line.value)
        return "neither a key nor a text begins or ends with a blank";
    return nullptr;
}

}  // namespace

void CheckTextTables(Session& session) {
    for (const Text language : player::LocalizationManager::languageCodes)
        ForEachTextLine(session.library.Folder(), language, [&](const TextLine& line) {
            // This return leaves the lambda alone, so the next line is still checked. Malformed
            // lines must not get further, because the lookup below takes for granted that the key
            // is in the table.
            if (const char* wrong = WhatIsWrongWith(line)) return session.faults.Refuse(line.place, wrong);
            const Place& first = session.Texts(language).find(line.key)->second.place;
            if (first != line.place)
                session.faults.Refuse(line.place, fmt::format("'{}' is at {} already", line.key, first.ToString()));
        });
}

}  // namespace designer
