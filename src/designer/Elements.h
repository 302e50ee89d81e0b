#pragma once

#include <string_view>

#include "engine/xml/Xml.h"

namespace engine {
class ComponentClass;
}

namespace designer {

// The class of components that an element brings: <with.Popup> and <Popup> bring the same.
inline std::string_view ClassIn(std::string_view element) {
    constexpr std::string_view kWith = "with.";
    return element.starts_with(kWith) ? element.substr(kWith.size()) : element;
}

// Visits an element and all below it.
template <class Visit>
void ForEachElement(const engine::xml::Node& node, const Visit& visit) {
    if (node.IsElement()) visit(node);
    for (const engine::xml::Node& child : node.children) ForEachElement(child, visit);
}

// That a released game hides it.
bool IsForDevelopers(const engine::xml::Node& object);

// Visits all that players may see.
template <class Visit>
void ForEachPlayersElement(const engine::xml::Node& node, const Visit& visit) {
    if (IsForDevelopers(node)) return;
    if (node.IsElement()) visit(node);
    for (const engine::xml::Node& child : node.children) ForEachPlayersElement(child, visit);
}

// That its object gets a component of that class, or of one derived from it.
bool Brings(const engine::xml::Node& object, const engine::ComponentClass& wanted);

}  // namespace designer
