#pragma once

#include <string>
#include <string_view>

#include "designer/Writing.h"

namespace designer {

// What to write in a tower's document in place of a field that there is not. It looks at the tower itself, and at the
// templates that made it: most write what they know from there, as <Set on="Melon" worth="400"/>.
class FieldAdvice {
public:
    FieldAdvice(Session& session, const Writing& writing) : session_(session), writing_(writing) {}

    // As ": write on="Seed/ArcEmission"". Empty if it knows nothing that has to do with it.
    std::string On(const engine::xml::Fault& fault) const;

private:
    std::string OnEdit(const engine::xml::Node& edit, std::string_view word, std::string_view owner,
                       SceneObject& state) const;
    std::string OnElement(const engine::xml::Fault& fault, const Writing::Element& element) const;
    std::string OnUse(const engine::xml::Node& definition, std::string_view word, std::string_view value) const;
    std::string OnOwner(const CascadingItem& item, std::string_view word, std::string_view value) const;
    std::string OnPart(const CascadingItem& owner, const Writing::Element& element, std::string_view word) const;
    std::string OnNeighbour(const ComponentClass& type, std::string_view word) const;
    std::string ListFields(const ComponentClass* type, std::string_view element, std::string_view word,
                           bool isOfEdit) const;

    Session& session_;
    const Writing& writing_;
};

}  // namespace designer
