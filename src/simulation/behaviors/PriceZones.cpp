#include "simulation/behaviors/PriceZones.h"

#include <algorithm>

#include "models/filters/TowerFilterModels.h"
#include "models/game/GameModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerFilters.h"

namespace simulation {

SIMULATION_CLASS(DiscountZone)
SIMULATION_CLASS(SellIncreaseZone)
SIMULATION_CLASS(CashbackZone)

// A tower is discounted itself, or one of the upgrades that it offers next.
BuffQuery DiscountZone::TestPlacementTowerBuff(const TowerModel& placed, Vector3 position) const {
    if (tower->Position().ToVector2().Distance(position.ToVector2()) > tower->Definition().range) return {};
    const int cap = Definition().tierCap;
    const auto isUnlockedAndBelowCap = [&](const UpgradePathModel* path) {
        const UpgradeModel* upgrade = Sim().model->upgradesByName.Find(path->upgrade);
        return upgrade && upgrade->locked == 0 && upgrade->tier < cap;
    };
    const Array<int>& tiers = placed.tiers;
    const bool isNew = std::all_of(tiers.begin(), tiers.end(), [](int tier) { return tier == 0; });
    return {.canCurrentlyBuff = isNew || cap <= 0 ||
                                std::any_of(placed.upgrades.begin(), placed.upgrades.end(), isUnlockedAndBelowCap)};
}

void SellIncreaseZone::OnInitialise() { entity->AddBehaviorFromModels(AsModels(Definition().filters), &filters_); }

void SellIncreaseZone::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(filters_, AsModels(Definition().filters));
}

bool SellIncreaseZone::CheckBehavior(const TowerModel& towerModel) const {
    return TowerFilter::Accepts(*entity, towerModel);
}

}  // namespace simulation
