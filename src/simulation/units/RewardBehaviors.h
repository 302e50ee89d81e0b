#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class DistributeCashModel;
class GiveLifeModel;
class IncreaseWorthTextEffectModel;
class UnpoppedArmyModel;
}  // namespace models

namespace simulation {

// Pays for the layers that a hit popped.
class DistributeCash final : public QuorbBehavior {
public:
    RUNS(DistributeCash, QuorbBehavior, DistributeCashModel)

    // For whoever collects the cash of the next hit himself.
    bool calculateButDontAwardCashThisFrame = false;

    void PreDegrade(DamageResult& result, bool createEffect, Tower* tower) override;
};

// Shows what was paid.
class IncreaseWorthTextEffect final : public QuorbBehavior {
public:
    RUNS(IncreaseWorthTextEffect, QuorbBehavior, IncreaseWorthTextEffectModel)

    void CreateText(float cash, float additive);
};

class GiveLife final : public QuorbBehavior {
public:
    RUNS(GiveLife, QuorbBehavior, GiveLifeModel)

    void PreDegrade(DamageResult& result, bool createEffect, Tower* tower) override;
};

// Popped layers feed a necromancer.
class UnpoppedArmy final : public QuorbBehavior {
public:
    RUNS(UnpoppedArmy, QuorbBehavior, UnpoppedArmyModel)

    void PreDegrade(DamageResult& result, bool createEffect, Tower* tower) override;
};

}  // namespace simulation
