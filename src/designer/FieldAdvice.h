#pragma once

#include <list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "designer/Session.h"

namespace designer {

// What to write in a tower's document in place of a field or a selector that there is not. It looks at the tower
// itself, and at the templates that made it: most write what they know from there, as <Set on="Melon" worth="400"/>.
class FieldAdvice {
public:
    explicit FieldAdvice(Session& session);

    // As ": write on="Seed/ArcEmission"". Empty if it knows nothing that has to do with it.
    std::string OnField(const engine::xml::Fault& fault) const;
    std::string OnSelector(const engine::xml::Fault& fault) const;

private:
    struct Element {
        const engine::xml::Node* node;
        std::string_view within;  // the template that it is written in
    };
    using Origin = std::vector<const Element*>;  // <with.Damage> in a template, <with.Hurts> in another, <with.Stings>

    void Read(const engine::xml::Node& node, std::string_view within);
    const Element* ElementAt(const Place& place, std::string_view name) const;
    const Element* ElementWith(const Place& place, std::string_view attribute, std::string_view owner) const;
    Origin OriginOf(const CascadingItem& item) const;
    std::string FieldsFor(const CascadingItem& item, std::string_view word, std::string_view value) const;
    std::string OnEdit(const engine::xml::Node& edit, std::string_view word, std::string_view owner,
                       SceneObject& state) const;
    std::string OnElement(const engine::xml::Fault& fault, const Element& element) const;
    std::string_view UsualHolderOf(const ComponentClass& type) const;
    std::string ListKin(std::string_view word, const Items& here) const;
    std::string OnOwner(const CascadingItem& item, std::string_view word, std::string_view value) const;
    std::string OnPart(const CascadingItem& owner, const Element& element, std::string_view word) const;
    std::string ExampleOf(const ComponentClass& type) const;
    std::string_view UsualPartWith(std::string_view word, const ComponentClass& type) const;
    static std::string_view ParameterBehind(std::string_view word, const engine::xml::Node& definition);
    std::string OnNeighbour(const ComponentClass& type, std::string_view word) const;
    std::string_view UsualVariable(std::string_view word, const engine::xml::Node& definition) const;
    SceneObject* StateOf(const engine::xml::Fault& fault) const;

    Session& session_;
    std::list<engine::xml::Node> documents_;
    std::map<std::string, std::vector<Element>, std::less<>> elements_;  // by file and line
    std::map<std::string_view, const engine::xml::Node*> templates_;     // by the element that uses it, without "with."
    std::map<std::string_view, std::map<std::string_view, int>> values_;  // of each attribute, and how often
};

}  // namespace designer
