#pragma once

#include "engine/objects/Stage.h"

// Searches by name, by layer, and across scenes. To find a component at, above or below one object, use the methods of
// Object.
namespace engine::VistaHelpers {

std::vector<Object*> GetAllRootObjects();  // of the active scenes, in the order of their loading

// Both find inactive objects too. The first goes depth first from `parent` itself; the second looks through an object's
// children before it goes into any of them.
Object* FindObject(const Object& parent, std::string_view name);
Object* FindDeepChild(const Object& parent, std::string_view name);

// Both leave out inactive children and what is below them; parents come first.
void SetLayerRecursively(Object& object, util::Text layer);
void ForEachChildInLayer(const Object& object, util::Text layer, util::FunctionRef<void(Object&)> callback);

Vector2 GetUIPosition(const Object& element);  // in the coordinates of its parent's parent

// On the object itself, else on an active child.
template <class T>
T* GetComponentInDirectChildren(const Object& object) {
    if (T* own = object.Get<T>()) return own;
    for (const Object* child : object.Children()) {
        if (T* found = child->IsActiveSelf() ? child->Get<T>() : nullptr) return found;
    }
    return nullptr;
}

template <class T>
T* GetEnabledComponent(const Object& object) {
    for (T* component : object.GetAll<T>()) {
        if (component->IsRunning()) return component;
    }
    return nullptr;
}

namespace detail {
template <class T>
std::vector<T*> AllIn(const auto& place, Reach reach) {
    std::vector<T*> found;
    place.Search(reach, [&](Object& object) {
        for (T* one : object.GetAll<T>()) found.push_back(one);
        return false;
    });
    return found;
}
}  // namespace detail

// Of all active scenes, or of one.
template <class T>
std::vector<T*> GetAllComponents(Reach reach = Reach::active) {
    return detail::AllIn<T>(Stage::Current(), reach);
}
template <class T>
std::vector<T*> GetAllComponents(std::string_view sceneName, Reach reach = Reach::active) {
    const Scene* scene = Stage::Current().FindScene(sceneName);
    return scene ? detail::AllIn<T>(*scene, reach) : std::vector<T*>();
}

}  // namespace engine::VistaHelpers
