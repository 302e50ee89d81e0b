#pragma once

#include "models/towers/BuffModels.h"
#include "models/towers/MutationModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/towers/BuffQuery.h"
#include "simulation/towers/TowerBehavior.h"
#include "util/Vectors.h"

namespace models {
class SelfStackingSupportCompoundingModel;
}

namespace simulation {

template <class T>
class Zoned;

// Changes other towers, or what they cost, and says beforehand which.
class TowerBehaviorBuff : public TowerBehavior {
public:
    RUNS(TowerBehaviorBuff, TowerBehavior, TowerBehaviorBuffModel)

    virtual BuffQuery TestPlacementTowerBuff(const TowerModel& /*placed*/, Vector3 /*position*/) const { return {}; }
};

// Hands one buff to other towers, who have it for as long as this behaviour and its definition last.
class LentBuff : public TowerBehaviorBuff {
public:
    SIMULATED(LentBuff, TowerBehaviorBuff)

    void OnAttatched();
    void OnUpdatedModel() { renewal_.DefinitionChanged(); }
    void OnDestroy() { SetBuff(nullptr); }

protected:
    virtual Ref<BehaviorMutator> MakeMutator() { return nullptr; }  // as the definition in force says
    const Ref<BehaviorMutator>& GetBuff() const { return buff_; }
    void Give(Tower& to);  // and its sub-towers, if it has not got it
    void TakeBack(Tower& from);

private:
    void SetBuff(Ref<BehaviorMutator> buff);
    Ref<BehaviorMutator> buff_;
    BuffRenewal renewal_;
};

// Gives the buff to the towers in its own tower's range. The buffs of several such towers add up, but only to a limit,
// which is checked when a tower comes into the range.
class SelfStackingSupportCompounding : public LentBuff {
public:
    RUNS(SelfStackingSupportCompounding, LentBuff, SelfStackingSupportCompoundingModel)

    void RunZone();  // as if all that are inside came in now: who has room for a stack by now gets it

    BuffQuery TestPlacementTowerBuff(const TowerModel&, Vector3) const override { return {.canCurrentlyBuff = true}; }
    void OnInitialise();
    void OnUpdatedModel();
    void OnAttatched();
    void OnDestroy();

protected:
    virtual Ref<BehaviorMutator> CreateMutator(Text /*mutatorIdToUse*/) { return nullptr; }

private:
    Ref<BehaviorMutator> MakeMutator() final;
    float GetRange();
    bool Filter(Tower& candidate);
    bool CheckBehavior(const TowerModel& candidate) const;  // whether all filters accept it
    int Count(const Tower& holder) const;                   // of the stacks from all towers of this kind
    void AddMutator(Tower& inside);
    void RemoveMutator(Handle<Tower> left);

    SizedList<RootBehavior*> createdBehaviors_;
    Handle<Zoned<Tower>> zone_;
};

// Gives the buff to every tower on the map, those of other players too, as soon as it qualifies. A tower that no longer
// qualifies keeps it.
class MapWideBuff : public LentBuff {
public:
    SIMULATED(MapWideBuff, LentBuff)

    void OnAttatched();
    void OnDestroy();

protected:
    virtual bool Qualifies(const Tower& candidate) const = 0;

private:
    void TestTower(Tower& candidate);
    void TowerCreated(Tower& created, TowerModel&, float, bool) { TestTower(created); }
    void TowerUpgraded(Tower& upgraded, TowerModel&, float, int) { TestTower(upgraded); }
};

// Its own tower reaches further with each tower of a kind that has come up to a tier. Every upgrade of such a tower
// counts again, so a saved match needs the count.
class RangeUpFromUpgrade final : public TowerBehavior {
public:
    RUNS(RangeUpFromUpgrade, TowerBehavior, RangeUpFromUpgradeModel)

    int GetCount() const { return upgradeCount_; }
    void SetCount(int count);

    void OnAttatched();
    void OnDestroy();
    void State(MatchState& state);

private:
    bool Counts(const Tower& other) const;
    void TowerCreated(Tower& other, TowerModel&, float, bool) { Count(other, 1); }
    void TowerUpgraded(Tower& other, TowerModel&, float, int) { Count(other, 1); }
    void SoldTower(Tower& other, float) { Count(other, -1); }
    void Count(const Tower& other, int by);
    static Ref<BehaviorMutator> Mutator(float rangeIncrease);
    void UpdateMutator();

    int upgradeCount_ = 1;
    Ref<BehaviorMutator> mutator_;
};

}  // namespace simulation
