#pragma once

#include "models/core/Collections.h"
#include "simulation/objects/RootObject.h"
#include "util/Ref.h"

namespace models {
class QuorbEmissionModel;
}

namespace simulation {

// Says which units a round sends. Rounds count from 0.
class RoundManager : public Counted {
public:
    explicit RoundManager(Simulation& sim) : sim(sim) {}
    virtual int GetMaxRound() const = 0;  // how many rounds it knows; below 0 for any number
    virtual Array<QuorbEmissionModel> GetRoundEmissions(int roundArrayIndex) = 0;

protected:
    Simulation& sim;
};

// The rounds of the match's round set.
class DefaultRoundManager final : public RoundManager {
public:
    using RoundManager::RoundManager;
    int GetMaxRound() const override;
    Array<QuorbEmissionModel> GetRoundEmissions(int roundArrayIndex) override;
};

// Makes up rounds without end out of groups of units. One seed gives the same rounds on every peer.
class FreeplayRoundManager final : public RoundManager {
public:
    using RoundManager::RoundManager;
    void SetSeed(int seed) { initialSeed_ = seed; }
    int GetMaxRound() const override { return -1; }
    Array<QuorbEmissionModel> GetRoundEmissions(int roundArrayIndex) override;

    // What a round may cost, before chance moves it.
    static double Budget(int roundOnScreen);

private:
    int initialSeed_ = 0;
};

}  // namespace simulation
