#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "designer/Session.h"

namespace designer {

// How the documents of the game are written: which element, and which templates within each other, made a component.
class Writing {
public:
    explicit Writing(Session& session);

    struct Element {
        const engine::xml::Node* node;
        std::string_view within;  // the template that it is written in
    };
    using Origin = std::vector<const Element*>;  // <with.Damage> in a template, <with.Hurts> in another, <with.Stings>
    Origin OriginOf(const CascadingItem& item) const;

    // Where the designer wrote it: in the element, or where a template was used that hands it on.
    const Element* ElementWith(const Place& place, std::string_view attribute, std::string_view owner) const;

    const engine::xml::Node* TemplateFor(std::string_view element) const;  // none if it is no use of one
    static std::vector<std::string_view> ParametersOf(const engine::xml::Node& definition);
    // "sting" of <Vezado> for `damage`: the parameter that is mostly written there, or from which it gets its value.
    std::string_view ParameterFor(std::string_view word, const engine::xml::Node& definition) const;

    // Which fields of the component have that name, or get their value from a parameter of that name: as they are
    // written for this value, with a blank before each.
    std::string FieldsFor(const CascadingItem& item, std::string_view word, std::string_view value) const;

    std::string ExampleOf(const ComponentClass& type) const;  // the one that says most

private:
    void Read(const engine::xml::Node& node, std::string_view within);

    std::map<std::string, std::vector<Element>, std::less<>> elements_;  // by file and line
    std::map<std::string_view, const engine::xml::Node*> templates_;     // by the element that uses it, without "with."
    std::map<std::string_view, std::map<std::string_view, int>> values_;  // of each attribute, and how often
};

std::string Write(std::string_view field, std::string_view value);  // ` field="value"`

}  // namespace designer
