#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/ZoneModels.h"
#include "simulation/towers/TowerBehavior.h"

// Towers that do something to the units around them.
namespace simulation {

template <class T>
class Zoned;

// Hurts the units in its circle again and again. Each of these zones gives its own tower the credit.
class DamageOverTimeZone final : public TowerBehavior {
public:
    RUNS(DamageOverTimeZone, TowerBehavior, DamageOverTimeZoneModel)

    void SetRange(Delegate<float()> range);  // in place of the definition's

    void OnAttatched() { InitialiseZone(); }
    void OnUpdatedModel() { InitialiseZone(); }
    void OnDestroy();

private:
    Ref<BehaviorMutator> Mutator() const;
    void InitialiseZone();
    float GetRange() { return Definition().isGlobal ? 99999 : Definition().range; }
    bool FilterQuorb(Quorb& quorb);
    void QuorbEnter(Quorb& quorb);
    void QuorbExit(Handle<Quorb> quorb);

    Ref<BehaviorMutator> quorbMutator_;
    Delegate<float()> range_;
    Handle<Zoned<Quorb>> zone_;
};

// Puts one status effect on the units in its circle that all its filters accept, for as long as they are there.
class StatusZone : public TowerBehavior {
public:
    SIMULATED(StatusZone, TowerBehavior)

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();

protected:
    virtual Array<Model> Filters() const = 0;
    virtual BehaviorMutator& Effect() const = 0;
    virtual float GetRange() = 0;
    void CreateZone();
    bool isRenewed_ = false;  // a unit that has the effect already gets it anew, not twice

private:
    bool FilterQuorb(Quorb& quorb);
    void QuorbEnter(Quorb& quorb);
    void QuorbExit(Handle<Quorb> quorb);

    SizedList<RootBehavior*> createdBehaviors_;
    Ref<BehaviorMutator> mutator_;
    Handle<Zoned<Quorb>> zone_;
};

// Holds back the large unit that is first on its way to the tower's helicopter, or drives it on. One at a time.
class RozuShoveZone final : public TowerBehavior {
public:
    RUNS(RozuShoveZone, TowerBehavior, RozuShoveZoneModel)

    void OnInitialise() { ContructMutators(); }
    void OnUpdatedModel() { ContructMutators(); }
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    struct Push {
        Text baseId;
        Ref<BehaviorMutator> mutator;
    };
    struct ActiveQuorb {
        Handle<Quorb> quorb;
        Ref<BehaviorMutator> mutator;
    };
    static Ref<BehaviorMutator> Mutator(float speed);  // a factor
    void ContructMutators();
    BehaviorMutator* MutatorFor(const Quorb& quorb) const;
    TransformBehavior* Helicopter();
    bool IsQuorbValid(Quorb& quorb);
    bool IsActive(const Quorb& quorb) const { return active_.quorb.Get() == &quorb; }
    void AffectQuorb(Quorb& quorb);
    static void UnAffectQuorb(const ActiveQuorb& held);

    std::vector<Push> mutators_;
    ActiveQuorb active_;
    Handle<TransformBehavior> helicopterTransform_;
    int lastApplied_ = 0;
};

}  // namespace simulation
