#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "authoring/cascade/Refusals.h"
#include "util/Vectors.h"

namespace authoring {

class CascadingItem;
class ItemClass;
class Project;

using Items = std::vector<CascadingItem*>;

// Where components are looked for, seen from an object. The object itself counts whether it is active or not.
enum class Scope {
    Own,
    OwnAndChildren,  // the active ones
    Below,           // itself and all active objects below it, depth first
    BelowWithInactive,
};

// An element of an authoring document. Far lighter than the engine's objects: all content has some 30,000 of them, and
// none ever wakes.
class SceneObject {
public:
    SceneObject(Project& project, Text name, Place place);
    ~SceneObject();

    Project& project;
    Text name;
    Text tag;
    Text asset;  // the name of the asset that it stands for, wherever a definition takes the path of an object
    Text only;   // the variant of a unit that alone has it
    Place place;
    util::Vector3 position{0, 0, 0};
    util::Vector3 scale{1, 1, 1};
    bool isActive = true;
    bool isState = false;  // one form of a tower or unit: searches from outside see its name, but not into it
    SceneObject* parent = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<CascadingItem>> items;

    SceneObject& Add(std::unique_ptr<SceneObject> child);
    SceneObject& AddChild(Text childName);
    CascadingItem& AddItem(const ItemClass& type, Place at);
    void Remove(const SceneObject& child);
    void Remove(const CascadingItem& item);
    std::unique_ptr<SceneObject> Copy() const;  // with the texts of its fields, without their values

    SceneObject* Child(std::string_view childName) const;
    SceneObject* Follow(std::string_view path);  // names of children, joined by "/"
    int SiblingIndex() const;
    const SceneObject& Document() const;  // the top object
    Text StateName() const;               // of the state that it is part of, if any

    // Classes include those derived from them. Disabled components are found too.
    Items Find(std::string_view className, Scope scope) const;
    CascadingItem* Get(std::string_view className) const;
    CascadingItem* GetInParents(std::string_view className) const;  // the nearest, beginning here
    CascadingItem* GetComponentInImediateChildren(std::string_view className) const;
    Items GetComponentsInImediateChildren(std::string_view className) const;  // and its own
    std::vector<SceneObject*> ActiveObjects();                                // itself first, depth first

    // The id of its asset; without one the document's name, ":" and the names down to it, which no display can load.
    Text GetGameObjectPath() const;

private:
    void Find(const ItemClass& wanted, Scope scope, Items& found) const;
};

// "Shots/Quill" is known to the game as "Prefab:Assets/Shots/Quill.prefab". No name, no id.
Text AssetId(Text assetName);

}  // namespace authoring
