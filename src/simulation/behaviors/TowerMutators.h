#pragma once

#include <vector>

#include "models/towers/TowerMutatorModels.h"
#include "simulation/towers/TowerBehavior.h"

// Buffs written down as data, which a temple or an academy puts on its tower.
namespace models {
class DisplayModel;
}

namespace simulation {

// ---- conditions -----------------------------------------------------------------------------------------------------

class Conditional : public RootBehavior {
public:
    RUNS(Conditional, RootBehavior, ConditionalModel)
    virtual bool Evaluate() { return true; }
};

class CheckAcademyUnderLevel final : public Conditional {
public:
    RUNS(CheckAcademyUnderLevel, Conditional, CheckAcademyUnderLevelModel)
    bool Evaluate() override;
};

class CheckTempleUnderLevel final : public Conditional {
public:
    RUNS(CheckTempleUnderLevel, Conditional, CheckTempleUnderLevelModel)
    bool Evaluate() override;
};

// ---- buffs ----------------------------------------------------------------------------------------------------------

// Changes nothing by itself. Its owner asks the condition, once, and applies the mutator.
class TowerMutator : public RootBehavior {
public:
    RUNS(TowerMutator, RootBehavior, TowerMutatorModel)

    Ref<BehaviorMutator> mutator;

    bool EvaluateConditional() const { return !conditional_ || conditional_->Evaluate(); }

    void OnInitialise() { TakeDefinition(); }
    void OnUpdatedModel() { TakeDefinition(); }
    void OnDestroy() { DropCondition(); }

protected:
    virtual Ref<BehaviorMutator> MakeMutator() = 0;

private:
    void TakeDefinition();
    void DropCondition();
    Handle<Conditional> conditional_;
};

// ---- groups of them -------------------------------------------------------------------------------------------------

class TowerMutatorGroup : public TowerBehavior {
public:
    RUNS(TowerMutatorGroup, TowerBehavior, TowerMutatorGroupModel)
    bool addMutators = true;  // whether they may be applied

    std::vector<Ref<BehaviorMutator>> GetMutators() const;  // those whose conditions hold now
    void State(MatchState& state);
};

// For a temple that has been given enough of a tower set.
class TempleTowerMutatorGroup : public TowerMutatorGroup {
public:
    RUNS(TempleTowerMutatorGroup, TowerMutatorGroup, TempleTowerMutatorGroupModel)
};
class TempleTowerMutatorGroupTierOne final : public TempleTowerMutatorGroup {
public:
    RUNS(TempleTowerMutatorGroupTierOne, TempleTowerMutatorGroup, TempleTowerMutatorGroupTierOneModel)
};
class TempleTowerMutatorGroupTierTwo final : public TempleTowerMutatorGroup {
public:
    RUNS(TempleTowerMutatorGroupTierTwo, TempleTowerMutatorGroup, TempleTowerMutatorGroupTierTwoModel)
};

// What its tower learns from the kind of tower that its BaseTowersInRadius found, if that was worth so much. The
// definition lists that one first.
class AcademyTowerMutatorGroup final : public TowerMutatorGroup {
public:
    RUNS(AcademyTowerMutatorGroup, TowerMutatorGroup, AcademyTowerMutatorGroupModel)

    void Study();  // once, and again when a saved match has told what stood there

    void OnAttatched() { Study(); }
    void OnDestroy() { Forget(); }

private:
    bool IsAbout(Text baseId) const;
    void Forget();
    std::vector<Ref<BehaviorMutator>> learnt_;
};

// ---- marks and small buffs ------------------------------------------------------------------------------------------

// Changes nothing: it marks a tower.
Ref<BehaviorMutator> SoulbindTowerMutator(Text id);
// Shows something more on a tower. Its id is the name of the display.
Ref<BehaviorMutator> AddBehaviorToIceTowerMutator(DisplayModel& display);
// Lets a tower shoot through what blocks the view.
Ref<BehaviorMutator> IgnoreBlockers();

}  // namespace simulation
