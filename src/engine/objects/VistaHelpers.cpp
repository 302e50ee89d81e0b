/*
 * Finds objects by name and visits them by layer. The visitors hand Object::Search a callback that
 * returns false, so that no object ends the walk early.
 */
#include "engine/objects/VistaHelpers.h"

namespace engine::VistaHelpers {

// The list is a copy and does not follow later changes to the roots.
std::vector<Object*> GetAllRootObjects() {
    std::vector<Object*> roots;
    for (const Scene* scene : Stage::Current().Scenes())
        roots.insert(roots.end(), scene->Roots().begin(), scene->Roots().end());
    return roots;
}

Object* FindObject(const Object& parent, std::string_view name) {
    return parent.Search(Reach::all, [name](Object& object) { return object.name == name; });
}

// Never tests `parent` itself, and gives null if nothing below it matches.
Object* FindDeepChild(const Object& parent, std::string_view name) {
    if (Object* child = parent.FindChild(name)) return child;
    for (const Object* child : parent.Children()) {
        if (Object* found = FindDeepChild(*child, name)) return found;
    }
    return nullptr;
}

void SetLayerRecursively(Object& object, util::Text layer) {
    object.Search(Reach::active, [layer](Object& one) {
        one.layer = layer;
        return false;
    });
}

void ForEachChildInLayer(const Object& object, util::Text layer, util::FunctionRef<void(Object&)> callback) {
    object.Search(Reach::active, [&](Object& one) {
        if (one.layer == layer) callback(one);
        return false;
    });
}

// Adds plain positions, without the parent's rotation or scale: (10, 5) in a parent at (100, 50)
// gives (110, 55).
Vector2 GetUIPosition(const Object& element) {
    const Vector3 offset = element.Parent() ? element.Parent()->LocalPosition() : Vector3{0, 0, 0};
    return (element.LocalPosition() + offset).ToVector2();
}

}  // namespace engine::VistaHelpers
