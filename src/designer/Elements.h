#pragma once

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

// That this object of a scene gets a component of that class, or of one derived from it.
bool Brings(const Node& object, const engine::ComponentClass& wanted);

}  // namespace designer
