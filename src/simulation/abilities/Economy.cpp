/*
 * Turns the activation of an ability into cash, a bank collection or lives. Most of it is done at
 * once in Activate, but two effects can last. A loan leaves a collection behaviour on the
 * simulation, to which ImfLoan keeps a handle and which it redirects when the tower changes hands.
 * SyphonFunding keeps a flag that its steps take down when the time is over.
 */
#include "simulation/abilities/Economy.h"

#include "simulation/behaviors/Bank.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/rules/GameModeRules.h"
#include "simulation/towers/TowerManager.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(ImfLoan)
SIMULATION_CLASS(CashPerMelonFarmInRange)
SIMULATION_CLASS(SyphonFunding)
SIMULATION_CLASS(CollectFromBank)
SIMULATION_CLASS(BonusLivesOnAbility)

// ---- loans ----------------------------------------------------------------------------------------------------------

// Paid out before the loan begins, which would take its share.
void ImfLoan::Activate() {
    const ImfLoanModel& m = Definition();
    Sim().AddCash(m.amount, CashType::Ability, tower->owner, CashSource::EcoEarned);
    // The cash also counts as pops and damage, in whole numbers: 99.5 adds 99. Pops stop at their
    // limit instead of wrapping.
    tower->pops = SaturatingAdd(tower->pops, FloorToInt(m.amount));
    tower->damageDealt += TruncToInt(m.amount);
    AddLoanCollectionBehavior(m.amount);
    Sim().CreateTextEffect(tower->Position(), m.assetId, m.lifespan, "+$" + ToGrouped(m.amount), true);
}

void ImfLoan::AddLoanCollectionBehavior(float amount) {
    // Without a recovery rate the money is a gift, and no loan is created.
    if (Definition().incomeRecoveryRate <= 0) return;
    auto* loan = static_cast<ImfLoanCollection*>(Sim().AddBehavior(*Definition().imfLoanCollection));
    // The full amount starts as the debt; GetRemainingDebt reads the same value back.
    loan->SetCollectedAmount(amount);
    loan->inputId = tower->owner;
    loanBehavior_ = loan;
    ListenToOwner();
}

// The debt goes with the tower. Nobody else could pay it, and the ability would never be free again.
void ImfLoan::OnTowerOwnerReassigned() {
    if (ImfLoanCollection* loan = loanBehavior_.Get()) loan->inputId = tower->owner;
}

bool ImfLoan::IsActive() const { return bool(loanBehavior_); }
const ImfLoanCollection* ImfLoan::GetImfLoan() const { return loanBehavior_.Get(); }
// -1 means that there is no loan, here and for the rate.
float ImfLoan::GetRemainingDebt() const { return loanBehavior_ ? loanBehavior_->GetCollectedAmount() : -1; }
float ImfLoan::GetCollectionRate() const { return loanBehavior_ ? loanBehavior_->GetCollectionRate() : -1; }

void ImfLoan::State(MatchState& state) { state.Add("loan", loanBehavior_); }

// ---- cash and lives -------------------------------------------------------------------------------------------------

void CashPerMelonFarmInRange::Activate() {
    static const Text farm = "MelonFarm";
    const CashPerMelonFarmInRangeModel& m = Definition();
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetTowersInRange(tower->Position().ToVector2(), tower->Definition().range + m.rangeIncrease,
                                         *towers);
    int farms = 0;
    // A farm counts as 1 and another tower as 0. With 200 base cash, 50 per farm and 3 farms the
    // payout is 350.
    for (const Tower* other : *towers) farms += other->Definition().baseId == farm;
    const float payout = m.baseCash + m.cash * static_cast<float>(farms);
    Sim().AddCash(payout, CashType::Ability, tower->owner, CashSource::EcoEarned);
    Sim().CreateTextEffect(tower->Position(), m.textAssetId, m.textLifespan, "+$" + ToGrouped(payout), true);
}

void SyphonFunding::Activate() {
    active_ = true;
    // Activating again while it is active restarts the time.
    lastActive_ = Sim().roundTime.elapsed;
    StartSteps();
}

void SyphonFunding::Deactivate() {
    active_ = false;
    StopSteps();
}

void SyphonFunding::Step(int) {
    // Begun at tick 100 with a lifespan of 60, it lasts through tick 160 and ends at 161. Time
    // between rounds does not count.
    if (Sim().roundTime.elapsed - lastActive_ > Definition().lifespanFrames) Deactivate();
}

void SyphonFunding::State(MatchState& state) {
    state.Add("active", active_);
    state.Add("lastActive", lastActive_);
}

void CollectFromBank::Activate() {
    if (Bank* bank = tower->entity->GetBehaviorInDependants<Bank>()) bank->Collect();
}

void BonusLivesOnAbility::Activate() { Sim().SetHealth(Sim().Health() + Definition().amount); }

}  // namespace simulation
