#pragma once

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"

// Abilities whose effect lands on other towers.
namespace simulation {

class AirUnit;

// Artillery everywhere has its abilities back, and perhaps hits twice as hard for a while.
class ArtilleryCommand final : public AbilityBehavior {
public:
    RUNS(ArtilleryCommand, AbilityBehavior, ArtilleryCommandModel)

    void Activate() override;
    bool CanUseAbility() const override;

private:
    void AddEffectToTower(const Tower& other);
};

class Biohack final : public AbilityBehavior {
public:
    RUNS(Biohack, AbilityBehavior, BiohackModel)

    void Activate() override;

private:
    bool FilterTower(const Tower& other) const;
};

// Turns towers into others for a while. An activation in the meantime begins anew.
class MorphTower final : public AbilityBehavior {
public:
    RUNS(MorphTower, AbilityBehavior, MorphTowerModel)

    void Activate() override;
    void OnDefeatScreen() override;
    void State(MatchState& state);

private:
    void Step(int elapsed) override;
    void MorphOthers();
    bool FilterTower(Tower& other) const;
    void SpawnEffectOnTower(const EffectModel& effect, Tower& on, RootBehavior& thing, Vector3 position);

    int frameStartedAt_ = 0;  // ticks of rounds
    bool effectPlayed_ = false;
    SizedList<Handle<Tower>> morphedTowers_;
    Handle<AirUnit> airUnit_;
};

}  // namespace simulation
