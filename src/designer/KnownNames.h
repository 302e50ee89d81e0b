#pragma once

#include <map>
#include <string>
#include <string_view>

#include "designer/Slips.h"
#include "engine/xml/Xml.h"

namespace designer {

struct Session;

// The names that the content and the code give to something. What is misspelt in one place stands in others as it
// should be.
struct KnownNames {
    explicit KnownNames(Session& session);

    static constexpr int kSure = 3;  // uses of a name that exists, however seldom it is written

    Names elements, words, pictures, sounds, towers, variables, textKeys;
    Names icons;                                             // that buttons have
    std::map<std::string, util::Text, std::less<>> drawnIn;  // the sheet of each picture
    std::map<std::string, Names, std::less<>> namesOf,
        wordsOf;  // by document: what it names, and all in its attributes

    // Of the names that a document gives: all, and the one that a path like "Harpoon/Damage" or "#charge" misses there.
    const Names& In(std::string_view file) const;
    std::string_view NearestName(std::string_view path, std::string_view file) const;
    std::string_view NearestWord(std::string_view word, std::string_view file) const;

private:
    void ReadAttributes(const std::string& file, const engine::xml::Node& node);
};

}  // namespace designer
