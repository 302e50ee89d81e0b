/*
 * Builds, copies and searches the tree of objects that stands for the authoring documents. Each
 * object owns its children and its components, and points back to its parent, which Add sets; an
 * object without a parent is the top of its tree. Searches downwards by class go through Find,
 * which the scope steers, and searches upwards follow the parents. Paths are made from the names
 * along the way.
 */
#include "authoring/cascade/SceneObject.h"

#include <algorithm>

#include "authoring/cascade/CascadingItem.h"

namespace authoring {

SceneObject::SceneObject(Project& project, Text name, Place place) : project(project), name(name), place(place) {}
SceneObject::~SceneObject() = default;

SceneObject& SceneObject::Add(std::unique_ptr<SceneObject> child) {
    child->parent = this;
    return *children.emplace_back(std::move(child));
}

SceneObject& SceneObject::AddChild(Text childName) {
    return Add(std::make_unique<SceneObject>(project, childName, place));
}

CascadingItem& SceneObject::AddItem(const ItemClass& type, Place at) {
    return *items.emplace_back(std::make_unique<CascadingItem>(type, *this, at));
}

// Destroys the child with all below it, so no pointer into that part may be used afterwards.
void SceneObject::Remove(const SceneObject& child) {
    std::erase_if(children, [&](const auto& own) { return own.get() == &child; });
}

void SceneObject::Remove(const CascadingItem& item) {
    std::erase_if(items, [&](const auto& own) { return own.get() == &item; });
}

// The copy has no parent until someone adds it, but its own children get theirs here. Components
// are made anew, so each belongs to the copied object and not to this one.
std::unique_ptr<SceneObject> SceneObject::Copy() const {
    auto copy = std::make_unique<SceneObject>(project, name, place);
    copy->tag = tag;
    copy->asset = asset;
    copy->only = only;
    copy->position = position;
    copy->scale = scale;
    copy->isActive = isActive;
    copy->isState = isState;
    for (const auto& item : items) copy->AddItem(item->type, item->place).CopyTexts(*item);
    for (const auto& child : children) copy->Add(child->Copy());
    return copy;
}

SceneObject* SceneObject::Child(std::string_view childName) const {
    for (const auto& child : children)
        if (child->name == childName) return child.get();
    return nullptr;
}

SceneObject* SceneObject::Follow(std::string_view path) {
    if (path.empty()) return this;
    const std::size_t slash = path.find('/');
    SceneObject* child = Child(path.substr(0, slash));
    // Goes on only below the first child of that name: if just a second Weapon has a Quill,
    // "Weapon/Quill" still gives null.
    return child && slash != std::string_view::npos ? child->Follow(path.substr(slash + 1)) : child;
}

int SceneObject::SiblingIndex() const {
    // The top object has no siblings to count. Elsewhere inactive siblings count too.
    if (!parent) return -1;
    const auto isThis = [&](const auto& sibling) { return sibling.get() == this; };
    return static_cast<int>(std::ranges::find_if(parent->children, isThis) - parent->children.begin());
}

const SceneObject& SceneObject::Document() const { return parent ? parent->Document() : *this; }

Text SceneObject::StateName() const {
    // The nearest state outwards, this object included; null when there is none.
    if (isState) return name;
    return parent ? parent->StateName() : nullptr;
}

// ---- searching ------------------------------------------------------------------------------------------------------

Items SceneObject::Find(std::string_view className, Scope scope) const {
    Items found;
    Find(ItemClass::Named(className), scope, found);
    return found;
}

void SceneObject::Find(const ItemClass& wanted, Scope scope, Items& found) const {
    for (const auto& item : items)
        if (item->type.IsA(wanted)) found.push_back(item.get());
    if (scope == Scope::Own) return;
    for (const auto& child : children) {
        // OwnAndChildren turns into Own one level down, which ends the search there. An inactive
        // child hides all that lies below it, unless the scope includes the inactive.
        if (child->isActive || scope == Scope::BelowWithInactive)
            child->Find(wanted, scope == Scope::OwnAndChildren ? Scope::Own : scope, found);
    }
}

CascadingItem* SceneObject::Get(std::string_view className) const {
    const ItemClass& wanted = ItemClass::Named(className);
    for (const auto& item : items)
        if (item->type.IsA(wanted)) return item.get();
    return nullptr;
}

CascadingItem* SceneObject::GetInParents(std::string_view className) const {
    if (CascadingItem* own = Get(className)) return own;
    return parent ? parent->GetInParents(className) : nullptr;
}

CascadingItem* SceneObject::GetComponentInImediateChildren(std::string_view className) const {
    for (const auto& child : children) {
        // Unlike GetComponentsInImediateChildren, this leaves out the object's own components.
        if (CascadingItem* item = child->isActive ? child->Get(className) : nullptr) return item;
    }
    return nullptr;
}

Items SceneObject::GetComponentsInImediateChildren(std::string_view className) const {
    return Find(className, Scope::OwnAndChildren);
}

std::vector<SceneObject*> SceneObject::ActiveObjects() {
    std::vector<SceneObject*> all{this};
    for (const auto& child : children) {
        if (!child->isActive) continue;
        const std::vector<SceneObject*> below = child->ActiveObjects();
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

// ---- assets ---------------------------------------------------------------------------------------------------------

Text SceneObject::GetGameObjectPath() const {
    if (asset) return AssetId(asset);
    std::string path;
    const SceneObject* at = this;
    // Puts each name before the path so far: from Quill up through Weapon in a document Tower,
    // "Quill" becomes "Weapon/Quill", and the result is "Tower:Weapon/Quill". The document itself
    // gives "Tower:".
    for (; at->parent; at = at->parent) path = std::string(at->name.View()) + (path.empty() ? "" : "/") + path;
    return at->name + (":" + path);
}

Text AssetId(Text assetName) {
    if (assetName.IsNullOrEmpty()) return nullptr;
    return "Prefab:Assets/" + std::string(assetName.View()) + ".prefab";
}

}  // namespace authoring
