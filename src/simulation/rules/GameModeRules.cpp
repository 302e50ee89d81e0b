/*
 * Implements small rules that hook into a match at fixed moments: map load, round start, round end
 * and the payment of cash. Most read their amounts from their definitions and act on the
 * simulation directly. The loan and the charge counters also keep running values, which they
 * report through State.
 */
#include "simulation/rules/GameModeRules.h"

#include "models/projectiles/ProjectileModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/track/Map.h"

namespace simulation {

SIMULATION_CLASS(BonusCashPerRound)
SIMULATION_CLASS(ShieldPerRound)
SIMULATION_CLASS(FreeTower)
SIMULATION_CLASS(SimTowerDiscount)
SIMULATION_CLASS(ImfLoanCollection)
SIMULATION_CLASS(PreGamePrep)

void BonusCashPerRound::OnRoundEnd(int round) {
    // The round index starts from 0, so a base of 100 and a multiple of 1 pay 101 after the first
    // round. Double cash then doubles the whole sum, base included.
    float amount = Definition().baseCash + Definition().roundMultiple * static_cast<float>(round + 1);
    if (Sim().doubleCash) amount += amount;
    // Reports the cash before the bonus is handed out; after DistributeCash the old amount would
    // be gone.
    if (Sim().IsCashManagerSetupForPlayer(Sim().host.LocalInputId()))
        Sim().BeforeEndOfRoundCash(Sim().GetCash(Sim().host.LocalInputId()));
    Sim().DistributeCash(amount, CashType::EndOfRound, CashSource::Normal);
}

// Adds to the shield that is left, so unspent shield carries over between rounds.
void ShieldPerRound::OnRoundStart(int) { Sim().SetShield(Sim().Shield() + Definition().shieldPerRound); }

double ImfLoanCollection::AddCashTransform(double amount, CashType, CashSource) {
    float part = Definition().collectionRate * static_cast<float>(amount);
    // The last instalment is cut to what is still owed. With 1000 due, 980 collected and a rate of
    // 0.5, an income of 100 would give 50, but only 20 is taken and 80 passes on.
    if (collected_ + part >= Definition().amount) {
        part = Definition().amount - collected_;
        // This object is still used below, so RemoveBehavior must not free it before the method
        // returns.
        entity->RemoveBehavior(*this);  // tells the ability that gave the loan
    }
    collected_ += part;
    return amount - part;
}

void ImfLoanCollection::State(MatchState& state) {
    state.Add("collected", collected_);
    state.Add("inputId", inputId);
}

void PreGamePrep::DoAfterMapLoad() {
    for (const Vector3& point : Sim().map->GetTrackEndPoints(-Definition().distFromEdgeOfMap)) {
        auto* shot = Factory().CreateEntityWithBehavior<Projectile>(*Definition().projectileModel);
        // Ends the loop instead of skipping a point, since every point uses the same model.
        if (!shot) return;
        shot->SetPosition(point);
        shot->createdAt = Sim().time.elapsed;
        shot->emittedFrom = point;
        shot->SetRotation(0);
    }
}

void FreeTower::State(MatchState& state) { state.Add("chargesRemaining", chargesRemaining); }

void SimTowerDiscount::State(MatchState& state) { state.Add("chargesRemaining", chargesRemaining); }

}  // namespace simulation
