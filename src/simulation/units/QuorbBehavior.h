#pragma once

#include <vector>

#include "simulation/core/RootBehavior.h"
#include "util/SizedList.h"

namespace models {
class BehaviorMutator;
struct BehaviorMutatorFilter;
}  // namespace models

namespace simulation {

class Quorb;
class Tower;
struct DamageResult;
struct DamageTask;

// Something that a unit does or undergoes. The unit calls the hooks on its behaviours in their order.
class QuorbBehavior : public RootBehavior {
public:
    SIMULATED(QuorbBehavior, RootBehavior)

    Quorb* quorb = nullptr;

    // A hit that got past the immunities, before it takes effect. The amount is what will be taken.
    virtual void Damage(int /*amount*/, const DamageTask&) {}
    // One of the unit's immunities matches a hit; false lets the hit through it.
    virtual bool IsImmune(bool immune, const Array<Text>& /*damageTypes*/) { return immune; }

    // A hit popped the layer. In this order, each on all behaviours before the next: what it did can be changed; cash is paid
    // and effects are shown; the unit has become its children, itself the first of them.
    virtual void ModifyDamageResult(DamageResult&) {}
    virtual void PreDegrade(DamageResult&, bool /*createEffect*/, Tower*) {}
    virtual void PostDegrade(DamageResult&, const SizedList<Quorb*>& /*childrenCreated*/, bool /*createEffect*/) {}
    // Nothing was left, and the unit is about to go.
    virtual void LayersExhaused(DamageResult&) {}

    // False refuses the mutator; filters bend its effect or its duration.
    virtual bool FilterMutation(const BehaviorMutator&, std::vector<BehaviorMutatorFilter>&) { return true; }
    // An immunity of the unit used up the shot.
    virtual void OnDepleteProjectile() {}

    void OnInitialise();
};

}  // namespace simulation
