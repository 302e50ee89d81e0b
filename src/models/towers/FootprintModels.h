#pragma once

#include "models/towers/TowerModel.h"

namespace models {

// The ground that a tower covers.
class FootprintModel : public TowerBehaviorModel {
public:
    DEFINITION(FootprintModel, TowerBehaviorModel)
    bool doesntBlockTowerPlacement;
    bool ignoresPlacementCheck;
    bool ignoresTowerOverlap;
};

class CircleFootprintModel final : public FootprintModel {
public:
    DEFINITION(CircleFootprintModel, FootprintModel)
    float radius;
};

}  // namespace models
