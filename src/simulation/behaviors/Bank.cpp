/*
 * Stores cash on a tower, adds interest when the spawner reports the end of a round, and pays it
 * out to the owner. SetCash keeps the amount within the capacity, and Collect empties the bank and
 * takes the sign of a full one away. With autoCollect the bank pays itself out at the second round
 * end in a row that finds it full.
 */
#include "simulation/behaviors/Bank.h"

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(Bank)

void Bank::OnAttatched() { Sim().map->spawner->OnRoundEnd.Add<&Bank::PayIntrest>(this); }

void Bank::OnUpdatedModel() {
    // A larger capacity can turn a full bank into one with room.
    if (cash_ < Definition().capacity) RemoveFullDisplay();
}

// Who sells the tower gets what is in it.
void Bank::OnDestroy() {
    Collect();
    Sim().map->spawner->OnRoundEnd.Remove<&Bank::PayIntrest>(this);
}

void Bank::State(MatchState& state) {
    state.Add("cash", cash_);
    state.Add("fullOnPriorRound", fullOnPriorRound_);
}

void Bank::SetCash(float cash) {
    cash_ = Min(cash, Definition().capacity);
    // Looks at the amount before the cut, because cash_ can no longer exceed the capacity.
    if (cash > Definition().capacity) DisplayFull();
}

void Bank::Restore(float cash) {
    SetCash(cash);
    fullOnPriorRound_ = IsToBeEmptied();
}

void Bank::PayIntrest() {
    SetCash(cash_ + cash_ * Definition().intrest);
    // With a capacity of 7000 and interest of 0.1, 6500 becomes 7150 and is cut to 7000. This
    // round end only sets the flag, and the next one collects.
    if (IsToBeEmptied() && fullOnPriorRound_) Collect();
    else fullOnPriorRound_ = IsToBeEmptied();
}

void Bank::Collect() {
    if (cash_ == 0) return;
    // The counters take whole numbers, while the owner gets the fraction too.
    tower->pops = SaturatingAdd(tower->pops, FloorToInt(cash_));
    tower->damageDealt += TruncToInt(cash_);
    Sim().AddCash(cash_, CashType::Normal, tower->owner, CashSource::EcoEarned);
    Sim().CreateTextEffect(tower->Position(), Definition().assetId, Definition().lifespan, "+$" + ToGrouped(cash_),
                           true);
    tower->entity->ForEachBehaviorInDependants<DisplayBehavior>(
        [this](DisplayBehavior& shown) { shown.node.SetAnimationState(Definition().collectAnimation); });
    cash_ = 0;
    fullOnPriorRound_ = false;
    RemoveFullDisplay();
}

void Bank::DisplayFull() {
    if (fullEffect_) return;
    fullEffect_ = Sim().SpawnEffect({.asset = Definition().fullBankAssetId,
                                     .position = tower->Position(),
                                     .lifespan = -1,
                                     .transform = tower,
                                     .followTransformPosition = true,
                                     .followTransformRotation = true,
                                     .destroyOnTransformDestroy = true});
}

void Bank::RemoveFullDisplay() {
    if (Entity* effect = fullEffect_.Get()) effect->Destroy();
}

}  // namespace simulation
