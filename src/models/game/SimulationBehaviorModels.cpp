/*
 * Describes the rules that act on a whole match: each concrete class derived from
 * SimulationBehaviorModel lists its fields and calls Runs. No rule is carried out here. Game mode
 * mods look up BonusCashPerRoundModel below the game and change its fields in place.
 */
#include "models/game/SimulationBehaviorModels.h"

#include "models/core/Describe.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

DEFINE_MODEL(SimulationBehaviorModel, "Assets.Scripts.Models.SimulationBehaviors") { f.Abstract(); }

DEFINE_MODEL(BonusCashPerRoundModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(roundMultiple, baseCash);
}

DEFINE_MODEL(FreeTowerModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(baseTowerID, charges);
}

DEFINE_MODEL(ImfLoanCollectionModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(collectionRate, amount);
}

DEFINE_MODEL(PreGamePrepModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(projectileModel, distFromEdgeOfMap);
    f.Requires({projectileModel});
}

DEFINE_MODEL(ShieldPerRoundModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(shieldPerRound);
}

DEFINE_MODEL(SimTowerDiscountModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(towers, multiplier, subtraction, charges);
}

// Derives straight from Model and does not call Runs, so it is data for others to read and no
// SimulationBehaviorModel.
DEFINE_MODEL(TowerTierRestrictionModel, "Assets.Scripts.Models") { FIELDS(towerBaseId, path, tier, maxCountModifier); }

}  // namespace models
