/*
 * Counts the names and words that the documents use, and finds in them what a misspelt one may
 * have been meant to be. The constructor fills the maps, from the documents first and then from
 * component classes, source code, drawings, sounds, towers and texts. ReadAttributes does the part
 * for a single element, and the lookups only read what was gathered.
 */
#include "designer/KnownNames.h"

#include <filesystem>

#include "authoring/cascade/ComponentClass.h"
#include "designer/Session.h"
#include "designer/Sources.h"
#include "designer/Towers.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Node;

// It, and the pieces of a list.
void AddWords(const std::string& value, Names& words) {
    if (value.find('=') != value.npos) return;  // a condition
    ++words[value];
    // "a,b" counts "a,b", "a" and "b" once each. Split at the space it stays whole, and the size
    // test keeps that piece from being counted a second time.
    for (const char separator : {' ', ','})
        for (const std::string_view word : util::Split(value, separator))
            if (word.size() < value.size()) ++words[std::string(word)];
}

}  // namespace

KnownNames::KnownNames(Session& session) {
    for (const auto& [file, root] : session.AsWritten()) {
        words[std::filesystem::path(file).stem()] += kSure;  // of a screen, a map
        ForEachElement(root, [&, &file = file](const Node& node) {
            // A template counts under the name it defines, so that name is known even before an
            // element uses it.
            ++elements[std::string(ClassIn(node.name == "template" ? node.Get("name") : node.name.View()))];
            ReadAttributes(file, node);
        });
    }
    for (const authoring::ComponentClass* type : authoring::ComponentClass::All())
        elements[std::string(type->name)] += kSure;
    ForEachSource(session, [this](Text, std::string_view source) {
        ForEachAfter(source, " COMPONENT(",
                     [this](std::string_view rest) { elements[std::string(SplitCode(rest)[0])] += kSure; });
    });
    for (const baker::Drawing& drawing : session.pictures.Drawings()) {
        words[drawing.name] = pictures[drawing.name] = kSure;
        drawnIn[drawing.name] = OwnPlace(drawing.place).file;
    }
    // Has to come after the loop over the drawings: until then pictures is empty, and every icon
    // would be erased.
    std::erase_if(icons, [this](const auto& icon) {
        return icon.first.find('/') != icon.first.npos || !pictures.contains(icon.first);
    });
    for (const std::string& sound : session.pictures.Sounds()) words[sound] = sounds[sound] = kSure;
    for (const CascadingItem* tower : session.project.All("Tower"))
        if (IsBaseTower(*tower)) towers[std::string(tower->object.name)] = kSure;
    for (const auto& [key, text] : session.Texts(player::LocalizationManager::kEnglish)) textKeys[key] = kSure;
}

void KnownNames::ReadAttributes(const std::string& file, const Node& node) {
    for (const auto& [name, value] : node.attributes) {
        AddWords(value, words);
        AddWords(value, wordsOf[file]);
        // The id of a variable is kept out of namesOf, so it does not become a name that
        // NearestName can suggest.
        if (name == "id" && node.name.View().ends_with("Variable")) ++variables[value];
        else if (name == "name" || name == "id") ++namesOf[file][value];
        else if (name == "icon") ++icons[value];
    }
}

const Names& KnownNames::In(std::string_view file) const {
    static const Names none;
    const auto names = namesOf.find(file);
    return names == namesOf.end() ? none : names->second;
}

std::string_view KnownNames::NearestName(std::string_view path, std::string_view file) const {
    const Names& names = In(file);
    for (std::string_view part : util::Split(path, '/')) {
        if (part.starts_with('#')) part.remove_prefix(1);
        // Parts that are right are passed over. With "Harpoon/Damge" and both "Harpoon" and
        // "Damage" in the document, the first part is skipped and the second gives "Damage". The
        // view points into namesOf.
        if (names.contains(part) || authoring::ComponentClass::Find(part)) continue;
        for (const auto& [name, count] : names)
            if (IsSlip(part, name)) return name;
    }
    return "";
}

// Of equally near words one of the same document.
std::string_view KnownNames::NearestWord(std::string_view word, std::string_view file) const {
    // ReadAttributes adds each value to both maps, so a document's own words are also among all
    // words.
    const Guess any = Nearest(word, words, true);
    const auto own = wordsOf.find(file);
    const Guess near = own == wordsOf.end() ? Guess() : Nearest(word, own->second, true);
    return near.slips <= any.slips ? near.name : any.name;
}

}  // namespace designer
