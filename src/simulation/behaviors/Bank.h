#pragma once

#include "models/towers/TowerLifeModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// Cash that lies on the tower until it is collected, and earns interest at the end of every round.
class Bank final : public TowerBehavior {
public:
    RUNS(Bank, TowerBehavior, BankModel)

    float Cash() const { return cash_; }
    void SetCash(float cash);  // what does not fit in is lost
    void Restore(float cash);  // as it was at the end of a round
    void Collect();            // for the tower's owner

    void OnAttatched();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

private:
    bool IsToBeEmptied() const { return Definition().autoCollect && cash_ >= Definition().capacity; }
    void PayIntrest();
    void DisplayFull();
    void RemoveFullDisplay();

    float cash_ = 0;
    bool fullOnPriorRound_ = false;  // of a bank that empties itself
    Handle<Entity> fullEffect_;
};

}  // namespace simulation
