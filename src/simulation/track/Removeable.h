#pragma once

#include "models/maps/MapModels.h"
#include "simulation/space/CommonBehaviorProxy.h"

namespace simulation {

// An obstacle that the players can pay to remove.
class Removeable final : public SelectableObject {
public:
    RUNS(Removeable, SelectableObject, RemoveableModel)

    bool isActive = true;  // can be selected

    void OnInitialise() { isActive = Definition().isActive; }
    void OnUpdatedModel() { isActive = Definition().isActive; }
    void State(MatchState& state);
};

}  // namespace simulation
