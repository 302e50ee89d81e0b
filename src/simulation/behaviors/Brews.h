#pragma once

#include <span>
#include <vector>

#include "models/core/BehaviorMutator.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/towers/TowerBehavior.h"

// Brews, and what a saved match needs to put lasting buffs back. It knows towers by the ids that they had.
namespace simulation {

// A brew lasts a number of shots. Weapons tell how many they have fired.
class BerserkerBrewCheck final : public TowerBehavior {
public:
    RUNS(BerserkerBrewCheck, TowerBehavior, BerserkerBrewCheckModel)

    void UseBerserkerBrew(int ammoCount);

    void OnInitialise() { count_ = Definition().maxCount; }
    void State(MatchState& state);

private:
    int count_ = 0;
    bool isRemoved_ = false;
};

class AcidicMixtureCheck final : public TowerBehavior {
public:
    RUNS(AcidicMixtureCheck, TowerBehavior, AcidicMixtureCheckModel)

    void UseAcidicMixture(int ammoCount);
    void Refill(int cap) { count_ = Min(count_ + Definition().maxCount, cap); }

    void OnInitialise() { count_ = Definition().maxCount; }
    void State(MatchState& state);

private:
    int count_ = 0;
    bool isRemoved_ = false;
};

// Gives a brew that lasts until this goes.
class PermanentBeserkerBrew final : public TowerBehavior {
public:
    RUNS(PermanentBeserkerBrew, TowerBehavior, PermanentBeserkerBrewModel)

    void ApplyToTower(Tower& other);

    void OnInitialise();
    void OnUpdatedModel() { renewal_.DefinitionChanged(); }
    void OnDestroy();
    void State(MatchState& state);

private:
    Ref<BehaviorMutator> BeserkerBrewMutator() const;
    void Renew();
    Ref<BehaviorMutator> mutator_;
    BuffRenewal renewal_;
    std::vector<Handle<Tower>> affectedTowers_;
};

class LoadVizurodorBrewInfo final : public TowerBehavior {
public:
    RUNS(LoadVizurodorBrewInfo, TowerBehavior, LoadVizurodorBrewInfoModel)

    std::vector<int> previousAffectdTowerIds;
    void LoadAffectedTowers();  // once all towers are there
    void ApplyToTower(Tower& other);
    void State(MatchState& state);
};

class LoadOverclockInfo final : public TowerBehavior {
public:
    RUNS(LoadOverclockInfo, TowerBehavior, LoadOverclockInfoModel)

    void SetInfoFromSave(std::span<const int> towers, std::span<const int> stacks);  // as many as both list
    void LoadAffectedTowers();
    void ApplyToTower(Tower& other, int stacks);

private:
    std::vector<int> previousAffectedTowerIds_;
    std::vector<int> previousAffectedStacks_;
};

}  // namespace simulation
