#pragma once

#include "models/weapons/FiringModels.h"
#include "simulation/weapons/WeaponBehavior.h"

namespace simulation {

// Faster with each life lost since the weapon came, or since the lives were complete.
class LifeBasedAttackSpeed final : public WeaponBehavior {
public:
    RUNS(LifeBasedAttackSpeed, WeaponBehavior, LifeBasedAttackSpeedModel)

    int calculateFrom = 0;  // lives; a saved match keeps it

    float GetRate(float rate) override;
    void OnAttatched();
    void OnDestroy();
    void State(MatchState& state);

private:
    void HealthChanged();
};

}  // namespace simulation
