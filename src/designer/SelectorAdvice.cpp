/*
 * Turns a selector that matched nothing into a hint to put after the error message. On() takes the
 * state that the fault names, gathers its components once and hands the same list to the helpers,
 * from ids to classes to templates to other towers. The first answer that isn't empty wins, so the
 * order of these calls decides which hint is shown. The proposals for ids, statuses and paths are
 * tried against the state or built from its own components, and SelectorOf gives the spelling for
 * a component already found.
 */
#include "designer/SelectorAdvice.h"

#include <fmt/ranges.h>

#include <set>

#include "authoring/expander/Expander.h"
#include "designer/Elements.h"
#include "designer/Slips.h"

namespace designer {

// A component on the state itself needs only its class. An element goes by its object's name, with
// a '/' at the end if that name is also a class, so that the two can be told apart. What is left
// is written as name/class, and the id follows only if the object has several of that class.
std::string SelectorOf(const CascadingItem& item, const SceneObject& state) {
    const SceneObject& object = item.object;
    const std::string name(object.name.View());
    if (&object == &state) return std::string(item.type.name);
    if (item.isElement) return ComponentClass::Find(name) ? name + '/' : name;
    const bool isOneOfSeveral = object.Find(item.type.name, Scope::Own).size() > 1;
    return fmt::format("{}/{}{}{}", name, item.type.name, isOneOfSeveral ? "#" : "",
                       isOneOfSeveral ? item.id.View() : "");
}

std::string SelectorAdvice::On(const engine::xml::Fault& fault) const {
    const std::string_view word = fault.word;
    const auto& states = session_.project.Named(fault.state.View());
    if (states.empty()) return "";
    // Several objects may have this name, and the last one is taken. The check for an empty list
    // has to come first, as back() needs an element.
    SceneObject& state = *states.back();
    if (word == "Upgrade" || session_.Find("Upgrade", word))
        return ": edits change the tower, so write this into <Upgrade …> itself";
    // The part before the first '-' or blank counts as the tower's name: 'Quill' for a state named
    // 'Quill-2'. With neither in it, find_first_of gives npos and the whole name is compared.
    if (word == state.name.View().substr(0, state.name.View().find_first_of("- "))) return ": write 'Tower'";
    const Items all = state.Find("Component", Scope::BelowWithInactive);
    std::string advice = OnId(word, state, all);
    if (advice.empty()) advice = OnClass(word, state, all);
    if (advice.empty()) advice = OnTemplate(word, all);
    // Without a '/', rfind gives npos, and adding 1 wraps it to 0, so the whole word is passed on.
    // 'Seed/Quill' passes on 'Quill'.
    return advice.empty() ? OnOtherTower(word.substr(word.rfind('/') + 1), all) : advice;
}

// 'pods' for '#pods', '#Weapon' for 'Weapon', and 'Slow:Tar' for the component that has this as its status.
std::string SelectorAdvice::OnId(std::string_view word, SceneObject& state, const Items& all) const {
    // starts_with counts as 0 or 1 here, so exactly one leading '#' is dropped.
    const std::string_view id = word.substr(word.starts_with('#'));
    if (word != id && !Select(state, id).empty()) return fmt::format(": write '{}'", id);
    // A near miss is accepted only if the word had its '#'; a bare word must equal the id, as it
    // may well be a misspelt class, which OnClass handles later. Components without an id are
    // skipped, or a lone '#' would match them.
    for (const CascadingItem* item : all)
        if (!item->id.IsNullOrEmpty() && (item->id == id || (word != id && IsSlip(id, item->id))))
            return fmt::format(": write '#{}'", item->id.View());
    for (const CascadingItem* item : all)
        for (const char* status : {"mutationId", "mutatorId"})
            if (const int index = item->type.FieldIndex(status); index >= 0 && item->slots[index].text == word)
                return fmt::format(": write '{}', as this is its {}", SelectorOf(*item, state), status);
    return "";
}

std::string SelectorAdvice::OnClass(std::string_view word, SceneObject& state, const Items& all) const {
    if (ClassIn(word) != word && ComponentClass::Find(ClassIn(word))) return fmt::format(": write '{}'", ClassIn(word));
    // What forgot its <with.Stings/> has no Damage.
    if (const ComponentClass* type = ComponentClass::Find(word))
        for (const CascadingItem* item : all)
            if (item->isElement && item->type.name == UsualHolderOf(*type))
                return fmt::format(": <with.{}/> on the {} at {} adds one", word, item->type.name,
                                   OwnPlace(item->place).ToString());
    // The path keeps its '/': 'Seed/ArcEmision' splits into 'Seed/' and 'ArcEmision', so the
    // corrected class can be put right behind it.
    const std::size_t last = word.rfind('/') + 1;
    const std::string_view path = word.substr(0, last), name = word.substr(last);
    for (const CascadingItem* item : all)
        if (IsSlip(name, item->type.name)) return fmt::format(": write '{}{}'", path, item->type.name);
    // Here the path finds something and the class is real, but the two don't go together. `last >
    // 0` also keeps `last - 1`, which drops the '/', from wrapping.
    return last > 0 && ComponentClass::Find(name) && !Select(state, path).empty()
               ? fmt::format(": <Add to=\"{}\"><with.{}/></Add> adds one", word.substr(0, last - 1), name)
               : "";
}

// Counts, over the whole project, which class comes first on the objects that have this component,
// leaving out those where it is itself the first. With equal counts the alphabetically first class
// wins, and with none the result is an empty name, which matches no element.
std::string_view SelectorAdvice::UsualHolderOf(const ComponentClass& type) const {
    std::map<std::string_view, int> counts;
    for (const CascadingItem* item : session_.project.All(type.name))
        if (const CascadingItem& holder = *item->object.items.front(); holder.isElement && &holder != item)
            ++counts[holder.type.name];
    return MostFrequent(counts);
}

std::string SelectorAdvice::OnTemplate(std::string_view word, const Items& all) const {
    const std::size_t last = word.rfind('/') + 1;
    const std::string_view used = ClassIn(word.substr(last));
    // A word that names no template walks an empty list and so falls through to the empty answer.
    for (const CascadingItem* item : writing_.TemplateFor(used) ? all : Items())
        for (const Writing::Element* element : writing_.OriginOf(*item))
            if (ClassIn(element->node->name) == used)
                return fmt::format(
                    ": {} is a template, so write '{}{}'", used, word.substr(0, last),
                    item->isElement && !item->object.isState ? item->object.name.View() : item->type.name);
    return "";
}

// 'Quill' is the shot of another one, and this one has others.
std::string SelectorAdvice::OnOtherTower(std::string_view word, const Items& all) const {
    // Elements of other classes may share the name, so the search goes on until one has a class
    // that this tower has elements of too. The set lists each name once, in alphabetical order.
    for (const CascadingItem* element : session_.Everything()) {
        if (!element->isElement || element->object.name != word) continue;
        std::set<std::string_view> names;
        for (const CascadingItem* item : all)
            if (&item->type == &element->type && item->isElement) names.insert(item->object.name);
        if (!names.empty())
            return fmt::format(": it is another tower's {}, and this one has '{}'", element->type.name,
                               fmt::join(names, "', '"));
    }
    return "";
}

}  // namespace designer
