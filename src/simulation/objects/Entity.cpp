/*
 * Builds entities out of behaviours, each made from a definition or from a class alone, and takes
 * them apart again. A behaviour goes through fixed steps: it joins its entity's dependants, is
 * initialised with entity and definition, and is attached. Batches finish the first two steps for
 * all members before the third begins. Any of these hooks may destroy behaviours or the entity
 * itself, which is why the walks here check for destruction and hold their own copies of lists.
 */
#include "simulation/objects/Entity.h"

#include <fmt/core.h>

#include "simulation/match/Simulation.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/space/TransformBehavior.h"

namespace simulation {

SIMULATION_CLASS(Entity)
SIMULATION_CLASS(RootBehavior)

// ---- behaviours -----------------------------------------------------------------------------------------------------

void RootBehavior::Initialise(Entity& target, Model* modelToUse) {
    // Entity and model are set before the hook runs, so the hook can use both. The model is null
    // for a behaviour made from its class alone.
    entity = &target;
    model = Ref<Model>(modelToUse);
    if (const auto initialise = Class().Does().initialise) initialise(*this);
}

void RootBehavior::UpdatedModel(Model& modelToUse) {
    // The new definition is in place before the hook is called, so the hook reads it through
    // model.
    model = Ref<Model>(&modelToUse);
    if (const auto updatedModel = Class().Does().updatedModel) updatedModel(*this);
}

void RootBehavior::Attatched() {
    // Set before the hook and the callbacks, so that a DoWhenAttatched from inside them runs at
    // once instead of waiting for an attach that has already happened.
    isAttatched_ = true;
    if (const auto attatched = Class().Does().attatched) attatched(*this);
    std::vector<Delegate<void()>> waiting;
    // The callbacks move to a local list first, so what they do to onAttatched_ cannot disturb
    // this walk.
    waiting.swap(onAttatched_);
    for (const Delegate<void()>& callback : waiting) callback();
}

void RootBehavior::DoWhenAttatched(Delegate<void()> callback) {
    if (isAttatched_) callback();
    else onAttatched_.push_back(std::move(callback));
}

// ---- entities -------------------------------------------------------------------------------------------------------

void Entity::AddBehavior(RootBehavior& behavior) { dependants_.Add(behavior, true); }

// Attaches right away, so the new behaviour finds only siblings that were added before it. Use the
// batch methods for behaviours that need each other.
RootBehavior& Entity::AddNewBehavior(const SimClass& wanted) {
    auto& behavior = static_cast<RootBehavior&>(Factory().Create(wanted, nullptr));
    AddBehavior(behavior);
    behavior.Initialise(*this, nullptr);
    behavior.Attatched();
    return behavior;
}

// Null when no behaviour runs the definition.
static RootBehavior* CreateFromModel(Simulation& sim, const Model& definition) {
    const SimClass* runner = SimClass::ThatRuns(definition.Class());
    // The class that runs a definition need not be a behaviour; this check is what makes the cast
    // valid.
    if (runner && RootBehavior::info.Covers(runner->Number()))
        return static_cast<RootBehavior*>(&sim.factory.Create(*runner, nullptr));
    // Warns only when the definition names an implementation that no class provides. One that
    // names none is passed over in silence.
    const std::string_view wanted = definition.Class().ImplementationType();
    if (!runner && !wanted.empty())
        sim.logOnce.Warning(fmt::format("nothing runs {}: {} is missing", definition.Class().Name(), wanted));
    return nullptr;
}

RootBehavior* Entity::AddBehaviorFromModelAndBox(Model& definition, bool ignoreBoxed) {
    if (IsDestroyed()) return nullptr;  // by what an earlier behaviour did
    RootBehavior* const created = CreateFromModel(Sim(), definition);
    if (!created) return nullptr;
    RootBehavior& behavior = *created;
    // Unboxed, the behaviour lives directly on this entity; ignoreBoxed forces that even where the
    // class asks for a child.
    if (!definition.Class().BoxInEntity() || ignoreBoxed) {
        AddBehavior(behavior);
        behavior.Initialise(*this, &definition);
        return &behavior;
    }
    // Boxed, the behaviour belongs to the child and the child to this entity. Parent is set before
    // Initialise, so the hook can already look things up in the parent, and behavior.entity is the
    // child from then on.
    Entity& child = Factory().Create<Entity>();
    child.Parent = this;
    child.AddBehavior(behavior);
    AddDependant(child);
    behavior.Initialise(child, &definition);
    return &behavior;
}

RootBehavior* Entity::AddBehaviorFromModel(Model& definition, bool ignoreBoxed) {
    RootBehavior* behavior = AddBehaviorFromModelAndBox(definition, ignoreBoxed);
    if (behavior) behavior->Attatched();
    return behavior;
}

// The list mostly stands in a definition that the behaviours themselves may replace meanwhile, so both walks hold on to
// it.
void Entity::AddBehaviorFromModels(const Array<Model>& list, SizedList<RootBehavior*>* newBehaviors, int count) {
    const Array<Model> definitions = list;
    // A negative count takes the whole list; a count of 2 takes the first two definitions.
    if (count < 0) count = definitions.Length();
    AddAndAttach([&](int i) { return definitions[i]; }, count, newBehaviors);
}

// None is attached before all are there.
void Entity::AddAndAttach(FunctionRef<Model*(int)> definitionAt, int count, SizedList<RootBehavior*>* newBehaviors) {
    const ScratchList<RootBehavior*> made;
    for (int i = 0; i < count; ++i) {
        // Definitions that nothing runs leave no gap, so the result can be shorter than count.
        if (RootBehavior* behavior = AddBehaviorFromModelAndBox(*definitionAt(i))) made->Add(behavior);
    }
    // The caller's list is filled before the first attach, so hooks that look into it find the
    // whole batch.
    if (newBehaviors) newBehaviors->AddRange(*made);
    // Attaching one behaviour may destroy a later one of the batch, which must then not be
    // attached.
    for (RootBehavior* behavior : *made)
        if (!behavior->IsDestroyed()) behavior->Attatched();
}

// A behaviour without a definition never matches. The same name with another class does not match
// either, so a definition that changed its class gets a new behaviour.
static bool DoesBehaviorMatchModel(const RootBehavior& behavior, const Model& definition) {
    return behavior.model && behavior.model->name == definition.name &&
           SimClass::ThatRuns(definition.Class()) == &behavior.Class();
}

// With behaviours A and B and definitions B and C, A is taken out, B stays and takes its
// definition if that differs, and C is made and appended, leaving B and C.
void Entity::AddBehaviorsOrUpdateModels(SizedList<RootBehavior*>& behaviors, const Array<Model>& list) {
    const Array<Model> definitions = list;
    const ScratchList<Model*> remaining;
    for (Model* definition : definitions) remaining->Add(definition);
    const ScratchList<RootBehavior*> leaving;
    // By index and with the present count: a behaviour that takes its new definition may change this very list.
    for (int i = 0, count = behaviors.Count(); i < std::min(count, behaviors.Count());) {
        RootBehavior& behavior = *behaviors[i];
        int match = -1;
        for (int d = 0; d < remaining->Count() && match < 0; ++d)
            if (DoesBehaviorMatchModel(behavior, *(*remaining)[d])) match = d;
        if (match < 0) {
            // Only noted here and destroyed after the loop, so the hooks of a leaving behaviour do
            // not run in the middle of the walk.
            leaving->Add(&behavior);
            behaviors.RemoveAt(i);
            --count;
            continue;
        }
        Model& definition = *(*remaining)[match];
        // Each definition serves one behaviour. Two behaviours of the same name and class
        // therefore take two definitions in turn, or the second one leaves.
        remaining->RemoveAt(match);
        if (!behavior.model->IsEqual(&definition)) behavior.UpdatedModel(definition);
        // Taking a definition may end this entity; nothing more is removed or added then.
        if (IsDestroyed()) return;
        ++i;
    }
    RemoveBehaviors(*leaving);
    if (!remaining->IsEmpty()) AddAndAttach([&](int i) { return (*remaining)[i]; }, remaining->Count(), &behaviors);
}

void Entity::RemoveBehavior(RootBehavior& behavior) {
    // Taken before the behaviour is destroyed, because the test for a box below still needs it.
    Entity& own = *behavior.entity;  // with what else the behaviour has there
    behavior.Destroy();
    dependants_.Remove(behavior);
    // True only for a boxed behaviour. Its child entity was made for it alone and goes too, along
    // with everything else on it.
    if (own.Parent == this) {
        own.Destroy();
        dependants_.Remove(own);
    }
    ForgetFound();
}

void Entity::RemoveBehaviors(const SizedList<RootBehavior*>& behaviors) {
    for (RootBehavior* behavior : behaviors) RemoveBehavior(*behavior);
}

RootBehavior* Entity::First(const SimClass& wanted) const {
    for (int i = 0; i < dependants_.Count(); ++i) {
        // The class test comes first and uses only the number stored in the list, so the object
        // itself is looked up just for candidates.
        if (!dependants_[i].isBehavior || !wanted.Covers(dependants_[i].number)) continue;
        if (RootObject* behavior = dependants_.Alive(i)) return static_cast<RootBehavior*>(behavior);
    }
    return nullptr;
}

template <class T, class Find>
static T* Remember(Handle<RootObject>& place, Find find) {
    // A search that finds nothing is not remembered, so the next call searches again and can find
    // a behaviour added since.
    if (RootObject* known = place.Get()) return static_cast<T*>(known);
    T* found = find();
    place = Handle<RootObject>(found);
    return found;
}

TransformBehavior* Entity::GetTransformBehavior() {
    return Remember<TransformBehavior>(transformBehaviorCache_, [&] { return GetBehavior<TransformBehavior>(); });
}
TransformBehavior* Entity::GetTransformBehaviorInParent() {
    // Despite the name, a transform on this entity itself comes first; the direct parent is asked
    // only when there is none.
    return Remember<TransformBehavior>(transformBehaviorParentCache_,
                                       [&] { return GetBehaviorInParent<TransformBehavior>(); });
}
DisplayBehavior* Entity::GetDisplayBehavior() {
    return Remember<DisplayBehavior>(displayBehaviorCache_, [&] { return GetBehavior<DisplayBehavior>(); });
}

void Entity::ForgetFound() {
    transformBehaviorCache_ = transformBehaviorParentCache_ = displayBehaviorCache_ = nullptr;
}

void Entity::OnDestroy() {
    // A parent that is already destroyed is left alone, as its own end deals with its dependants.
    if (Parent && !Parent->IsDestroyed()) Parent->RemoveDependant(*this);
    ForgetFound();
    Parent = nullptr;
}

}  // namespace simulation
