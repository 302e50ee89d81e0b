#pragma once

#include "models/core/Model.h"

namespace models {

class ProjectileModel;

// A rule that acts on the whole match.
class SimulationBehaviorModel : public Model {
public:
    DEFINITION(SimulationBehaviorModel, Model)
};

// Pays baseCash + roundMultiple for each round so far, at the end of every round.
class BonusCashPerRoundModel final : public SimulationBehaviorModel {
public:
    DEFINITION(BonusCashPerRoundModel, SimulationBehaviorModel)
    float roundMultiple;
    float baseCash;
};

class FreeTowerModel final : public SimulationBehaviorModel {
public:
    DEFINITION(FreeTowerModel, SimulationBehaviorModel)
    Text baseTowerID;
    int charges;  // free towers for each player
};

// Pays a loan back: keeps a share of every income until the amount is collected.
class ImfLoanCollectionModel final : public SimulationBehaviorModel {
public:
    DEFINITION(ImfLoanCollectionModel, SimulationBehaviorModel)
    float collectionRate;
    float amount;
};

// Puts a projectile near the end of every track before the first round.
class PreGamePrepModel final : public SimulationBehaviorModel {
public:
    DEFINITION(PreGamePrepModel, SimulationBehaviorModel)
    Ref<ProjectileModel> projectileModel;
    float distFromEdgeOfMap;
};

class ShieldPerRoundModel final : public SimulationBehaviorModel {
public:
    DEFINITION(ShieldPerRoundModel, SimulationBehaviorModel)
    float shieldPerRound;
};

class SimTowerDiscountModel final : public SimulationBehaviorModel {
public:
    DEFINITION(SimTowerDiscountModel, SimulationBehaviorModel)
    Array<Text> towers;
    float multiplier;
    float subtraction;
    int charges;  // how often it can be used
};

// Changes how many towers may reach a tier.
class TowerTierRestrictionModel final : public Model {
public:
    DEFINITION(TowerTierRestrictionModel, Model)
    Text towerBaseId;
    int path;
    int tier;
    int maxCountModifier;
};

}  // namespace models
