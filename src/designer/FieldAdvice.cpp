#include "designer/FieldAdvice.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <set>

#include "authoring/cascade/Evaluator.h"
#include "authoring/expander/Expander.h"
#include "designer/Elements.h"
#include "designer/Slips.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Fault;

// "carriers" in "$(carriers) == 0".
std::string_view ParameterIn(std::string_view text) {
    const std::size_t begin = text.find("$(");
    return begin == text.npos ? "" : text.substr(begin + 2, text.find(')', begin) - begin - 2);
}

std::string Write(std::string_view field, std::string_view value) { return fmt::format(" {}=\"{}\"", field, value); }

// What a template would have made of the value: preventMutation="false" of carriers="0.5".
std::string WriteFilled(const Field& field, std::string text, std::string_view value) {
    const std::string parameter = fmt::format("$({})", ParameterIn(text));
    if (text == parameter) return Write(field.name, value);
    if (UsesName(value, "x")) return fmt::format(" {}=…", field.name);  // `x` is something else there
    for (std::size_t at = 0; (at = text.find(parameter, at)) != text.npos; at += value.size())
        text.replace(at, parameter.size(), value);
    try {
        const double result = Evaluate(text, [](std::string_view) { return std::nullopt; });
        if (field.kind == Kind::Bool) return Write(field.name, result != 0 ? "true" : "false");
    } catch (const ExpressionError&) {}  // it uses variables
    return Write(field.name, text);
}

// As an edit finds it: 'Seed', 'Seed/ArcEmission', 'Blast/Damage#fire'.
std::string SelectorOf(const CascadingItem& item, const SceneObject& state) {
    const SceneObject& object = item.object;
    const std::string name(object.name.View());
    if (&object == &state) return std::string(item.type.name);
    if (item.isElement) return ComponentClass::Find(name) ? name + '/' : name;
    const bool isOneOfSeveral = object.Find(item.type.name, Scope::Own).size() > 1;
    return fmt::format("{}/{}{}{}", name, item.type.name, isOneOfSeveral ? "#" : "",
                       isOneOfSeveral ? item.id.View() : "");
}

// What people write for it.
constexpr std::pair<std::string_view, std::string_view> kHabits[] = {
    {"price", "cost"}, {"time", "lifespan"}, {"duration", "lifespan"}, {"seconds", "lifespan"}, {"cooldown", "rate"}};

bool IsIn(std::string_view text, std::string_view word) {
    const auto isSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return !std::ranges::search(text, word, isSame).empty();
}

// A support or a zone mostly has only one: discountMultiplier for `multiplier`, the increase of a DamageSupport for
// `damage`, and any for `amount`.
std::string_view RequiredNumber(std::string_view word, const ComponentClass& type) {
    std::string_view only;
    for (const Field& field : type.fields) {
        if (field.kind > Kind::Int || std::ranges::count(type.needs, std::vector{field.name}) == 0) continue;
        if (IsIn(field.name, word)) return field.name;
        only = only.empty() ? field.name : "several";
    }
    const bool isMeant = IsIn(type.name, word) || word == "amount" || word == "value" || word == "bonus";
    return isMeant && type.FieldIndex(only) >= 0 ? only : "";
}

std::string_view HabitFor(std::string_view word, const ComponentClass& type) {
    for (const auto& [habit, field] : kHabits)
        if (habit == word && type.FieldIndex(field) >= 0) return field;
    std::string_view longer;  // xpCost for xp
    for (const Field& field : type.fields) {
        if (word.size() < 2 || !field.name.starts_with(word)) continue;
        if (!longer.empty()) return RequiredNumber(word, type);
        longer = field.name;
    }
    return longer.empty() ? RequiredNumber(word, type) : longer;
}

std::vector<std::string_view> ParametersOf(const Node& definition) {
    std::vector<std::string_view> names;
    for (const engine::xml::Attribute& parameter : definition.attributes)
        if (parameter.name != "name") names.push_back(parameter.name);
    return names;
}

// Those of the template come first.
std::string ListFields(const ComponentClass& type, std::vector<std::string_view> names) {
    constexpr std::size_t kMost = 12;
    const bool areMany = names.size() + type.fields.size() > kMost;
    if (!areMany)
        for (const Field& field : type.fields) names.push_back(field.name);
    const std::string others = areMany ? fmt::format("what 'content components {}' lists", type.name) : "";
    if (names.empty()) return others.empty() ? "" : ": it has " + others;
    return fmt::format(": it has {}{}{}", fmt::join(names, ", "), others.empty() ? "" : " and ", others);
}

}  // namespace

FieldAdvice::FieldAdvice(Session& session) : session_(session) {
    engine::xml::Faults toldAlready;
    for (const std::string& file : session.library.List("game"))
        Read(documents_.emplace_back(
                 engine::xml::Parse(util::ReadText(session.library.Folder() + '/' + file), file, toldAlready)),
             "");
}

void FieldAdvice::Read(const Node& node, std::string_view within) {
    if (node.name == "template") {
        within = ClassIn(node.Get("name"));
        templates_.emplace(within, &node);
    } else if (node.IsElement()) {
        elements_[node.place.ToString()].push_back({&node, within});
    }
    for (const engine::xml::Attribute& attribute : node.attributes) ++values_[attribute.name][attribute.value];
    for (const Node& child : node.children) Read(child, within);
}

const FieldAdvice::Element* FieldAdvice::ElementAt(const Place& place, std::string_view name) const {
    const auto line = elements_.find(place.ToString());
    if (line == elements_.end()) return nullptr;
    const auto found =
        std::ranges::find(line->second, name, [](const Element& one) { return ClassIn(one.node->name); });
    return found == line->second.end() ? nullptr : &*found;
}

// Where the designer wrote it: in the element, or where a template was used that hands it on. A line may have others.
const FieldAdvice::Element* FieldAdvice::ElementWith(const Place& place, std::string_view attribute,
                                                     std::string_view owner) const {
    const auto isOther = [&](std::string_view name) {
        return name != owner && ComponentClass::Find(name) && !templates_.contains(name);
    };
    if (const auto line = elements_.find(place.ToString()); line != elements_.end())
        for (const Element& element : line->second)
            if (element.node->Find(attribute) && !isOther(ClassIn(element.node->name))) return &element;
    return place.use ? ElementWith(*place.use, attribute, owner) : nullptr;
}

FieldAdvice::Origin FieldAdvice::OriginOf(const CascadingItem& item) const {
    Origin origin;
    std::string_view name = item.type.name;
    for (const Place* place = &item.place; place && !name.empty(); place = place->use.get()) {
        const Element* element = ElementAt(*place, name);
        if (!element) break;
        origin.push_back(element);
        name = element->within;
    }
    return origin;
}

// The word may be the field itself, or a parameter from which a template gives it its value.
std::string FieldAdvice::FieldsFor(const CascadingItem& item, std::string_view word, std::string_view value) const {
    if (item.type.FieldIndex(word) >= 0) return Write(word, value);
    const Origin origin = OriginOf(item);
    const auto comesFromWord = [&](std::size_t step, std::string_view text) {
        for (std::string_view name = ParameterIn(text); !name.empty(); name = ParameterIn(text)) {
            if (name == word) return true;
            const std::string* given = ++step < origin.size() ? origin[step]->node->Find(name) : nullptr;
            if (!given) return false;
            text = *given;
        }
        return false;
    };
    std::string fields;
    for (std::size_t step = 0; step < origin.size(); ++step)
        for (const auto& [name, text] : origin[step]->node->attributes)
            if (const int index = item.type.FieldIndex(name); index >= 0 && comesFromWord(step, text))
                fields += WriteFilled(item.type.fields[index], text, value);
    return fields;
}

SceneObject* FieldAdvice::StateOf(const Fault& fault) const {
    const auto& states = session_.project.Named(fault.state.View());
    return states.empty() ? nullptr : states.back();
}

// The nearest of what the selector found, and of what is on and below it.
std::string FieldAdvice::OnEdit(const Node& edit, std::string_view word, std::string_view owner,
                                SceneObject& state) const {
    const std::string_view selector = edit.Get("on"), value = edit.Get(word);
    const std::vector<Match> matches = Select(state, selector);
    const auto isOwner = [&](const Match& match) { return owner == (match.item ? match.item->type.name : "Object"); };
    if (std::ranges::none_of(matches, isOwner)) return "";  // the use of a template has put another selector there
    for (const Match& match : matches) {
        if (!match.item) continue;
        if (match.item->Is("Variable"))  // <Set on="#reach" by="8"/>, as in <More of="reach" by="8"/>
            return fmt::format(": write{}", Write("value", fmt::format("{}{}", word == "by" ? "x+" : "", value)));
        if (const std::string fields = FieldsFor(*match.item, word, value); !fields.empty())
            return fmt::format(": write{}", fields);
        if (const std::string_view habit = HabitFor(word, match.item->type); !habit.empty())
            return fmt::format(": write{}", Write(habit, value));
    }
    const Items all = state.Find("Component", Scope::Below);
    for (const CascadingItem* item : all)
        if (item->Is("Variable") && item->id == word)
            return fmt::format(": write on=\"#{}\"{}", word, Write("value", value));
    const auto tell = [&](const CascadingItem& item, std::string_view fields) {
        return fmt::format(": write on=\"{}\"{}", SelectorOf(item, state), fields);
    };
    for (const Scope scope : {Scope::Own, Scope::BelowWithInactive})
        for (const Match& match : matches) {
            if (match.object == &state && scope != Scope::Own) continue;  // below it is all
            for (const CascadingItem* item : match.object->Find("Component", scope))
                if (const std::string fields = FieldsFor(*item, word, value); !fields.empty())
                    return tell(*item, fields);
        }
    // Or the one kind of component that has it in this tower, as Damage for a shell, whose blast stands beside it.
    std::set<std::string_view> others;
    for (const CascadingItem* item : all)
        if (item->type.FieldIndex(word) >= 0) others.insert(item->type.name);
    return others.size() == 1 ? fmt::format(": write on=\"{}\"{}", *others.begin(), Write(word, value)) : "";
}

// The parameter that is mostly written there: damage="sting" makes `sting` the one for `damage`.
std::string_view FieldAdvice::UsualVariable(std::string_view word, const Node& definition) const {
    const auto values = values_.find(word);
    std::string_view usual;
    int most = 0;
    if (values != values_.end())
        for (const auto& [value, count] : values->second)
            if (count > most && value != "name" && definition.Find(value)) usual = value, most = count;
    return usual;
}

// In the template's own words: the range of the <with.TravelStrait> in a <Bolt> is its `far`.
std::string_view FieldAdvice::ParameterBehind(std::string_view word, const Node& definition) {
    for (const Node& child : definition.children) {
        const std::string_view parameter = ParameterIn(child.Get(word));
        if (!parameter.empty()) return parameter;
        if (const std::string_view below = ParameterBehind(word, child); !below.empty()) return below;
    }
    return "";
}

std::string FieldAdvice::OnElement(const Fault& fault, const Element& element) const {
    const ComponentClass& type = ComponentClass::Named(fault.owner);
    const std::string_view word = fault.word, value = element.node->Get(word);
    if ((word == "range" || word == "radius") && type.IsA("SupportBehavior")) return ": it reaches as far as its tower";
    if (const auto used = templates_.find(ClassIn(element.node->name)); used != templates_.end()) {
        std::string_view name = UsualVariable(word, *used->second);
        if (name.empty()) name = ParameterBehind(word, *used->second);
        if (!name.empty()) return fmt::format(": write{}", Write(name, value));
        if (word == "lifespan" || word == "time")
            if (name = ParameterBehind("range", *used->second); !name.empty())
                return fmt::format(": how far it flies is {}=", name);
    }
    if (const std::string_view habit = HabitFor(word, type); !habit.empty())
        return fmt::format(": write{}", Write(habit, value));
    for (const CascadingItem* owner : session_.project.Everything()) {
        if (&owner->type != &type || KeyOf(owner->place) != KeyOf(fault.place)) continue;
        if (const std::string above = OnOwner(*owner, word, value); !above.empty()) return above;
        if (const std::string below = OnPart(*owner, element, word); !below.empty()) return below;
        break;
    }
    return OnNeighbour(type, word);
}

// The range of a <Weapon> is that of its attack, which follows the `reach` of the tower.
std::string FieldAdvice::OnOwner(const CascadingItem& item, std::string_view word, std::string_view value) const {
    const CascadingItem* tower = item.object.GetInParents("Tower");
    for (const SceneObject* object = item.object.parent; tower && object; object = object->parent)
        for (const auto& above : object->items) {
            const int index = above->type.FieldIndex(word);
            for (const CascadingItem* variable : tower->object.Find("Variable", Scope::Own))
                if (index >= 0 && above->slots[index].text == variable->id)
                    return fmt::format(": it is that of the {}, so write{} for the tower", above->type.name,
                                       Write(variable->id, value));
        }
    return "";
}

// What stands on it or below, as it is written there.
std::string FieldAdvice::OnPart(const CascadingItem& owner, const Element& element, std::string_view word) const {
    const std::string_view usual = UsualPartWith(word, owner.type);
    for (const CascadingItem* item : owner.object.Find("Component", Scope::BelowWithInactive)) {
        const Origin origin = OriginOf(*item);
        if (origin.empty() || origin.back() == &element || item->type.name != usual) continue;
        const Node& written = *origin.back()->node;
        const auto used = templates_.find(ClassIn(written.name));
        const bool takesIt = used == templates_.end() || item->isElement ? item->type.FieldIndex(word) >= 0
                                                                         : used->second->Find(word) != nullptr;
        // As the pierce of a <Shell>, which goes off once.
        const bool isFixed = std::ranges::any_of(origin, [&](const Element* one) {
            return one->node != &written && util::ParseNumber<double>(one->node->Get(word));
        });
        if (takesIt && !isFixed) return fmt::format(": write it into <{}>", written.name.View());
    }
    return "";
}

// Many have a lifespan. That of a shot is mostly one of its Age, and never one of what it does to whom it hits.
std::string_view FieldAdvice::UsualPartWith(std::string_view word, const ComponentClass& type) const {
    std::map<std::string_view, int> counts;
    for (const CascadingItem* owner : session_.project.All(type.name))
        for (const CascadingItem* item : owner->object.Find("Component", Scope::BelowWithInactive))
            if (item->type.FieldIndex(word) >= 0) ++counts[item->type.name];
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? "" : most->first;
}

// The speed of a <Projectile> is one of the <with.TravelStrait> that most have beside it.
std::string FieldAdvice::OnNeighbour(const ComponentClass& type, std::string_view word) const {
    std::map<std::string_view, int> counts;
    for (const CascadingItem* item : session_.project.Everything())
        if (!item->isElement && item->type.FieldIndex(word) >= 0 && item->object.Get(type.name))
            ++counts[item->type.name];
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? "" : fmt::format(": <with.{} {}=…/> has it", most->first, word);
}

std::string FieldAdvice::OnField(const Fault& fault) const {
    const ComponentClass* type = ComponentClass::Find(fault.owner);
    const Element* element = ElementWith(fault.place, fault.word, fault.owner);
    if (!element) return "";
    const Node& node = *element->node;
    SceneObject* state = StateOf(fault);
    std::string advice;
    if (node.name == "Set" && state) advice = OnEdit(node, fault.word, fault.owner, *state);
    else if (type) advice = OnElement(fault, *element);
    if (!advice.empty()) return advice;
    // The template of the element, or that of an edit which was given more than it takes: <Faster on="Weapon" by="2"/>.
    const std::string_view name = node.name == "Set" ? element->within : ClassIn(node.name);
    const auto used = templates_.find(name);
    const auto parameters = used == templates_.end() ? std::vector<std::string_view>() : ParametersOf(*used->second);
    std::vector<std::string_view> names = parameters;
    if (type)
        for (const Field& field : type->fields) names.push_back(field.name);
    for (const std::string_view known : names)
        if (IsSlip(fault.word, known)) return fmt::format(": did you mean '{}'?", known);
    if (state && !parameters.empty()) return fmt::format(": <{}> has only {}", name, fmt::join(parameters, ", "));
    if (!type) return "";
    const std::string example = parameters.empty() ? ExampleOf(*type) : "";
    return example.empty() ? ListFields(*type, parameters) : fmt::format(": others write {}", example);
}

// The one that says most.
std::string FieldAdvice::ExampleOf(const ComponentClass& type) const {
    constexpr std::size_t kMost = 8;
    const Node* best = nullptr;
    for (const auto& [place, elements] : elements_)
        for (const Element& element : elements) {
            const Node& node = *element.node;
            const auto isField = [&](const engine::xml::Attribute& one) {
                return one.name == "name" || one.name == "id" ||
                       (type.FieldIndex(one.name) >= 0 && ParameterIn(one.value).empty());
            };
            if (ClassIn(node.name) == type.name && node.attributes.size() <= kMost &&
                std::ranges::all_of(node.attributes, isField) &&
                node.attributes.size() > (best ? best->attributes.size() : 0))
                best = &node;
        }
    if (!best) return "";
    std::string example = fmt::format("<{}", best->name.View());
    for (const auto& [name, value] : best->attributes) example += Write(name, value);
    return example + (best->children.empty() ? "/>" : ">");
}

std::string_view FieldAdvice::UsualHolderOf(const ComponentClass& type) const {
    std::map<std::string_view, int> counts;
    for (const CascadingItem* item : session_.project.All(type.name))
        if (const CascadingItem& holder = *item->object.items.front(); holder.isElement && &holder != item)
            ++counts[holder.type.name];
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? "" : most->first;
}

// 'Quill' is the shot of another tower, and this one has others.
std::string FieldAdvice::ListKin(std::string_view word, const Items& here) const {
    for (const CascadingItem* element : session_.project.Everything()) {
        if (!element->isElement || element->object.name != word) continue;
        std::set<std::string_view> names;
        for (const CascadingItem* item : here)
            if (&item->type == &element->type && item->isElement) names.insert(item->object.name);
        if (!names.empty())
            return fmt::format(": it is another tower's {}, and this one has '{}'", element->type.name,
                               fmt::join(names, "', '"));
    }
    return "";
}

std::string FieldAdvice::OnSelector(const Fault& fault) const {
    const std::string_view word = fault.word, name = ClassIn(word);
    SceneObject* state = StateOf(fault);
    if (!state) return "";
    if (word == "Upgrade" || session_.Find("Upgrade", word))
        return ": edits change the tower, so write this into <Upgrade …> itself";
    if (name != word && ComponentClass::Find(name)) return fmt::format(": write '{}'", name);
    if (word == state->name.View().substr(0, state->name.View().find_first_of("- "))) return ": write 'Tower'";
    const Items all = state->Find("Component", Scope::BelowWithInactive);
    const std::string_view id = word.substr(word.starts_with('#'));
    if (word != id && !Select(*state, id).empty()) return fmt::format(": write '{}'", id);
    for (const CascadingItem* item : all)
        if (!item->id.IsNullOrEmpty() && (item->id == id || (word != id && IsSlip(id, item->id))))
            return fmt::format(": write '#{}'", item->id.View());
    for (const CascadingItem* item : all)
        for (const char* status : {"mutationId", "mutatorId"})
            if (const int index = item->type.FieldIndex(status); index >= 0 && item->slots[index].text == word)
                return fmt::format(": write '{}', as this is its {}", SelectorOf(*item, *state), status);
    // What forgot its <with.Stings/> has no Damage.
    if (const ComponentClass* type = ComponentClass::Find(word))
        for (const CascadingItem* item : all)
            if (item->isElement && item->type.name == UsualHolderOf(*type))
                return fmt::format(": <with.{}/> on the {} at {} adds one", word, item->type.name,
                                   OwnPlace(item->place).ToString());
    const std::size_t last = word.rfind('/') + 1;
    for (const CascadingItem* item : all)
        if (IsSlip(word.substr(last), item->type.name))
            return fmt::format(": write '{}{}'", word.substr(0, last), item->type.name);
    if (last > 0 && ComponentClass::Find(word.substr(last)) && !Select(*state, word.substr(0, last)).empty())
        return fmt::format(": <Add to=\"{}\"><with.{}/></Add> adds one", word.substr(0, last - 1), word.substr(last));
    const std::string_view used = ClassIn(word.substr(last));
    if (!templates_.contains(used)) return ListKin(word.substr(last), all);
    for (const CascadingItem* item : all)
        for (const Element* element : OriginOf(*item))
            if (ClassIn(element->node->name) == used)
                return fmt::format(
                    ": {} is a template, so write '{}{}'", used, word.substr(0, last),
                    item->isElement && !item->object.isState ? item->object.name.View() : item->type.name);
    return "";
}

}  // namespace designer
