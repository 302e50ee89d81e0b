#pragma once

#include "models/towers/MutationModels.h"
#include "simulation/towers/TowerBehavior.h"
#include "util/Vectors.h"

namespace simulation {

class Attack;

// Passes a hex on when the unit that had it is gone: to the first target of the ability that cast it, for the whole
// seconds that are left.
class HexManager final : public TowerBehavior {
public:
    RUNS(HexManager, TowerBehavior, HexManagerModel)

    void JumpHexToNextTarget(int ticksLeft, Vector3 from);

    void Process(int elapsed);
    void State(MatchState& state);

private:
    void FindNewTarget();
    Attack* FindAttack() const;
    int ticksRemaining_ = 0;  // to pass on in the next step
};

}  // namespace simulation
