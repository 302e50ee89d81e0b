#include "simulation/behaviors/PriceZones.h"

#include "models/filters/TowerFilterModels.h"
#include "simulation/behaviors/CashIncrease.h"
#include "simulation/towers/TowerFilters.h"

namespace simulation {

SIMULATION_CLASS(CashIncrease)
SIMULATION_CLASS(DiscountZone)
SIMULATION_CLASS(SellIncreaseZone)
SIMULATION_CLASS(CashbackZone)

void SellIncreaseZone::OnInitialise() { entity->AddBehaviorFromModels(AsModels(Definition().filters), &filters_); }

void SellIncreaseZone::OnUpdatedModel() { entity->AddBehaviorsOrUpdateModels(filters_, AsModels(Definition().filters)); }

bool SellIncreaseZone::CheckBehavior(const TowerModel& towerModel) { return TowerFilter::Accepts(*entity, towerModel); }

}  // namespace simulation
