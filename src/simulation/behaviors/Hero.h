#pragma once

#include "models/towers/TowerLifeModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class AnalyticsTrackerSim;

// Makes a tower a hero: it earns experience and rises in level. Every level is a form of the tower, reached by the
// first upgrade of the one below. The player may also pay for what is missing.
class Hero final : public TowerBehavior {
public:
    RUNS(Hero, TowerBehavior, HeroModel)

    float xp = 0;       // since the present level was reached
    float totalXp = 0;  // the experience of each level reached is added a second time. Not saved
    int maxLevel = 1;

    int GetHeroLevel() const;
    bool IsAtTopLevel() const { return !Next(CurrentForm()).upgrade; }
    float GetXPToLevel() const;  // at the top level a number that nobody reaches
    float GetCostToLevelUp() const;
    float GetXPForNextLevel() const;  // at the top level all that was earned

    void AddXp(float amount);
    bool PurchaseHeroLevelUp(int inputId);
    bool PurchaseMaxHeroLevel(int inputId);  // free of charge
    bool UpgradeToLevel(int level);          // the same; false when there is no such level above

    void OnInitialise();
    void State(MatchState& state);

private:
    struct Step {  // all null at the top level
        const UpgradeModel* upgrade = nullptr;
        TowerModel* form = nullptr;
    };
    Step Next(const TowerModel& form) const;
    TowerModel& CurrentForm() const;
    TowerModel* GetTowerModel(Text id) const;  // null when the match has none
    AnalyticsTrackerSim& Tracker() const;
    void CalcMaxLevel();
    void CheckForLevelUp();
    void Rise(TowerModel* form, float costMultiplier);
};

class HeroXpPerRound final : public TowerBehavior {
public:
    RUNS(HeroXpPerRound, TowerBehavior, HeroXpPerRoundModel)
    void OnRoundComplete(int round) override;
};

class SetHeroLevelOnPlace final : public TowerBehavior {
public:
    RUNS(SetHeroLevelOnPlace, TowerBehavior, SetHeroLevelOnPlaceModel)
    void OnPlace() override;
};

class TransformTowerXp final : public TowerBehavior {
public:
    RUNS(TransformTowerXp, TowerBehavior, TransformTowerXpModel)
    float TransformXp(float xp) override { return xp * Definition().multiplier + xp; }
};

}  // namespace simulation
