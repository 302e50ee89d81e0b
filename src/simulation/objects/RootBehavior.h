#pragma once

#include <vector>

#include "models/core/Model.h"
#include "simulation/objects/Entity.h"
#include "simulation/objects/RootObject.h"

namespace simulation {

template <class T>
class Viewer;

// One aspect of an entity, mostly built from a definition: what the definition says, this does.
class RootBehavior : public RootObject {
public:
    SIMULATED(RootBehavior, RootObject)

    Entity* entity = nullptr;
    Ref<Model> model;  // in force now; classes with RUNS read it through Definition()

    void Initialise(Entity& target, Model* modelToUse);
    void UpdatedModel(Model& modelToUse);
    void Attatched();
    bool IsAttatched() const { return isAttatched_; }
    void DoWhenAttatched(Delegate<void()> callback);

    // Adds a watcher of every T in the match (space/Zoned.h).
    template <class T>
    Viewer<T>& View(Delegate<void(T&)> enter, Delegate<void(Handle<T>)> exit);

private:
    bool isAttatched_ = false;
    std::vector<Delegate<void()>> onAttatched_;
};

}  // namespace simulation
