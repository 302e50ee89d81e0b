#pragma once

#include <set>
#include <string>

#include "engine/xml/Xml.h"

namespace engine {
class ComponentClass;
}

namespace designer {

using engine::xml::Node;

// Visits an element and all below it.
template <class Visit>
void ForEachElement(const Node& node, const Visit& visit) {
    if (node.IsElement()) visit(node);
    for (const Node& child : node.children) ForEachElement(child, visit);
}

// The class of components that an element brings: <with.Popup> and <Popup> bring the same.
inline std::string_view ClassIn(std::string_view element) {
    constexpr std::string_view kWith = "with.";
    return element.starts_with(kWith) ? element.substr(kWith.size()) : element;
}

// What a class of components calls its fields, and mostly the objects to which they refer.
using NameSet = std::set<std::string, std::less<>>;
const NameSet& FieldsOf(const engine::ComponentClass& type);

// That this object of a scene gets a component of that class, or of one derived from it.
bool Brings(const Node& object, const engine::ComponentClass& wanted);

}  // namespace designer
