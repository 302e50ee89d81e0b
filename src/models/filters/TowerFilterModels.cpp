/*
 * Describes the tower filters, which are data without code of their own.
 */
#include "models/filters/TowerFilterModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(TowerFilterModel, "Assets.Scripts.Models.Towers.TowerFilters") { f.Abstract(); }

DEFINE_MODEL(FilterInBaseTowerIdModel, "Assets.Scripts.Models.Towers.TowerFilters") {
    f.Runs();
    FIELDS(baseIds);
    f.CopiesDeep({baseIds});
    f.ComparesByContent({baseIds});
}

// RunsAs() is given the name "FilterSet" outright, while the other filters here call Runs()
// without one.
DEFINE_MODEL(FilterInSetModel, "Assets.Scripts.Models.Towers.TowerFilters") {
    f.RunsAs("FilterSet");
    FIELDS(towerSets);
}

DEFINE_MODEL(FilterTowerPlacementZoneModel, "Assets.Scripts.Models.Towers.TowerFilters") { f.Runs(); }

}  // namespace models
