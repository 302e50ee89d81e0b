#pragma once

#include "simulation/objects/RootBehavior.h"

namespace models {
class FilterInBaseTowerIdModel;
class FilterInSetModel;
class FilterTowerPlacementZoneModel;
class TowerModel;
}  // namespace models

namespace simulation {

// Accepts or refuses a tower for the zone or support on whose entity it lives.
class TowerFilter : public RootBehavior {
public:
    SIMULATED(TowerFilter, RootBehavior)

    virtual bool FilterTower(const TowerModel&) const { return true; }

    // Whether all filters on the entity and below it accept the tower. Without a filter every tower is.
    static bool Accepts(Entity& entity, const TowerModel& tower);
};

class FilterInBaseTowerId final : public TowerFilter {
public:
    RUNS(FilterInBaseTowerId, TowerFilter, FilterInBaseTowerIdModel)
    bool FilterTower(const TowerModel& tower) const override;
};

class FilterSet final : public TowerFilter {
public:
    RUNS(FilterSet, TowerFilter, FilterInSetModel)
    bool FilterTower(const TowerModel& tower) const override;
};

// The zone is for the ground, not for towers.
class FilterTowerPlacementZone final : public TowerFilter {
public:
    RUNS(FilterTowerPlacementZone, TowerFilter, FilterTowerPlacementZoneModel)
    bool FilterTower(const TowerModel&) const override { return false; }
};

}  // namespace simulation
