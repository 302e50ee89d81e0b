#pragma once

#include <string>
#include <string_view>

#include "designer/Writing.h"

namespace designer {

// What to write in place of a selector of an edit that matches nothing, as <Set on="Spray" …/>.
class SelectorAdvice {
public:
    SelectorAdvice(Session& session, const Writing& writing) : session_(session), writing_(writing) {}

    // As ": write 'Seed/ArcEmission'". Empty if the tower has nothing that is like it.
    std::string On(const engine::xml::Fault& fault) const;

private:
    std::string OnId(std::string_view word, SceneObject& state, const Items& all) const;
    std::string OnClass(std::string_view word, SceneObject& state, const Items& all) const;
    std::string OnTemplate(std::string_view word, const Items& all) const;
    std::string OnOtherTower(std::string_view word, const Items& all) const;
    std::string_view UsualHolderOf(const ComponentClass& type) const;

    Session& session_;
    const Writing& writing_;
};

// As an edit finds it: 'Seed', 'Seed/ArcEmission', 'Blast/Damage#fire'.
std::string SelectorOf(const CascadingItem& item, const SceneObject& state);

}  // namespace designer
