#pragma once

#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/towers/TowerBehavior.h"

// What single towers carry for others to ask. Mechanisms that nobody asks are in the .cpp.
namespace simulation {

// A store of shots that fills up again while rounds run.
class AmmoBelt final : public TowerBehavior {
public:
    RUNS(AmmoBelt, TowerBehavior, AmmoBeltModel)

    bool RequestAmmo(int ammoCount) const { return count_ >= ammoCount; }
    void UseAmmo(int ammoCount);
    int Count() const { return count_; }

    void OnInitialise() { count_ = Definition().startCount; }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int count_ = 0;
    int lastRegen_ = 0;  // tick of rounds
};

// Which kind of tower of a group stood nearby when this tower came, and what was spent on it. Of several kinds the
// first one counts.
class BaseTowersInRadius final : public TowerBehavior {
public:
    RUNS(BaseTowersInRadius, TowerBehavior, BaseTowersInRadiusModel)

    bool ContainsBaseTower(Text baseId) const { return baseId == selectedBaseId_; }
    Text GetBaseId() const { return selectedBaseId_; }  // empty for none
    float GetBaseIdWorth() const { return selectedBaseCost_; }
    void SetBase(Text id, float worth);  // as a saved match has it

    void OnAttatched();
    void State(MatchState& state);

private:
    Text selectedBaseId_ = "";
    float selectedBaseCost_ = 0;
};

}  // namespace simulation
