#pragma once

#include <initializer_list>
#include <vector>

#include "simulation/objects/Fold.h"
#include "simulation/objects/RootBehavior.h"
#include "util/SizedList.h"
#include "util/Vectors.h"

namespace models {
class AssetPathModel;
class BehaviorMutator;
struct BehaviorMutatorFilter;
}  // namespace models

namespace util {
class MatchRandom;
}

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

    // A hit popped the layer. In this order, each on all behaviours before the next: what it did can be changed; cash
    // is paid and effects are shown; the unit has become its children, itself the first of them.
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

protected:
    static constexpr int kAtOnce = -999999999;  // as the tick at which something happened last

    // The tower that gets the credit, if it still stands.
    Tower* TrackedTower(int id) const;
    void Hit(float amount, const Array<Text>& types, Tower* tower,
             const Array<Text>& ignoreImmunityForQuorbTypes = nullptr);

    // Where to show an effect. Asked for before a hit: a unit that is gone is nowhere.
    struct Spot {
        Vector3 position;
        float rotation;
    };
    Spot Here(bool rotateWithQuorb) const;
    Entity* ShowEffect(Text asset, float seconds, const Spot& spot);  // null when there is nothing to show
    static Text PathOf(const AssetPathModel* asset);
    Text DamageSoundGroup(int towerId) const;
    // One draw, whether or not anybody will hear it. Then the limit group is silent for so many ticks.
    void PlayOneOf(std::initializer_list<Text> sounds, MatchRandom& random, Text group, int groupLimit, Text limitGroup,
                   int ticks);
};

}  // namespace simulation
