#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "models/core/ClassInfo.h"

namespace authoring {

using namespace models;

class CascadingItem;
class ItemClass;

// What a designer writes into a field.
enum class Kind {
    Float,  // these three are formulas
    Int,
    Bool,
    Text,   // these three may hold {variables}
    Asset,  // by name: "Shots/Quill"
    Numbers,
    Component,  // these four are names or paths, the lists separated by commas
    Components,
    Object,
    Objects,
};

struct Field {
    std::string_view name;
    Kind kind = Kind::Float;
    std::string_view start;      // its text when nobody states one and there is no parent to take it from
    std::string_view className;  // of the components that it refers to
    bool isRequired = false;
    bool isTruthText = false;

    bool IsFormula() const { return kind <= Kind::Bool; }
    bool IsReference() const { return kind >= Kind::Component; }
};

// One field of the definition, and how it comes from a field of the component.
struct Feed {
    using Convert = void (*)(CascadingItem& item, const Feed& feed, Object& definition);
    Convert convert = nullptr;
    std::string_view from;
    std::string_view to;
    std::string_view detail;  // what else the conversion needs: a class to gather, a second field
    const FieldInfo* target = nullptr;
};

// Where the name of a definition comes from.
enum class Naming { Id, Object, ObjectAndId };

// A class of authoring components. All of them are rows of one table, see components/Row.h.
class ItemClass {
public:
    using Step = void (*)(CascadingItem& item, Object& definition);
    using Relative = CascadingItem* (*)(CascadingItem& item);

    static const ItemClass* Find(std::string_view name);
    static const ItemClass& Named(std::string_view name);  // for names that the program itself knows
    static const std::vector<const ItemClass*>& All();     // family by family

    std::string_view name;
    const ItemClass* base = nullptr;
    const ClassInfo* definition = nullptr;  // none: it only holds values that others read
    std::vector<Field> fields;
    std::vector<std::vector<std::string_view>> needs;  // without one field of each list it is of no use

    bool isAbstract = false;
    bool isProxy = false;   // its parent is the component in its place within the parent of its anchor
    bool isAnchor = false;  // a tower or a unit
    bool caches = false;    // whoever asks gets the same definition
    Naming naming = Naming::Id;
    Relative getParent = nullptr;   // of an anchor, when it names none
    Relative getNewBase = nullptr;  // what `t` stands for, in an anchor and below it

    std::vector<Feed> feeds;
    std::vector<Step> steps;       // after the feeds
    std::vector<Step> laterSteps;  // on the finished definition, which others can already refer to

    bool IsA(const ItemClass& other) const { return this == &other || (base && base->IsA(other)); }
    bool IsA(std::string_view other) const { return IsA(Named(other)); }
    int FieldIndex(std::string_view fieldName) const;  // -1 for none
};

}  // namespace authoring
