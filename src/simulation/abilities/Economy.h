#pragma once

#include "models/abilities/ActivationModels.h"
#include "simulation/abilities/Ability.h"

// Abilities that bring cash and lives.
namespace simulation {

class ImfLoanCollection;

// Cash now, which what the player earns later pays back. Until then the ability cannot be used.
class ImfLoan final : public AbilityBehavior {
public:
    RUNS(ImfLoan, AbilityBehavior, ImfLoanModel)

    float GetRemainingDebt() const;  // -1 without a loan, as the rate
    float GetCollectionRate() const;
    const ImfLoanCollection* GetImfLoan() const;   // null without one
    void AddLoanCollectionBehavior(float amount);  // still to be paid back

    void Activate() override;
    bool IsActive() const override;
    bool IsDisabled() const override { return IsActive(); }
    void State(MatchState& state);

private:
    void OnTowerOwnerReassigned() override;
    Handle<ImfLoanCollection> loanBehavior_;  // outlives the tower
};

// Pays for every farm around.
class CashPerMelonFarmInRange final : public AbilityBehavior {
public:
    RUNS(CashPerMelonFarmInRange, AbilityBehavior, CashPerMelonFarmInRangeModel)

    void Activate() override;
    bool CanUseAbility() const override { return Definition().cash != 0 || Definition().baseCash != 0; }
};

// Lets another behaviour of the tower take cash out of the units that come (see IsActive).
class SyphonFunding final : public AbilityBehavior {
public:
    RUNS(SyphonFunding, AbilityBehavior, SyphonFundingModel)

    void Activate() override;
    void Deactivate();
    bool IsActive() const override { return active_; }
    void State(MatchState& state);

private:
    void Step(int elapsed) override;
    bool active_ = false;
    int lastActive_ = 0;  // ticks of rounds
};

// Empties the tower's own bank.
class CollectFromBank final : public AbilityBehavior {
public:
    RUNS(CollectFromBank, AbilityBehavior, CollectFromBankModel)
    void Activate() override;
};

class BonusLivesOnAbility final : public AbilityBehavior {
public:
    RUNS(BonusLivesOnAbility, AbilityBehavior, BonusLivesOnAbilityModel)
    void Activate() override;
};

}  // namespace simulation
