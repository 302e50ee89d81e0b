#include "models/towers/FootprintModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(FootprintModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Abstract();
    FIELDS(doesntBlockTowerPlacement, ignoresPlacementCheck, ignoresTowerOverlap);
}

DEFINE_MODEL(CircleFootprintModel, "Assets.Scripts.Models.Towers.Behaviors") { FIELDS(radius); }

}  // namespace models
