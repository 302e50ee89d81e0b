/*
 * Tells which field names a component class describes, and whether a scene object gets a component
 * of some class from its own element or from a "with." child directly under it.
 */
#include "designer/Elements.h"

#include <algorithm>
#include <map>

#include "engine/objects/Describe.h"
#include "engine/objects/Making.h"

namespace designer {

const NameSet& FieldsOf(const engine::ComponentClass& type) {
    // Filled at the first request for a class; one without make is kept with an empty set. Map
    // nodes do not move, so references returned earlier stay valid.
    static std::map<const engine::ComponentClass*, NameSet> known;
    const auto [fields, isNew] = known.try_emplace(&type);
    if (isNew && type.make) {
        engine::Fields f;
        engine::MakeComponent(type)->Describe(f);
        for (const auto& field : f.fields) fields->second.emplace(field.Name());
    }
    return fields->second;
}

bool Brings(const Node& object, const engine::ComponentClass& wanted) {
    const auto isIt = [&](const Node& node) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(ClassIn(node.name));
        return type && type->IsA(wanted);
    };
    const auto isOnIt = [&](const Node& child) { return child.name.StartsWith("with.") && isIt(child); };
    return isIt(object) || std::ranges::any_of(object.children, isOnIt);
}

}  // namespace designer
