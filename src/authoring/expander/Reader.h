#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "authoring/cascade/CascadingItem.h"

namespace engine::xml {
class Library;
}

namespace authoring {

using engine::xml::Attribute;
using engine::xml::Node;

// Reads every document below the folder into the project, and writes out what they say in short: the states of the
// families, the variants of the units, the usual names of pictures.
void ReadDocuments(Project& project, engine::xml::Library& library, std::string_view folder);

// Turns elements into objects and components. Whatever it cannot place is refused, and left out.
class Reader {
public:
    explicit Reader(Project& project) : project(project) {}

    Project& project;

    struct UnitToVary {
        SceneObject* unit;
        std::vector<Text> variants;
    };
    std::vector<UnitToVary> units;
    std::size_t idleEdits = 0;  // faults that leave nothing out

    const ItemClass* ClassOf(std::string_view name, const Place& place);  // none is refused
    void ReadChildren(const Node& node, SceneObject& into);
    void ReadChild(const Node& node, SceneObject& into);
    SceneObject* ReadObject(const Node& node, SceneObject& parent);

    // False for an attribute that is not theirs.
    bool SetOn(SceneObject& object, const Attribute& attribute, const Place& place);
    bool SetOn(CascadingItem& item, const Attribute& attribute, const Place& place);
    // An object has one emission: the last that is written, be it by a template, its user or an upgrade.
    static void KeepLastEmission(SceneObject& object);
    void RefuseAttribute(const ItemClass* type, const Attribute& attribute, const Place& place, Text state = nullptr);

private:
    void ReadComponent(const Node& node, SceneObject& on);
    Text FreeName(const Node& node, const SceneObject& parent);
    bool Flag(const Attribute& attribute, const Place& place);
};

}  // namespace authoring
