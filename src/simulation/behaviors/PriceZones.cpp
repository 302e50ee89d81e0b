/*
 * Answers which towers a price zone applies to: whether one about to be placed would gain from a
 * discount, and whether a tower model passes the filters of a sell zone. Those filters are
 * behaviours on the zone's own entity, built in OnInitialise, so CheckBehavior asks the entity and
 * not the definition.
 */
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
    // Measured on the ground, without height; a tower exactly at the range still counts.
    if (tower->Position().ToVector2().Distance(position.ToVector2()) > tower->Definition().range) return {};
    const bool isNew = std::ranges::all_of(placed.tiers, [](int tier) { return tier == 0; });
    const auto isViable = [this](const UpgradePathModel* path) {
        return CheckUpgradePathForBuffViability(path->upgrade);
    };
    return {.canCurrentlyBuff = isNew || Definition().tierCap <= 0 ||
                                std::any_of(placed.upgrades.begin(), placed.upgrades.end(), isViable)};
}

bool DiscountZone::CheckUpgradePathForBuffViability(Text upgradeId) const {
    const UpgradeModel* upgrade = Sim().model->upgradesByName.Find(upgradeId);
    // The cap itself is excluded: with a tierCap of 3, an upgrade of tier 2 counts and one of tier
    // 3 does not.
    return upgrade && upgrade->locked == 0 && upgrade->tier < Definition().tierCap;
}

void SellIncreaseZone::OnInitialise() { entity->AddBehaviorFromModels(AsModels(Definition().filters), &filters_); }

void SellIncreaseZone::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(filters_, AsModels(Definition().filters));
}

bool SellIncreaseZone::CheckBehavior(const TowerModel& towerModel) const {
    return TowerFilter::Accepts(*entity, towerModel);
}

}  // namespace simulation
