#include "engine/ui/Controls.h"
#include "designer/rules/Rules.h"
#include "engine/objects/Component.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"

// Controls that do nothing. A script's `check` tells of those that are covered or off the screen.
namespace designer {
namespace {

using engine::ComponentClass;

bool IsOfGame(const ComponentClass* type) { return type && !type->isOfEngine; }

// The objects that the game's classes in this document refer to.
NameSet NamesInUse(const Node& document) {
    NameSet names;
    ForEachElement(document, [&](const Node& node) {
        const ComponentClass* type = ComponentClass::Find(ClassIn(node.name));
        if (!IsOfGame(type) && !node.name.StartsWith("field.")) return;
        if (type) names.insert(FieldsOf(*type).begin(), FieldsOf(*type).end());
        for (const auto& [name, value] : node.attributes)
            if (name != "name")
                for (const std::string_view part : util::Split(value, '/')) names.emplace(part);
    });
    return names;
}

bool HasCode(const Node& object) {
    return std::ranges::any_of(object.children, [](const Node& child) {
        return child.name.StartsWith("with.") && IsOfGame(ComponentClass::Find(ClassIn(child.name)));
    });
}

// Who is known to some class is heard by it, and so may all be that is below. But a screen says nothing of its parts.
void CheckButtons(Session& session, const Node& node, const NameSet& known, bool isHeard) {
    const std::string_view name = node.Get("name");
    isHeard |= !name.empty() && known.contains(name);
    if (Brings(node, widgets::ScreenTransition::componentClass)) isHeard = false;
    const ComponentClass* type = ComponentClass::Find(node.name);
    if (type && type->IsA(engine::Button::componentClass) && !node.Find("click") && !isHeard && !HasCode(node))
        session.faults.Refuse(OwnPlace(node.place),
                              "nobody hears a click on this button: write click=, or name it in the FIELDS of a class");
    for (const Node& child : node.children) CheckButtons(session, child, known, isHeard);
}

}  // namespace

void CheckControls(Session& session) {
    for (const auto& [file, document] : session.Documents("scenes")) {
        if (file.starts_with(kForDevelopers)) continue;
        CheckButtons(session, document, NamesInUse(document), false);
        ForEachElement(document, [&](const Node& node) {
            for (const Node& child : node.name == "ScrollView" ? node.children : std::vector<Node>())
                if ((child.name == "Column" || child.name == "Row" || child.name == "Grid") &&
                    child.Get("fit") != "true")
                    session.faults.Refuse(child.place,
                                          "a list that scrolls needs fit=\"true\": it is as long as its lines");
        });
    }
}

}  // namespace designer
