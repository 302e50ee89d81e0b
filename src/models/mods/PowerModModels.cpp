/*
 * Adjusts powers before a match. Most classes override MutatePower, search the power for models of
 * one type and change a number on each one found, so a power without such models stays as it was.
 * The target text is ignored, which means that nothing narrows the search by name. Increases are
 * added to the current value and therefore add up when several modifiers run. One class works on
 * the game instead and gives it a new behavior.
 */
#include "models/mods/PowerModModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/game/GameModel.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/towers/TowerModel.h"
#include "models/towers/ZoneModels.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(MelonFarmerModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(rangeMultiplier); }

void MelonFarmerModModel::MutatePower(PowerModel& power, Text) {
    for (TowerModel& tower : power.GetDescendants<TowerModel>()) {
        // The tower's range and the reach of its cash zones grow by the same factor and so keep
        // their proportion: at 1.5, 40 becomes 60 for either.
        tower.range *= rangeMultiplier;
        for (CollectCashZoneModel& zone : tower.GetDescendants<CollectCashZoneModel>())
            zone.attractRange *= rangeMultiplier;
    }
}

DEFINE_MODEL(CamoTrapModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(pierceIncrease); }

void CamoTrapModModel::MutatePower(PowerModel& power, Text) {
    for (ProjectileModel& projectile : power.GetDescendants<ProjectileModel>()) projectile.pierce += pierceIncrease;
}

DEFINE_MODEL(DartTimeModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(durationIncrease); }

void DartTimeModModel::MutatePower(PowerModel& power, Text) {
    for (DartTimeModel& dartTime : power.GetDescendants<DartTimeModel>()) dartTime.duration += durationIncrease;
}

DEFINE_MODEL(GlueTrapModModel, "Assets.Scripts.Models.Powers.Mods") {}

void GlueTrapModModel::MutatePower(PowerModel& power, Text) {
    for (ProjectileFilterModel& filter : power.GetDescendants<ProjectileFilterModel>()) {
        // Replaces the excluded tag, so units with the former tag are no longer kept out by this
        // filter. Only exclusions inside a projectile filter are touched, not those elsewhere in
        // the power.
        for (FilterOutTagModel& out : filter.GetDescendants<FilterOutTagModel>()) out.tag = "Dud";
    }
}

DEFINE_MODEL(RozuMineModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(damageIncrease); }

void RozuMineModModel::MutatePower(PowerModel& power, Text) {
    for (DamageModel& damage : power.GetDescendants<DamageModel>()) damage.damage += damageIncrease;
}

DEFINE_MODEL(VezadoBoostModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(durationIncrease); }

void VezadoBoostModModel::MutatePower(PowerModel& power, Text) {
    for (VezadoBoostModel& boost : power.GetDescendants<VezadoBoostModel>())
        boost.SetDuration(boost.duration + durationIncrease);
    // The effects get the same extra time as the boost, so that what is shown does not fall
    // behind: 15 more on the duration is 15 more on each lifespan.
    for (CreateEffectOnPowerModel& create : power.GetDescendants<CreateEffectOnPowerModel>())
        create.effectModel->lifespan += durationIncrease;
}

DEFINE_MODEL(PowerModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(costDecrease); }

// The fraction of the decrease is dropped before it is subtracted, so 10.9 lowers the price by 10.
void PowerModModel::MutatePower(PowerModel& power, Text) { power.cost -= TruncToInt(costDecrease); }

DEFINE_MODEL(PreGamePrepModModel, "Assets.Scripts.Models.Powers.Mods") {
    FIELDS(distFromEdgeOfMap, projectileModel);
    // MutateGame hands this projectile on to the behavior, which has no other source for it here.
    f.Requires({projectileModel});
}

void PreGamePrepModModel::MutateGame(GameModel& game, const GameModel&) {
    game.behaviors = AddElementToArray(game.behaviors, Make<PreGamePrepModel>("PreGamePrep", [&](PreGamePrepModel& m) {
                                           m.projectileModel = projectileModel;
                                           m.distFromEdgeOfMap = distFromEdgeOfMap;
                                       }));
}

DEFINE_MODEL(RoadSpikesPierceModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(addition); }

void RoadSpikesPierceModModel::MutatePower(PowerModel& power, Text) {
    for (ProjectileModel& projectile : power.GetDescendants<ProjectileModel>()) projectile.pierce += addition;
}

DEFINE_MODEL(SuperVezadoStormModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(damageIncrease); }

void SuperVezadoStormModModel::MutatePower(PowerModel& power, Text) {
    for (DamageAllModel& storm : power.GetDescendants<DamageAllModel>()) storm.amount += damageIncrease;
}

DEFINE_MODEL(ThriveModModel, "Assets.Scripts.Models.Powers.Mods") { FIELDS(cashMultiplierIncrease); }

void ThriveModModel::MutatePower(PowerModel& power, Text) {
    // Added to the scale, not multiplied with it: 1.5 with an increase of 0.5 gives 2, not 2.25.
    for (ThriveModel& thrive : power.GetDescendants<ThriveModel>()) thrive.cashScale += cashMultiplierIncrease;
}

}  // namespace models
