#pragma once

#include "simulation/match/Cash.h"
#include "simulation/objects/RootBehavior.h"

namespace simulation {

class Quorb;

// A rule of the game mode. Lives on the match's root entity; one that is added during a tick takes part from the next
// tick on.
class SimulationBehavior : public RootBehavior {
public:
    SIMULATED(SimulationBehavior, RootBehavior)

    virtual void DoAfterMapLoad() {}
    virtual void OnRoundStart(int) {}  // the round's index, from 0
    virtual void OnRoundEnd(int) {}
    virtual void OnQuorbSpawned(Quorb&) {}  // sent by the spawner, not by another unit
    // What becomes of an amount on its way to or from a player.
    virtual double AddCashTransform(double amount, CashType, CashSource) { return amount; }
    virtual double RemoveCashTransform(double amount, CashType, CashSource) { return amount; }
};

}  // namespace simulation
