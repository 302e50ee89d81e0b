#pragma once

#include "models/towers/BuffModels.h"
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

}  // namespace simulation
