#pragma once

#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"

// Towers whose looks follow the state of the match.
namespace simulation {

// Glows, and shoots brighter bolts, the more there is on the track.
class DruidVengeanceEffect final : public TowerBehavior {
public:
    RUNS(DruidVengeanceEffect, TowerBehavior, DruidVengeanceEffectModel)

    int GetStacks() const;
    void RemoveEffect();  // until it is wanted again
    void RespawnEffect() { isHidden_ = false; }

    void OnProjectilesCreated(const SizedList<Projectile*>& projectiles) override;

    void Process(int) {
        if (!isHidden_) UpdateGlowEffectTier();
    }
    void State(MatchState& state);

private:
    void UpdateGlowEffectTier();
    void ShowTier(int tier);
    Handle<Entity> currentEffect_;  // dies with this
    int currentEffectTier_ = -1;    // 0 to 2, -1 for no glow
    bool isHidden_ = false;
};

// Loses a charge with every round, and all effect on other towers with the last one. The player can recharge it.
class EnergisingTotemBehavior final : public TowerBehavior {
public:
    RUNS(EnergisingTotemBehavior, TowerBehavior, EnergisingTotemBehaviorModel)

    int RoundsRemaining() const { return roundsRemaining_; }
    void SetRoundsRemaining(int rounds);
    bool CanRecharge() const { return roundsRemaining_ < Definition().rounds; }
    float GetRange();

    void OnPlace() override;
    void OnRoundComplete(int round) override;
    CustomUIData GetCustomUIData() const override;
    void PerformCustomUIAction() override;

    void OnInitialise() { roundsRemaining_ = Definition().rounds; }
    void State(MatchState& state);

private:
    int UsedCharges(int count) const;  // as an index into so many states
    void SetEffectState();
    void SetAnimationState();

    int roundsRemaining_ = 0;
    int currentEffectIndex_ = -1;
    Handle<Entity> currentEffect_;
};

}  // namespace simulation
