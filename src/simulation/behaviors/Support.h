#pragma once

#include "models/towers/SupportModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

template <class T>
class Zoned;

// Gives one buff to the towers in a circle around its own, and takes it back from those that leave, or from all when it
// ends.
//
// Its filters judge a tower once, when the circle first sees it. What is accepted then keeps the buff whatever it is
// upgraded to.
class Support : public TowerBehavior {
public:
    RUNS(Support, TowerBehavior, SupportModel)

    BehaviorMutator* Mutator() const { return mutator_.Get(); }  // null for the kinds without a buff
    bool IsMutatorNull() const { return !mutator_; }
    void SetMutator(Ref<BehaviorMutator> mutator);  // for everyone inside, at once

    float CalculateSupportRange() const;
    bool IsInZone(const Vector3& position) const;
    bool CheckBehavior(const TowerModel& candidate) const;  // whether all filters accept it

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();

protected:
    // Makes the buff from the present definition. It is made anew for each new definition, because a mutator remembers
    // its results and would go on giving the old ones.
    virtual Ref<BehaviorMutator> MakeMutator() { return nullptr; }
    virtual bool Filter(Tower& candidate);

private:
    void AddMutator(Tower& tower);
    void RemoveMutator(Handle<Tower> tower);

    Ref<BehaviorMutator> mutator_;
    BuffRenewal renewal_;
    SizedList<RootBehavior*> createdBehaviors_;
    Handle<Zoned<Tower>> zone_;  // on the tower's own entity
};

// Makes upgrades of the towers in its own tower's range free, up to a tier.
class FreeUpgradeSupport final : public Support {
public:
    RUNS(FreeUpgradeSupport, Support, FreeUpgradeSupportModel)
};

}  // namespace simulation
