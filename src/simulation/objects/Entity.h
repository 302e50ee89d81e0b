#pragma once

#include "models/core/Model.h"
#include "simulation/objects/FactoryFactory.h"
#include "simulation/objects/RootObject.h"
#include "util/FunctionRef.h"

namespace simulation {

class DisplayBehavior;
class RootBehavior;
class TransformBehavior;

// An array of more special definitions, read as one of any.
template <class T>
Array<Model> AsModels(const Array<T>& definitions) {
    return Array<Model>(Ref<ObjectArray>(definitions.Get()));
}

// A thing in the match: nothing but its behaviours, in the order they were added. They die with it, and so do the child
// entities on which some of them live.
class Entity final : public RootObject {
public:
    SIMULATED(Entity, RootObject)

    Entity* Parent = nullptr;  // the entity this one is boxed into

    void AddBehavior(RootBehavior& behavior);
    // Makes one that runs no definition, initialises and attaches it.
    template <class T>
    T& AddBehavior() {
        return static_cast<T&>(AddNewBehavior(T::info));
    }

    // Makes the behaviour that runs this definition, on a child entity of its own where its class wants one. Null when
    // nothing runs it, or the entity has ended. The first form leaves the attaching to the caller.
    RootBehavior* AddBehaviorFromModelAndBox(Model& definition, bool ignoreBoxed = false);
    RootBehavior* AddBehaviorFromModel(Model& definition, bool ignoreBoxed = false);
    // A batch is initialised as a whole before the first of it is attached, so siblings find each other.
    void AddBehaviorFromModels(const Array<Model>& definitions, SizedList<RootBehavior*>* newBehaviors = nullptr,
                               int count = -1);
    // Brings a list of behaviours in line with changed definitions: a behaviour of the same name and class keeps
    // running, and takes its definition only if that is not equal to its own; the others go, and what is new is
    // appended.
    void AddBehaviorsOrUpdateModels(SizedList<RootBehavior*>& behaviors, const Array<Model>& definitions);
    void RemoveBehavior(RootBehavior& behavior);
    void RemoveBehaviors(const SizedList<RootBehavior*>& behaviors);

    // T or a class below it, never a destroyed one, in the order of adding.
    template <class T>
    T* GetBehavior() const {
        return static_cast<T*>(First(T::info));
    }
    template <class T, class Callback>
    void ForEachBehavior(Callback&& callback) {
        const Dependants::Walk walk(dependants_);
        for (int i = 0, count = dependants_.Count(); i < count; ++i) {
            if (!dependants_[i].isBehavior || !T::info.Covers(dependants_[i].number)) continue;
            if (RootObject* behavior = dependants_.Alive(i)) {
                if (Calls(callback, static_cast<T&>(*behavior))) return;
            }
        }
    }
    // This entity's first, then those of each dependent entity in turn, in depth. The callback may return true to stop.
    template <class T, class Callback>
    bool ForEachBehaviorInDependants(Callback&& callback) {
        bool stopped = false;
        ForEachBehavior<T>([&](T& behavior) { return stopped = Calls(callback, behavior); });
        if (stopped) return true;
        const Dependants::Walk walk(dependants_);
        for (int i = 0, count = dependants_.Count(); i < count; ++i) {
            if (dependants_[i].number != info.Number()) continue;
            RootObject* child = dependants_.Alive(i);
            if (child && static_cast<Entity*>(child)->ForEachBehaviorInDependants<T>(callback)) return true;
        }
        return false;
    }
    template <class T>
    T* GetBehaviorInDependants() {
        T* found = nullptr;
        ForEachBehaviorInDependants<T>([&](T& behavior) {
            found = &behavior;
            return true;
        });
        return found;
    }
    template <class T>
    T* GetBehaviorInParent() const {
        T* own = GetBehavior<T>();
        return own || !Parent ? own : Parent->GetBehavior<T>();
    }
    template <class T>
    T* GetBehaviorInParents() const {
        for (const Entity* entity = this; entity; entity = entity->Parent)
            if (T* found = entity->GetBehavior<T>()) return found;
        return nullptr;
    }

    // Remembered once found.
    TransformBehavior* GetTransformBehavior();
    TransformBehavior* GetTransformBehaviorInParent();
    DisplayBehavior* GetDisplayBehavior();

    void OnDestroy();

private:
    template <class Callback, class T>
    static bool Calls(Callback& callback, T& behavior) {
        if constexpr (std::is_void_v<decltype(callback(behavior))>) {
            callback(behavior);
            return false;
        } else {
            return callback(behavior);
        }
    }
    RootBehavior* First(const SimClass& wanted) const;
    RootBehavior& AddNewBehavior(const SimClass& info);
    void AddAndAttach(FunctionRef<Model*(int)> definitionAt, int count, SizedList<RootBehavior*>* newBehaviors);
    void ForgetFound();

    Handle<RootObject> transformBehaviorCache_, transformBehaviorParentCache_, displayBehaviorCache_;
};

template <class B>
B* FactoryFactory::CreateEntityWithBehavior(Model& definition) {
    return As<B>(Create<Entity>().AddBehaviorFromModel(definition));
}

template <class B>
B& FactoryFactory::CreateEntityWithBehavior() {
    return Create<Entity>().AddBehavior<B>();
}

}  // namespace simulation
