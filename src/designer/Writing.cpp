/*
 * Indexes the game's documents as they were written, then traces a finished component back to the
 * elements and templates that made it. The constructor walks each document once and fills three
 * maps: elements by place, templates by name, and attribute values with their counts. The queries
 * only read these maps. OriginOf is the base of FieldsFor: it climbs from a component's element
 * through the uses of templates, and FieldsFor follows a parameter along that chain to the fields
 * that it fills. The maps hold pointers and views into the documents, which therefore have to
 * outlive this object.
 */
#include "designer/Writing.h"

#include <fmt/core.h>

#include <algorithm>

#include "authoring/cascade/Evaluator.h"
#include "designer/Elements.h"
#include "designer/Slips.h"

namespace designer {
namespace {

using engine::xml::Node;

// "carriers" in "$(carriers) == 0".
std::string_view ParameterIn(std::string_view text) {
    // Only the first parameter counts. In the example `$(` is at 0 and `)` at 10, so 8 characters
    // are taken from 2 on. The result is a view into the text.
    const std::size_t begin = text.find("$(");
    return begin == text.npos ? "" : text.substr(begin + 2, text.find(')', begin) - begin - 2);
}

// The range of the <with.TravelStrait> in a <Bolt> is its `far`.
std::string_view ParameterBehind(std::string_view word, const Node& definition) {
    // Depth first, and the first parameter found wins. The attributes of the definition itself are
    // not looked at, as they are its parameters and not their uses.
    for (const Node& child : definition.children) {
        const std::string_view parameter = ParameterIn(child.Get(word));
        if (!parameter.empty()) return parameter;
        if (const std::string_view below = ParameterBehind(word, child); !below.empty()) return below;
    }
    return "";
}

// What a template would have made of the value: preventMutation="false" of carriers="0.5".
std::string WriteFilled(const Field& field, std::string text, std::string_view value) {
    const std::string parameter = fmt::format("$({})", ParameterIn(text));
    if (text == parameter) return Write(field.name, value);
    if (UsesName(value, "x")) return fmt::format(" {}=…", field.name);  // `x` is something else there
    // Goes on behind the inserted value, so that a value which contains the parameter itself is
    // not filled again without end.
    for (std::size_t at = 0; (at = text.find(parameter, at)) != text.npos; at += value.size())
        text.replace(at, parameter.size(), value);
    try {
        // No variable has a value here. "$(carriers) == 0" with 0.5 has become "0.5 == 0", which
        // gives 0 and, for a Bool, "false". For other kinds the filled text is written as it is,
        // not its result.
        const double result = Evaluate(text, [](std::string_view) { return std::nullopt; });
        if (field.kind == Kind::Bool) return Write(field.name, result != 0 ? "true" : "false");
    } catch (const ExpressionError&) {}  // it uses variables
    return Write(field.name, text);
}

}  // namespace

std::string Write(std::string_view field, std::string_view value) { return fmt::format(" {}=\"{}\"", field, value); }

Writing::Writing(Session& session) {
    for (const Document& document : session.AsWritten())
        if (document.file.starts_with("game/")) Read(document.root, "");
}

void Writing::Read(const Node& node, std::string_view within) {
    if (node.name == "template") {
        within = ClassIn(node.Get("name"));
        // Of two templates with the same name the first stays. From here on the children count as
        // written within this one; outside of templates `within` is empty, which ends the climb in
        // OriginOf.
        templates_.emplace(within, &node);
    } else if (node.IsElement()) {
        elements_[node.place.ToString()].push_back({&node, within});
    }
    for (const engine::xml::Attribute& attribute : node.attributes) ++values_[attribute.name][attribute.value];
    for (const Node& child : node.children) Read(child, within);
}

const Node* Writing::TemplateFor(std::string_view element) const {
    const auto used = templates_.find(ClassIn(element));
    return used == templates_.end() ? nullptr : used->second;
}

std::vector<std::string_view> Writing::ParametersOf(const Node& definition) {
    std::vector<std::string_view> names;
    for (const engine::xml::Attribute& parameter : definition.attributes)
        if (parameter.name != "name") names.push_back(parameter.name);
    return names;
}

std::string_view Writing::ParameterFor(std::string_view word, const Node& definition) const {
    std::map<std::string_view, int> parameters;
    // Counts how often `word` is written with the bare name of a parameter of this definition:
    // with "sting" 4 times and "far" once, "sting" wins. "name" is left out because it names the
    // template. Values such as "$(far)" do not match here and are left to ParameterBehind.
    if (const auto values = values_.find(word); values != values_.end())
        for (const auto& [value, count] : values->second)
            if (value != "name" && definition.Find(value)) parameters[value] = count;
    return parameters.empty() ? ParameterBehind(word, definition) : MostFrequent(parameters);
}

// A line may have others.
const Writing::Element* Writing::ElementWith(const Place& place, std::string_view attribute,
                                             std::string_view owner) const {
    // An element of another component class on the same line is passed over. One that uses a
    // template is not, even if a class has the same name, since it may hand the attribute on.
    const auto isOther = [&](std::string_view name) {
        return name != owner && ComponentClass::Find(name) && !templates_.contains(name);
    };
    if (const auto line = elements_.find(place.ToString()); line != elements_.end())
        for (const Element& element : line->second)
            if (element.node->Find(attribute) && !isOther(ClassIn(element.node->name))) return &element;
    // Nothing on this line has it, so the search goes on where the template was used, until there
    // is no use left.
    return place.use ? ElementWith(*place.use, attribute, owner) : nullptr;
}

Writing::Origin Writing::OriginOf(const CascadingItem& item) const {
    Origin origin;
    std::string_view name = item.type.name;
    // Each round looks for the element called `name` on one line, then moves to the use of the
    // template around it. So origin[0] is the component's own element, and origin[1] the use of
    // the template which holds that.
    for (const Place* place = &item.place; place && !name.empty(); place = place->use.get()) {
        const auto line = elements_.find(place->ToString());
        if (line == elements_.end()) break;
        const auto element =
            std::ranges::find(line->second, name, [](const Element& one) { return ClassIn(one.node->name); });
        if (element == line->second.end()) break;
        origin.push_back(&*element);
        name = element->within;
    }
    return origin;
}

std::string Writing::FieldsFor(const CascadingItem& item, std::string_view word, std::string_view value) const {
    if (item.type.FieldIndex(word) >= 0) return Write(word, value);
    const Origin origin = OriginOf(item);
    // Whether a text gets its value from `word`, through however many templates. With
    // amount="$(hurt)" at step 0 and hurt="$(sting)" at step 1, "sting" is found in the second
    // round. A use that does not give the parameter ends the search.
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

std::string Writing::ExampleOf(const ComponentClass& type) const {
    constexpr std::size_t kMost = 8;
    const auto isPlain = [&](const engine::xml::Attribute& one) {
        return one.name == "name" || one.name == "id" ||
               (type.FieldIndex(one.name) >= 0 && ParameterIn(one.value).empty());
    };
    const Node* best = nullptr;
    // The most attributes win, up to kMost, and of equals the first in the order of the map. An
    // element without attributes is never chosen, so a class may have no example.
    for (const auto& [place, elements] : elements_)
        for (const auto& [node, within] : elements)
            if (ClassIn(node->name) == type.name && node->attributes.size() <= kMost &&
                node->attributes.size() > (best ? best->attributes.size() : 0) &&
                std::ranges::all_of(node->attributes, isPlain))
                best = node;
    if (!best) return "";
    std::string example = fmt::format("<{}", best->name.View());
    for (const auto& [name, value] : best->attributes) example += Write(name, value);
    return example + (best->children.empty() ? "/>" : ">");
}

}  // namespace designer
