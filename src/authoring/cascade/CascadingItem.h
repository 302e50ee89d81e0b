#pragma once

#include <optional>
#include <string>
#include <vector>

#include "authoring/cascade/ItemClass.h"
#include "authoring/cascade/SceneObject.h"
#include "models/core/Model.h"

namespace authoring {

// A field of one component: what the designer wrote, and what came of it.
struct Slot {
    Text text;  // absent: not stated. Empty: the parent's value
    Place place;
    bool isFresh = false;  // stated for this very state of a tower, not copied from its parent

    enum class State : std::uint8_t { Unknown, Calculating, Valid, Invalid };
    State state = State::Unknown;
    double number = 0;
    Text value;
    std::vector<void*> targets;  // of a reference
};

// An authoring component. Its fields are texts, which may build on the same field of its parent (`x`), of the root of
// its chain of parents (`b`) and of its tower's new base (`t`), and on variables. Texts are written while the documents
// are read and expanded; values, parents and definitions are worked out after that, once, when first asked for.
//
// A field that has no value is refused in the project's faults, and reads as 0, false, empty or none.
class CascadingItem {
public:
    CascadingItem(const ItemClass& type, SceneObject& object, Place place);

    const ItemClass& type;
    SceneObject& object;
    Place place;
    Text id = "";
    Text explicitParent;  // a reference
    Text only;            // the variant of a unit that alone has it
    bool enabled = true;
    bool isElement = false;  // its object is written as this component, and goes with it
    bool isAdded = false;    // by an upgrade: whatever stood in its place before is not its parent
    bool wasRead = false;    // somebody asked for its definition
    std::vector<Slot> slots;

    bool Is(std::string_view className) const { return type.IsA(className); }
    void Refuse(const Fault& fault) const;

    // Texts.
    Slot& GetExpression(std::string_view field);
    bool IsStated(std::string_view field) { return bool(GetExpression(field).text); }
    void State(std::string_view field, Text text);
    void StateIfNot(std::string_view field, Text text);
    void Refer(std::string_view field, const CascadingItem& target);  // without a search
    void CopyTexts(const CascadingItem& from);

    // Relatives.
    CascadingItem* Parent();
    CascadingItem* GetBase();
    CascadingItem* InNewBase();
    bool IsCopyOfParent();  // written for an earlier state, and in this one too because a state is a whole tree

    // Values.
    Slot& Calculated(int index);
    float Float(std::string_view field);
    int Int(std::string_view field);
    bool Bool(std::string_view field);
    Text String(std::string_view field);  // never absent
    Text Asset(std::string_view field) { return AssetId(String(field)); }
    std::vector<float> Numbers(std::string_view field);
    CascadingItem* Reference(std::string_view field);
    Items References(std::string_view field);
    SceneObject* ObjectIn(std::string_view field);
    std::vector<SceneObject*> ObjectsIn(std::string_view field);

    // Its definition; none if its class has none, or after a fault.
    Ref<Object> Def();
    template <class T>
    Ref<T> DefAs() {
        return Ref<T>(As<T>(Def()));
    }

private:
    CascadingItem* GetParent();
    CascadingItem* Anchor() const;
    CascadingItem* GetFromPath(const CascadingItem& otherAnchor) const;
    Slot& Calculated(std::string_view field);
    Ref<Object> Build();

    std::optional<CascadingItem*> parent_;
    Ref<Object> def_;
    int buildsUnderWay_ = 0;
};

// Ends the building of a definition whose fault has been told.
struct BuildFailed {};

}  // namespace authoring
