#pragma once

#include <vector>

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"

namespace simulation {

// Binds the tower that the player picks to its own; it will give its life for him.
class Soulbind final : public AbilityBehavior {
public:
    RUNS(Soulbind, AbilityBehavior, SoulbindModel)

    void Activate() override;
    bool CanUseAbility() const override;
    Text GetCustomInputClass() const override { return "OverclockInput"; }
    AbilityInputData GetCustomInputData() const override;
    void ApplyCustomInputData(const CustomInputAnswer& data) override;

    void ShowBound(Tower& bound);  // until it is free again

    void OnDestroy();
    void State(MatchState& state);

private:
    static bool IsBanned(const Tower& other);
    bool IsEligible(const Tower& other) const;  // but perhaps bound already
    bool IsBindable(const Tower& other) const;

    Handle<Tower> selectedTower_;  // until it is bound
    std::vector<Handle<Entity>> shown_;
};

}  // namespace simulation
