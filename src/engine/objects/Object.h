#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/Transform.h"
#include "util/FunctionRef.h"
#include "util/Text.h"

namespace engine {

class Component;
class Scene;

// Which objects a search looks at. It always looks at the one where it begins.
enum class Reach : std::uint8_t { active, all };

// A thing in a scene: it has a place, and components that do the rest. Its parent owns it, so keep it as a Weak.
class Object final : public Transform {
public:
    // Without a parent it lasts until it is destroyed or the game starts anew.
    static Object& Create(util::Text name, Object* parent = nullptr);
    // Copies it and all below it, with the fields that its components list. References between them lead to the
    // copies. The copy wakes at once if it is active.
    Object& Clone(Object* parent = nullptr) const;
    // For lists: copies a pattern, gives the copy this name (mostly the id that it shows), and makes it active.
    Object& Instantiate(util::Text name, Object& parent) const;

    void Destroy();     // at the end of the frame
    void DestroyNow();  // though its memory is only freed at the end of the frame
    void DestroyChildren();
    void DestroyChildrenNow();  // for a list that is filled anew in the same frame

    util::Text name;
    util::Text tag;
    util::Text layer = DefaultLayer();
    struct Origin {
        util::Text file;
        int line = 0;
    } origin;  // in the document that it came from

    std::string Path() const;  // Scene:Root/Child
    Scene& GetScene() const;

    bool IsActiveSelf() const { return isActiveSelf_; }
    bool IsActive() const { return isActive_; }  // it, all of its ancestors, and its scene
    void SetActive(bool active);

    enum class Keep : std::uint8_t { local, world };
    // It becomes the parent's last child or, if that is null, a root of its scene.
    void SetParent(Object* parent, Keep keep = Keep::local);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);              // too small or large a number means the first or last
    bool IsWithin(const Object& ancestor) const;  // also true for the object itself

    Object* FindChild(std::string_view path) const;  // by the names of direct children: "Data/Path"
    Object& RequireChild(std::string_view path) const;

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(std::make_unique<T>()));
    }
    Component& Add(std::unique_ptr<Component> component);
    const util::BlockVector<Component*>& Components() const { return components_; }

    // Searches go depth first, and find subclasses and disabled components too. T may be an interface.
    template <class T>
    T* Get() const {
        for (Component* component : components_) {
            if (T* found = dynamic_cast<T*>(component)) return found;
        }
        return nullptr;
    }
    template <class T>
    T& Require() const {
        T* found = Get<T>();
        if (!found) ThrowMissing(typeid(T).name());
        return *found;
    }
    // That of a child: Require<Label>("title").
    template <class T>
    T& Require(std::string_view path) const {
        return RequireChild(path).Require<T>();
    }
    template <class T>
    T* FindAbove() const {  // on itself, or on the nearest ancestor
        for (const Object* object = this; object; object = object->Parent()) {
            if (T* found = object->Get<T>()) return found;
        }
        return nullptr;
    }
    template <class T>
    T* FindBelow(Reach reach = Reach::active) const {
        T* found = nullptr;
        Search(reach, [&](const Object& object) { return (found = object.Get<T>()) != nullptr; });
        return found;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        Collect(found);
        return found;
    }
    template <class T>
    std::vector<T*> FindAllBelow(Reach reach = Reach::active) const {
        std::vector<T*> found;
        Search(reach, [&](const Object& object) { return object.Collect(found), false; });
        return found;
    }
    // Gives the first object for which `isIt` says yes, or null.
    Object* Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const;

    ~Object() override;

private:
    friend class Cloner;
    friend class Component;
    friend class Loader;
    friend class Scene;
    friend class Transform;
    Object() = default;

    template <class T>
    void Collect(std::vector<T*>& found) const {
        for (Component* component : components_) {
            if (T* one = dynamic_cast<T*>(component)) found.push_back(one);
        }
    }
    static util::Text DefaultLayer();
    Object& CloneNamed(util::Text name, Object* parent, bool active) const;
    [[noreturn]] void ThrowMissing(const char* type) const;

    // These wake nothing: a new tree is whole before Refresh does.
    static Object& MakeAsleep(Object* parent, Scene& scene);
    Component& Adopt(std::unique_ptr<Component> component);
    void Attach(Object* parent, Scene& scene);
    void Detach();
    Objects& Siblings() const;

    void Refresh();
    static void RefreshAll(std::span<Object* const> objects);
    void SpreadActivity(bool parentIsActive);
    void DestroyComponents();
    void Bury();
    void LayOut();

    util::BlockVector<Component*> components_;
    Scene* scene_ = nullptr;  // of a root
    bool isActiveSelf_ = true, isActive_ = false, isDying_ = false;
};

}  // namespace engine
