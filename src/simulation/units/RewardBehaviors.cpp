/*
 * Turns popped layers into cash, lives or a necromancer's count, just before the hit takes effect
 * on the unit. The hit's result carries the cash and the number of layers in, and the final cash
 * goes back out through it.
 */
#include "simulation/units/RewardBehaviors.h"

#include "models/quorbs/PopBehaviorModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/SpecialEmissions.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(DistributeCash)
SIMULATION_CLASS(IncreaseWorthTextEffect)
SIMULATION_CLASS(GiveLife)
SIMULATION_CLASS(UnpoppedArmy)

// Later rounds send more than they pay for.
static float WorthInRound(int round) {
    // Each limit belongs to the next step: round 49 pays in full, round 50 half.
    if (round < 50) return 1;
    if (round < 60) return 0.5f;
    if (round < 85) return 0.2f;
    return round < 100 ? 0.1f : 0.02f;
}

void DistributeCash::PreDegrade(DamageResult& result, bool, Tower* tower) {
    const DistributeCashModel& pay = Definition();
    if (pay.giveNoCash || quorb->lowestLayerNumber == 0) {
        result.cash = 0;
        return;
    }
    // Several multipliers add up only by what each has above 1: a multiplier of 3.5 with 2 added
    // gives 2.5.
    const float multiplier =
        pay.numMultipliersAdded < 1 ? 1 : pay.multiplier - static_cast<float>(pay.numMultipliersAdded) + 1;
    // The additive part escapes the round's cut but not the doubling: 10 cash in round 60 with 5
    // added is 7, or 14 doubled.
    float cash = multiplier * (result.cash * WorthInRound(quorb->spawnRound)) + pay.additive;
    if (Sim().doubleCash) cash = 2 * cash;
    result.cash = cash;
    // Reading the flag clears it. The cash is already in the result for whoever collects it.
    if (std::exchange(calculateButDontAwardCashThisFrame, false)) return;
    if (auto* text = entity->GetBehavior<IncreaseWorthTextEffect>()) text->CreateText(cash, pay.additive);
    if (tower && !tower->IsDestroyed()) tower->AddPoppedCash(cash);
    else Sim().DistributeStageCash(cash);
}

void IncreaseWorthTextEffect::CreateText(float cash, float additive) {
    const IncreaseWorthTextEffectModel& text = Definition();
    Sim().CreateTextEffect(quorb->Position(), text.assetId, text.lifespan,
                           "$" + ToGrouped(text.displayFullPayout ? cash : additive), true);
}

void GiveLife::PreDegrade(DamageResult& result, bool, Tower*) {
    Sim().SetHealth(Sim().Health() + Definition().lifeToGive * static_cast<float>(result.numOfDegrades));
}

void UnpoppedArmy::PreDegrade(DamageResult& result, bool, Tower*) {
    // Without a live emission the popped layers are not counted.
    if (auto* necromancer = Live<NecromancerEmission>(Definition().emission))
        necromancer->AddZurPopped(result.numOfDegrades);
}

}  // namespace simulation
