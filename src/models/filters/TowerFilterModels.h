/*
 * Declares the tower filters on one common base, so that a holder can keep any of them as a
 * TowerFilterModel. Two of them carry a list of texts to go by, the last needs no data.
 */
#pragma once

#include "models/core/Model.h"

namespace models {

// Decides whether a tower is meant.
class TowerFilterModel : public Model {
public:
    DEFINITION(TowerFilterModel, Model)
};

class FilterInBaseTowerIdModel final : public TowerFilterModel {
public:
    DEFINITION(FilterInBaseTowerIdModel, TowerFilterModel)
    Array<Text> baseIds;
};

class FilterInSetModel final : public TowerFilterModel {
public:
    DEFINITION(FilterInSetModel, TowerFilterModel)
    Array<Text> towerSets;
};

// No tower at all.
class FilterTowerPlacementZoneModel final : public TowerFilterModel {
public:
    DEFINITION(FilterTowerPlacementZoneModel, TowerFilterModel)
};

}  // namespace models
