#pragma once

#include "models/emissions/EmissionModels.h"
#include "simulation/weapons/Emission.h"

namespace simulation {

class PathSegment;

// Raises what was popped: units of the tower's own, which walk against the others. All necromancers of a match share
// one store, which is empty after each round and once the last of them is gone.
class NecromancerEmission final : public Emission {
public:
    RUNS(NecromancerEmission, Emission, NecromancerEmissionModel)

    int ZurPopped() const;
    void SetZurPopped(int value);  // from nothing to as much as this one can store
    void AddZurPopped(int layers) { SetZurPopped(ZurPopped() + layers); }

    void Emit(const EmitRequest& request) override;

    void OnAttatched();
    void OnDestroy();
    void State(MatchState& state);

private:
    void OnRoundEnd() { SetZurPopped(0); }
    PathSegment* pathSegment_ = nullptr;  // the last one aimed at
};

}  // namespace simulation
