#include "simulation/towers/TowerFilters.h"

#include "models/filters/TowerFilterModels.h"
#include "models/towers/TowerModel.h"

namespace simulation {

SIMULATION_CLASS(TowerFilter)
SIMULATION_CLASS(FilterInBaseTowerId)
SIMULATION_CLASS(FilterSet)
SIMULATION_CLASS(FilterTowerPlacementZone)

bool TowerFilter::Accepts(Entity& entity, const TowerModel& tower) {
    return !entity.ForEachBehaviorInDependants<TowerFilter>(
        [&](TowerFilter& filter) { return !filter.FilterTower(tower); });
}

bool FilterInBaseTowerId::FilterTower(const TowerModel& tower) const {
    return Definition().baseIds.Contains(tower.baseId);
}

bool FilterSet::FilterTower(const TowerModel& tower) const { return Definition().towerSets.Contains(tower.towerSet); }

}  // namespace simulation
