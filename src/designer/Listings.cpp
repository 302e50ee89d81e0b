/*
 * Prints component classes, templates and object trees as text. ListComponents and ListTemplates
 * share the search by word, which ignores case, and return whether something was found, so a
 * caller can tell an empty answer from a full one. ShowObject walks a tree recursively and prints
 * calculated values instead of what was written. The helpers above them turn one class, field or
 * slot into a piece of a line, and an empty string from them means that there is nothing to print.
 */
#include "designer/Listings.h"

#include <fmt/format.h>

#include <algorithm>

#include "authoring/RoundScores.h"
#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "authoring/cascade/UpgradePaths.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using namespace authoring;

// The nearest abstract class above the type, or the base of that class if it is the proxy. The
// search starts at the base, so the type needs an abstract ancestor.
const ItemClass& FamilyOf(const ItemClass& type) {
    const ItemClass* family = type.base;
    while (!family->isAbstract) family = family->base;
    return family->name == "CascadingItemProxy" ? *family->base : *family;
}

// A group in needs with a single field makes that field mandatory. With needs {{a}, {b, c}} only a
// is marked here, while PrintWithFields tells of b and c as "at least one of".
bool MustBeSet(const ItemClass& type, const Field& field) {
    return field.isRequired || std::ranges::count(type.needs, std::vector{field.name}) > 0;
}

// A mandatory number without a start value reads "speed:number!", and an optional one that starts
// at 5 reads "speed:number=5". A class name takes the place of the kind.
std::string Describe(const ItemClass& type, const Field& field) {
    // Indexed by the value of Kind, so the order must follow that enum, and a new kind needs its
    // entry at the same position.
    constexpr const char* kinds[] = {"number",  "whole",     "flag",       "text",   "asset",
                                     "numbers", "component", "components", "object", "objects"};
    std::string kind = field.isTruthText ? "true|false" : kinds[static_cast<int>(field.kind)];
    if (!field.className.empty())
        kind = fmt::format("{}{}", field.className, field.kind == Kind::Components ? ",…" : "");
    return fmt::format("{}:{}{}{}{}", field.name, kind, MustBeSet(type, field) ? "!" : "",
                       field.start.empty() ? "" : "=", field.start);
}

void PrintWithFields(const ItemClass& type, std::ostream& out) {
    out << type.name << " (" << FamilyOf(type).name;
    if (type.IsA("TowerBehavior") && type.definition && type.definition->BoxInEntity()) out << ", own entity";
    out << ')';
    for (const Field& field : type.fields) out << ' ' << Describe(type, field);
    for (const auto& fields : type.needs)
        if (fields.size() > 1) out << fmt::format("; at least one of {}", fmt::join(fields, ", "));
    out << '\n';
}

// Goes through all classes once for each possible family. Abstract types are ruled out before
// FamilyOf is called, as it climbs from the base and may find no abstract class above a root.
// Families without members are left out.
void PrintFamilies(std::ostream& out) {
    for (const ItemClass* family : ItemClass::All()) {
        std::string members;
        for (const ItemClass* type : ItemClass::All())
            if (!type->isAbstract && &FamilyOf(*type) == family) members += fmt::format(" {}", type->name);
        if (!members.empty()) out << family->name << ':' << members << "\n\n";
    }
}

// An empty word is found in every text, and ListTemplates relies on this to gather all names.
bool Contains(std::string_view text, std::string_view word) { return ToLower(text).find(ToLower(word)) != text.npos; }

bool Contains(const ItemClass& type, std::string_view word) {
    return Contains(type.name, word) ||
           std::ranges::any_of(type.fields, [&](const Field& field) { return Contains(field.name, word); });
}

// A word that names a class selects by descent alone. Classes that merely contain the word are
// then not meant, and ListComponents counts them as others.
bool IsMeant(const ItemClass& type, std::string_view word) {
    const ItemClass* named = ItemClass::Find(word);
    return named ? type.IsA(*named) : Contains(type, word);
}

// Zero and false become empty, so ShowObject leaves them out and prints only what has an effect on
// the line.
std::string ValueOf(const Field& field, const Slot& slot) {
    if (field.kind == Kind::Bool) return slot.number != 0 ? "true" : "";
    if (field.IsFormula()) return slot.number != 0 ? fmt::format("{}", slot.number) : "";
    return std::string(field.IsReference() ? slot.text.View() : slot.value.View());
}

std::optional<float> ScoreOf(CascadingItem& item, const GameModel& game) {
    if (item.Is("Round")) return GetRoundScore(item, game);
    if (item.Is("QuorbGroup") || item.Is("FreeplayQuorbGroup")) return CalculateScore(item, game);
    return std::nullopt;
}

// The states from which an upgrade leads to this one.
std::string OriginsOf(const CascadingItem& tower) {
    std::vector<std::string_view> names;
    for (const CascadingItem* path : tower.object.project.Paths().GetUpgradePaths(tower))
        names.push_back(path->object.name);
    return names.empty() ? "" : fmt::format(" (from {})", fmt::join(names, ", "));
}

}  // namespace

bool ListComponents(std::string_view word, std::ostream& out) {
    if (word.empty()) {
        PrintFamilies(out);
        return true;
    }
    // The count of others can rise only if the word names a class, since otherwise IsMeant is the
    // same test as Contains.
    int count = 0, others = 0;
    for (const ItemClass* type : ItemClass::All()) {
        if (type->isAbstract) continue;
        if (IsMeant(*type, word)) PrintWithFields(*type, out), ++count;
        else others += Contains(*type, word);
    }
    if (others > 0)
        out << fmt::format("{} more have '{}' in their names or fields: content components {}\n", others, ToLower(word),
                           ToLower(word));
    return count > 0;
}

bool ListTemplates(const engine::xml::Library& library, std::string_view word, std::ostream& out) {
    // Parsing needs somewhere to put its faults. They are gathered here and not printed.
    engine::xml::Faults toldByCheck;
    std::string names;
    for (const std::string& file : library.List("game/common")) {
        const std::string text = util::ReadText(library.Folder() + '/' + file);
        const engine::xml::Node document = engine::xml::Parse(text, file, toldByCheck);
        for (const engine::xml::Node& node : document.children) {
            if (node.name != "template" || !Contains(node.Get("name"), word)) continue;
            names += fmt::format("{}{}", names.empty() ? "" : " ", node.Get("name"));
            // Without a word only the names are wanted, and they go out in one line after the
            // loop. With a word they still decide the return value.
            if (word.empty()) continue;
            out << fmt::format("<{}> (template, {}/{})", node.Get("name"), library.Folder(), node.place.ToString());
            // A parameter with the value "?" prints as "size!", an empty one as "size", and one
            // with the value 5 as "size=5".
            for (const auto& [name, value] : node.attributes)
                if (name != "name")
                    out << ' ' << name.View() << (value == "?" ? "!" : value.empty() ? "" : "=" + value);
            out << '\n';
        }
    }
    if (word.empty() && !names.empty()) out << "Templates: " << names << '\n';
    return !names.empty();
}

void ShowObject(SceneObject& object, const GameModel* game, std::ostream& out, int depth) {
    const std::string indent(2 * depth, ' ');
    out << indent << object.name.View() << (object.isActive ? "" : " (inactive)");
    out << (object.asset ? fmt::format(" asset=\"{}\"\n", object.asset.View()) : "\n");
    for (const auto& item : object.items) {
        out << indent << "  - " << item->type.name << (item->id == "" ? "" : "#") << item->id.View()
            << (item->enabled ? "" : " (disabled)");
        // Slots and the fields of the type share their index, so slot i holds the value of field
        // i.
        for (int i = 0; i < static_cast<int>(item->slots.size()); ++i) {
            const std::string value = ValueOf(item->type.fields[i], item->Calculated(i));
            if (!value.empty()) out << ' ' << item->type.fields[i].name << "=\"" << value << '"';
        }
        // Without a game there is nothing to calculate a score from, and items other than rounds
        // and their groups have none.
        if (const auto score = game ? ScoreOf(*item, *game) : std::nullopt)
            out << fmt::format(" (scores {:.1f})", *score);
        if (item->Is("Tower")) out << OriginsOf(*item);
        out << '\n';
    }
    for (const auto& child : object.children) ShowObject(*child, game, out, depth + 1);
}

}  // namespace designer
