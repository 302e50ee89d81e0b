#pragma once

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"

namespace simulation {

// Speeds up the tower that the player picks.
class Overclock final : public AbilityBehavior {
public:
    RUNS(Overclock, AbilityBehavior, OverclockModel)

    static bool IsBanned(const Tower& tower);

    void ConfirmActivation(Tower& picked) { selectedTower_ = &picked; }

    void Activate() override;
    void Pressed() override { PlayActivateSound(); }
    bool CanUseAbility() const override;
    Text GetCustomInputClass() const override { return "OverclockInput"; }
    AbilityInputData GetCustomInputData() const override;
    void ApplyCustomInputData(const CustomInputAnswer& data) override;

    void State(MatchState& state);

private:
    void PlayActivateSound();
    void PlayConfirmSound(const OverclockModel& m);

    Handle<Tower> selectedTower_;  // stays picked
};

// Of each overclock that runs out a little stays for good, up to a number of stacks.
class OverclockPermanent final : public AbilityBehavior {
public:
    RUNS(OverclockPermanent, AbilityBehavior, OverclockPermanentModel)

    void PrepareMutator(Tower& overclocked, int ticks);
    int CountDue(const Tower& overclocked) const;  // the steps that it gets when the time is over
    void State(MatchState& state);

private:
    void Step(int elapsed) override;
    void ApplyToTower(Tower& overclocked);

    struct TowerInfo {
        Handle<Tower> towerToApplyTo;
        int applyAt;  // ticks of rounds
    };
    SizedList<TowerInfo> towersToApplyTo_;
};

}  // namespace simulation
