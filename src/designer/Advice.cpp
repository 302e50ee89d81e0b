/*
 * Finds a hint to add to a fault in a game document: a file to include, a similar name, or the few
 * names there are. The constructor gathers the names once, from the documents themselves through
 * Learn and from the session's classes, pictures, colours and texts. For then takes a fault, lets
 * IncludeFor try first, and otherwise searches the names that KnownFor picks for that kind of
 * fault. An empty string means that there is nothing to suggest.
 */
#include "designer/Advice.h"

#include <fmt/ranges.h>

#include <filesystem>
#include <ranges>

#include "designer/Session.h"
#include "engine/objects/Making.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"

namespace designer {

using engine::xml::Fault;
using engine::xml::FaultKind;

namespace {

// An unknown key gives a lasting empty set, so that callers may keep the reference.
const util::Names& In(const std::map<std::string, util::Names, std::less<>>& names, std::string_view key) {
    static const util::Names none;
    const auto found = names.find(key);
    return found == names.end() ? none : found->second;
}

// Drawings and screens have templates of the same name.
bool IsArt(std::string_view file) { return file.starts_with("art/"); }

}  // namespace

Advice::Advice(Session& session) {
    // All files must be listed before the first is learned from, since Learn looks up the targets
    // of includes among them.
    for (const char* ending : {".xml", ".svg"})
        for (const std::string& file : session.library.List("", ending))
            files_[file] = others_[std::filesystem::path(file).stem()] = 1;  // screens and maps go by the latter
    engine::xml::Faults told;
    for (const auto& [file, count] : files_)
        Learn(engine::xml::Parse(util::ReadText(session.library.Folder() + '/' + file), file, told));
    // Classes and their fields are entered even if no document uses them yet.
    for (const ItemClass* type : ItemClass::All()) {
        ++elements_[std::string(type->name)];
        for (const Field& field : type->fields) ++fieldsOf_[std::string(type->name)][std::string(field.name)];
    }
    for (const std::string_view name : engine::ComponentNames()) {
        ++elements_[std::string(name)];
        for (const std::string& field : FieldsOf(*engine::ComponentClass::Find(name)))
            ++fieldsOf_[std::string(name)][field];
    }
    for (const baker::Drawing& drawing : session.pictures.Drawings()) pictures_[drawing.name] = 1;
    for (const std::string& sound : session.pictures.Sounds()) sounds_[sound] = 1;
    for (const auto& [name, value] : session.pictures.Art().palette) colours_[name] = 1;
    for (const auto& [key, text] : session.Texts(player::LocalizationManager::kEnglish)) texts_[key] = 1;
}

void Advice::Learn(const Node& document) {
    ForEachElement(document, [&](const Node& node) {
        const std::string file(node.place.file), type(ClassIn(node.name));
        const std::string name(ClassIn(node.Get("name", node.Get("id"))));
        const bool isTemplate = node.name == "template", isStyle = node.name == "style";
        if (isTemplate || isStyle) {
            ++(isStyle ? styles_ : elements_)[name];
            // The first document that defines a name keeps it; emplace ignores later ones.
            documentOf_.emplace(std::pair(IsArt(file), name), file);
        } else if (node.name == "include") {
            const std::string included(node.Get("file"));
            const std::filesystem::path beside = std::filesystem::path(file).replace_filename(included);
            // A path that the library lists is taken as it stands, any other as relative to the
            // including file. So "../art/b.svg" in "screens/a.xml" becomes "art/b.svg".
            includers_[files_.contains(included) ? included : beside.lexically_normal().string()].push_back(file);
        } else {
            for (const std::string& one : {name, type}) ++namesIn_[file][one], ++others_[one];
        }
        // Attributes of a template count as fields of the element that it defines, not of
        // "template". They also go to parameters_, where For looks when the element's own fields
        // have nothing similar.
        util::Names& fields = fieldsOf_[isTemplate ? name : type];
        for (const auto& attribute : node.attributes) {
            ++fields[std::string(attribute.name)];
            if (isTemplate) ++parameters_[std::string(attribute.name)];
        }
    });
}

// For compares the address of the result with that of others_, so this has to return the member
// itself and no copy. Unknown objects end up in the default.
const util::Names& Advice::KnownFor(const Fault& fault) const {
    using enum FaultKind;
    switch (fault.kind) {
        case unknownElement: return elements_;
        case unknownField: return In(fieldsOf_, fault.owner);
        case unknownStyle: return styles_;
        case unknownFile: return files_;
        case unknownColour: return colours_;
        case unknownPicture: return pictures_;
        case unknownSound: return sounds_;
        case unknownText: return texts_;
        default: return others_;
    }
}

// Others mostly include a document that includes the one which has it.
std::string Advice::IncludeFor(const Fault& fault) const {
    const auto document = documentOf_.find({IsArt(fault.place.file), fault.word});
    if (document == documentOf_.end() ||
        (fault.kind != FaultKind::unknownElement && fault.kind != FaultKind::unknownStyle))
        return "";
    const auto countOf = [&](const std::string& file) {
        return includers_.contains(file) ? includers_.at(file).size() : 0;
    };
    std::string best = document->second;
    // Goes one step up at most, and only to an includer that is itself included more often. If
    // b.xml alone includes a.xml, and five documents include b.xml, the advice is b.xml. The check
    // also keeps at() from throwing for a document that nobody includes.
    if (countOf(best) > 0)
        for (const std::string& one : includers_.at(document->second))
            if (countOf(one) > countOf(best)) best = one;
    return best;
}

std::string Advice::For(const Fault& fault) const {
    constexpr std::size_t kFew = 12;
    using enum FaultKind;
    if (fault.word.empty() || fault.kind == plain) return "";
    if (const std::string include = IncludeFor(fault); !include.empty())
        return fmt::format(": write <include file=\"{}\"/>, which has it", include);

    const util::Names &known = KnownFor(fault), &own = In(namesIn_, OwnPlace(fault.place).file);
    std::string_view word = fault.word;
    if (fault.kind == unknownElement) word = word.substr(0, word.find('.'));  // of "HomScreen.Open"
    // Without either sign find_last_of gives npos, and adding one makes it zero, so the word stays
    // whole.
    if (&known == &others_) word.remove_prefix(word.find_last_of("#/") + 1);  // of "Attack/#reach"
    if (fault.kind == unknownObject && own.contains(word)) return "";         // it is there, and lacks something
    std::string_view near = &known == &others_ ? util::Nearest(word, own).name : "";  // mostly it is of this document
    // For an object missing outside "game/", names from other documents are not suggested, only
    // those of its own.
    const bool seesOnlyOwn = fault.kind == unknownObject && !fault.place.file.StartsWith("game/");
    if (near.empty() && !seesOnlyOwn) near = util::Nearest(word, known, true).name;
    if (near.empty() && fault.kind == unknownField) near = util::Nearest(word, parameters_).name;
    if (!near.empty()) return util::Ask(near);
    if (fault.kind == unknownField && ItemClass::Find(fault.owner))
        return fmt::format(": `content components {}` lists those that it has", fault.owner);
    // The faulty word may itself be among the known names, since Learn counts attributes as the
    // documents spell them. It is left out of the list, but still counts towards the size: 2 to 12
    // names are listed, 13 are not.
    auto others = known | std::views::keys | std::views::filter([&](const std::string& name) { return name != word; });
    const bool mayList = known.size() > 1 && known.size() <= kFew;
    return mayList ? fmt::format(": there are {}", fmt::join(others, ", ")) : "";
}

}  // namespace designer
