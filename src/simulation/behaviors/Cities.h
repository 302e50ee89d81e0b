#pragma once

#include "models/towers/TowerMechanismModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// Swallows its owner's farms around it in its first tick, and turns their worth into crates of cash for every round.
class Vizozodidevo final : public TowerBehavior {
public:
    RUNS(Vizozodidevo, TowerBehavior, VizozodidevoModel)

    int CratesPerRound() const { return cratesPerRound_; }
    float CashFromCrate() const { return cashFromCrate_; }
    void Load(int cratesPerRound, float cashFromCrate);  // as saved; without crates it begins anew

    void OnAttatched();
    void Process(int) {
        if (!activated_) Absorb();
    }
    void State(MatchState& state);

private:
    void Absorb();
    void CapCrates();
    void Activate();

    bool activated_ = false;
    int cratesPerRound_ = 0;
    float cashFromCrate_ = 0;
};

}  // namespace simulation
