/*
 * Finds the words that follow a message about an unknown field, to tell the designer what to write
 * instead. On looks up the element that has the word, and sends a Set within a known state to
 * OnEdit, and other elements of a known class to OnElement. These try one guess after another,
 * from what the content says about this very case to what is usual elsewhere, and the first that
 * is not empty wins. An empty string means "no idea" throughout, and if it comes back to On,
 * ListFields names what there is.
 */
#include "designer/FieldAdvice.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <set>

#include "authoring/expander/Expander.h"
#include "designer/Elements.h"
#include "designer/SelectorAdvice.h"
#include "designer/Slips.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Fault;

// What people write for it.
constexpr std::pair<std::string_view, std::string_view> kHabits[] = {
    {"price", "cost"}, {"time", "lifespan"}, {"duration", "lifespan"}, {"seconds", "lifespan"}, {"cooldown", "rate"}};

// Ignores case, so that "multiplier" is found in "discountMultiplier". An empty word is in
// nothing, because the range found for it is empty too.
bool IsIn(std::string_view text, std::string_view word) {
    const auto isSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return !std::ranges::search(text, word, isSame).empty();
}

// A support or a zone mostly has only one: discountMultiplier for `multiplier`, the increase of a DamageSupport for
// `damage`, and any for `amount`.
std::string_view RequiredNumber(std::string_view word, const ComponentClass& type) {
    std::string_view only;
    for (const Field& field : type.fields) {
        // Only a need that consists of this one field counts, not one that names it among others.
        if (field.kind > Kind::Int || std::ranges::count(type.needs, std::vector{field.name}) == 0) continue;
        if (IsIn(field.name, word)) return field.name;
        // From the second such field on this is "several", which is meant to be no field of the
        // class, so that FieldIndex below turns it down.
        only = only.empty() ? field.name : "several";
    }
    // Without a field name that contains the word, the sole required number is offered only if the
    // class name contains it or the word is as vague as "amount".
    const bool isMeant = IsIn(type.name, word) || word == "amount" || word == "value" || word == "bonus";
    return isMeant && type.FieldIndex(only) >= 0 ? only : "";
}

std::string_view HabitFor(std::string_view word, const ComponentClass& type) {
    // A habit counts only where the class has the field: "time" becomes lifespan for a class with
    // a lifespan, and is passed over for others.
    for (const auto& [habit, field] : kHabits)
        if (habit == word && type.FieldIndex(field) >= 0) return field;
    std::string_view longer;  // xpCost for xp
    for (const Field& field : type.fields) {
        if (word.size() < 2 || !field.name.starts_with(word)) continue;
        // With two fields that begin with the word, the beginning decides nothing, and the
        // required number is the next guess.
        if (!longer.empty()) return RequiredNumber(word, type);
        longer = field.name;
    }
    return longer.empty() ? RequiredNumber(word, type) : longer;
}

// Many have a lifespan. That of a shot is mostly one of its Age, and never one of what it does to whom it hits.
std::string_view UsualPartWith(Session& session, std::string_view word, const ComponentClass& type) {
    // Counts over the whole project which classes of components have the field in the objects of
    // this class, since the object at fault may be unusual.
    std::map<std::string_view, int> counts;
    for (const CascadingItem* owner : session.project.All(type.name))
        for (const CascadingItem* item : owner->object.Find("Component", Scope::BelowWithInactive))
            if (item->type.FieldIndex(word) >= 0) ++counts[item->type.name];
    return MostFrequent(counts);
}

}  // namespace

std::string FieldAdvice::On(const Fault& fault) const {
    // May be null, if the owner is no class of components. ListFields can then still go by the
    // parameters of a template.
    const ComponentClass* type = ComponentClass::Find(fault.owner);
    const Writing::Element* element = writing_.ElementWith(fault.place, fault.word, fault.owner);
    if (!element) return "";
    const Node& node = *element->node;
    const auto& states = session_.project.Named(fault.state.View());
    const bool isOfEdit = !states.empty();
    std::string advice;
    // A Set without a known state is treated as a plain element, since there is no object to try
    // its selector on.
    if (node.name == "Set" && isOfEdit) advice = OnEdit(node, fault.word, fault.owner, *states.back());
    else if (type) advice = OnElement(fault, *element);
    // Or the template of an edit was given more than it takes: <Faster on="Weapon" by="2"/>.
    const std::string_view name = node.name == "Set" ? element->within : ClassIn(node.name);
    return advice.empty() ? ListFields(type, name, fault.word, isOfEdit) : advice;
}

// Those of the template come first.
std::string FieldAdvice::ListFields(const ComponentClass* type, std::string_view element, std::string_view word,
                                    bool isOfEdit) const {
    constexpr std::size_t kMost = 12;
    const Node* definition = writing_.TemplateFor(element);
    const auto parameters = definition ? Writing::ParametersOf(*definition) : std::vector<std::string_view>();
    std::vector<std::string_view> names = parameters;
    if (type)
        for (const Field& field : type->fields) names.push_back(field.name);
    // Parameters were put in first, so one of them wins over a field that is as close to the
    // misspelt word.
    for (const std::string_view name : names)
        if (IsSlip(word, name)) return Ask(name);
    if (isOfEdit && !parameters.empty()) return fmt::format(": <{}> has only {}", element, fmt::join(parameters, ", "));
    if (!type || names.empty()) return "";
    // An example is given only where no parameters are known, as it shows the class and not the
    // template.
    if (const std::string example = parameters.empty() ? writing_.ExampleOf(*type) : ""; !example.empty())
        return fmt::format(": others write {}", example);
    // With 3 parameters and 20 fields there are 23 names, too many to list: it tells the 3 and
    // refers to the command for the fields.
    if (names.size() <= kMost) return fmt::format(": it has {}", fmt::join(names, ", "));
    return fmt::format(": it has {}{}what 'content components {}' lists", fmt::join(parameters, ", "),
                       parameters.empty() ? "" : " and ", type->name);
}

// ---- edits ----------------------------------------------------------------------------------------------------------

// The nearest of what the selector found, and of what is on and below it.
std::string FieldAdvice::OnEdit(const Node& edit, std::string_view word, std::string_view owner,
                                SceneObject& state) const {
    // The value is taken along into the advice, so that the designer can copy it whole.
    const std::string_view selector = edit.Get("on"), value = edit.Get(word);
    const std::vector<Match> matches = Select(state, selector);
    // A match without an item is the object itself, for which the fault has "Object" as its owner.
    const auto isOwner = [&](const Match& match) { return owner == (match.item ? match.item->type.name : "Object"); };
    if (std::ranges::none_of(matches, isOwner)) return "";  // the use of a template has put another selector there
    for (const Match& match : matches) {
        if (!match.item) continue;
        // A variable has just its value to set, so the word itself is dropped. Only "by" matters,
        // as it adds: by 8 becomes the value x+8, and reach 8 becomes 8.
        if (match.item->Is("Variable"))  // <Set on="#reach" by="8"/>, as in <More of="reach" by="8"/>
            return fmt::format(": write{}", Write("value", fmt::format("{}{}", word == "by" ? "x+" : "", value)));
        if (const std::string fields = writing_.FieldsFor(*match.item, word, value); !fields.empty())
            return fmt::format(": write{}", fields);
        if (const std::string_view habit = HabitFor(word, match.item->type); !habit.empty())
            return fmt::format(": write{}", Write(habit, value));
    }
    const Items all = state.Find("Component", Scope::Below);
    // The word may also be the id of a variable, and then the edit has to select that instead.
    for (const CascadingItem* item : all)
        if (item->Is("Variable") && item->id == word)
            return fmt::format(": write on=\"#{}\"{}", word, Write("value", value));
    const auto tell = [&](const CascadingItem& item, std::string_view fields) {
        return fmt::format(": write on=\"{}\"{}", SelectorOf(item, state), fields);
    };
    // The scopes are the outer loop, so a component on any of the matches goes before one below
    // the first match.
    for (const Scope scope : {Scope::Own, Scope::BelowWithInactive})
        for (const Match& match : matches) {
            if (match.object == &state && scope != Scope::Own) continue;  // below it is all
            for (const CascadingItem* item : match.object->Find("Component", scope))
                if (const std::string fields = writing_.FieldsFor(*item, word, value); !fields.empty())
                    return tell(*item, fields);
        }
    // Or the one kind of component that has it in this tower, as Damage for a shell, whose blast stands beside it.
    std::set<std::string_view> others;
    for (const CascadingItem* item : all)
        if (item->type.FieldIndex(word) >= 0) others.insert(item->type.name);
    // With two or more classes to choose from, naming one would be a guess, so nothing is said.
    return others.size() == 1 ? fmt::format(": write on=\"{}\"{}", *others.begin(), Write(word, value)) : "";
}

// ---- elements -------------------------------------------------------------------------------------------------------

std::string FieldAdvice::OnElement(const Fault& fault, const Writing::Element& element) const {
    const ComponentClass& type = ComponentClass::Named(fault.owner);
    const std::string_view word = fault.word, value = element.node->Get(word);
    // Comes before the other guesses, which might offer a field for a range that these supports do
    // not have of their own.
    if ((word == "range" || word == "radius") && type.IsA("SupportBehavior")) return ": it reaches as far as its tower";
    if (const Node* definition = writing_.TemplateFor(element.node->name))
        if (const std::string advice = OnUse(*definition, word, value); !advice.empty()) return advice;
    if (const std::string_view habit = HabitFor(word, type); !habit.empty())
        return fmt::format(": write{}", Write(habit, value));
    // Looks for the component made at the place of the fault, of exactly this class. Only the
    // first is asked, and if it has no answer, what is usual beside such a component decides.
    for (const CascadingItem* owner : session_.Everything()) {
        if (&owner->type != &type || KeyOf(owner->place) != KeyOf(fault.place)) continue;
        if (const std::string above = OnOwner(*owner, word, value); !above.empty()) return above;
        if (const std::string below = OnPart(*owner, element, word); !below.empty()) return below;
        break;
    }
    return OnNeighbour(type, word);
}

std::string FieldAdvice::OnUse(const Node& definition, std::string_view word, std::string_view value) const {
    const std::string_view name = writing_.ParameterFor(word, definition);
    if (!name.empty()) return fmt::format(": write{}", Write(name, value));
    const bool isTime = word == "lifespan" || word == "time";
    const std::string_view range = isTime ? writing_.ParameterFor("range", definition) : "";
    // The value is not repeated here: it was a time, and the parameter is a distance.
    return range.empty() ? "" : fmt::format(": how far it flies is {}=", range);
}

// The range of a <Weapon> is that of its attack, which follows the `reach` of the tower.
std::string FieldAdvice::OnOwner(const CascadingItem& item, std::string_view word, std::string_view value) const {
    const CascadingItem* tower = item.object.GetInParents("Tower");
    // Starts at the parent, as the component's own object is not its owner. Without a tower above
    // it, the loop does not run.
    for (const SceneObject* object = item.object.parent; tower && object; object = object->parent)
        for (const auto& above : object->items) {
            const int index = above->type.FieldIndex(word);
            // Compares what the owner's field was written as with the ids of the tower's
            // variables. If the range of an attack reads "reach" and the tower has such a
            // variable, a range of 40 leads to the advice to write reach with 40 for the tower.
            // The index is tested first because it is negative for a class without the field.
            for (const CascadingItem* variable : tower->object.Find("Variable", Scope::Own))
                if (index >= 0 && above->slots[index].text == variable->id)
                    return fmt::format(": it is that of the {}, so write{} for the tower", above->type.name,
                                       Write(variable->id, value));
        }
    return "";
}

// What stands on it or below, as it is written there.
std::string FieldAdvice::OnPart(const CascadingItem& owner, const Writing::Element& element,
                                std::string_view word) const {
    const std::string_view usual = UsualPartWith(session_, word, owner.type);
    for (const CascadingItem* item : owner.object.Find("Component", Scope::BelowWithInactive)) {
        const Writing::Origin origin = writing_.OriginOf(*item);
        // Leaves out what has no known origin and what the faulty element wrote itself, which
        // would send the designer back to the same line.
        if (origin.empty() || origin.back() == &element || item->type.name != usual) continue;
        const Node& written = *origin.back()->node;
        // A part that came from a template can take only the parameters of that template, but one
        // written as a plain component takes the fields of its class.
        const Node* definition = item->isElement ? nullptr : writing_.TemplateFor(written.name);
        const bool takesIt = definition ? definition->Find(word) != nullptr : item->type.FieldIndex(word) >= 0;
        // As the pierce of a <Shell>, which goes off once.
        const bool isFixed = std::ranges::any_of(origin, [&](const Writing::Element* one) {
            // A plain number written further inside has settled the field, and the outer element
            // cannot change it. An expression does not parse as a number and leaves it open.
            return one->node != &written && util::ParseNumber<double>(one->node->Get(word));
        });
        if (takesIt && !isFixed) return fmt::format(": write it into <{}>", written.name.View());
    }
    return "";
}

// The speed of a <Projectile> is one of the <with.TravelStrait> that most have beside it.
std::string FieldAdvice::OnNeighbour(const ComponentClass& type, std::string_view word) const {
    std::map<std::string_view, int> counts;
    // Elements are left out, since the advice is to add a "with." component beside this one.
    for (const CascadingItem* item : session_.Everything())
        if (!item->isElement && item->type.FieldIndex(word) >= 0 && item->object.Get(type.name))
            ++counts[item->type.name];
    return counts.empty() ? "" : fmt::format(": <with.{} {}=…/> has it", MostFrequent(counts), word);
}

}  // namespace designer
