#pragma once

#include "models/towers/BuffModels.h"
#include "simulation/towers/BuffQuery.h"
#include "simulation/towers/TowerBehavior.h"
#include "util/Vectors.h"
#include "simulation/behaviors/Buff.h"

namespace simulation {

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
    virtual Ref<BehaviorMutator> MakeBuff() { return nullptr; }  // as the definition in force says
    const Ref<BehaviorMutator>& GetBuff() const { return buff_; }
    void Give(Tower& to);  // and its sub-towers, if it has not got it
    void TakeBack(Tower& from);

private:
    void SetBuff(Ref<BehaviorMutator> buff);
    Ref<BehaviorMutator> buff_;
    BuffRenewal renewal_;
};

// Lends it to towers anywhere on the map, those of other players too, once they qualify. They keep it whatever becomes
// of them.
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
