#include "designer/Elements.h"

#include <algorithm>

#include "engine/objects/Component.h"

namespace designer {

bool IsForDevelopers(const engine::xml::Node& object) {
    return std::ranges::any_of(object.children, [](const engine::xml::Node& child) {
        return child.name == "with.TurnOffOnRelease" || child.name.View().find("Debug") != std::string_view::npos;
    });
}

bool Brings(const engine::xml::Node& object, const engine::ComponentClass& wanted) {
    const auto isIt = [&](std::string_view name) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(name);
        return type && type->IsA(wanted);
    };
    return isIt(object.name) || std::ranges::any_of(object.children, [&](const engine::xml::Node& child) {
               return child.name.StartsWith("with.") && isIt(ClassIn(child.name));
           });
}

}  // namespace designer
