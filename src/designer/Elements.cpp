#include "designer/Elements.h"

#include <algorithm>

#include "engine/objects/Component.h"

namespace designer {

bool Brings(const Node& object, const engine::ComponentClass& wanted) {
    const auto isIt = [&](const Node& node) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(ClassIn(node.name));
        return type && type->IsA(wanted);
    };
    const auto isOnIt = [&](const Node& child) { return child.name.StartsWith("with.") && isIt(child); };
    return isIt(object) || std::ranges::any_of(object.children, isOnIt);
}

}  // namespace designer
