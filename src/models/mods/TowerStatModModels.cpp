/*
 * Applies number changes to a tower's shots, slows, weapons, range and timed parts. Each
 * MutateTower finds the models of one kind beneath the tower, picks some by target, id or tag
 * where the mod calls for it, and writes the new number in place. Speeds, lifespans and rates go
 * through the models' setters instead of straight into the field. Since the sums start from the
 * present value, several mods on one tower build on each other, and mixing flat and proportional
 * ones makes their order matter.
 */
#include "models/mods/TowerStatModModels.h"

#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"

namespace models {

// ---- shots ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(ProjectilePierceModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

// A flat gain: pierce 2 with amount 3 becomes 5 on each projectile that the target picks.
void ProjectilePierceModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<ProjectileModel>(tower, target, [&](ProjectileModel& projectile) { projectile.pierce += amount; });
}

DEFINE_MODEL(NavalUpgradesModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

// Does the same sum as ProjectilePierceModModel, so a change to how pierce grows belongs in both.
void NavalUpgradesModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<ProjectileModel>(tower, target, [&](ProjectileModel& projectile) { projectile.pierce += amount; });
}

DEFINE_MODEL(ProjectileRadiusModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(additiveAmount, multiplierAmount);
}

void ProjectileRadiusModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<ProjectileModel>(tower, target, [&](ProjectileModel& projectile) {
        // Multiplies first, then adds: radius 10 with factor 1.5 and 2 on top gives 17. The factor
        // is a whole one, so 1 keeps the radius and 0 leaves just the added part.
        projectile.radius = projectile.radius * multiplierAmount + additiveAmount;
    });
}

DEFINE_MODEL(ProjectileTrackTargetModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplierTurnRate); }

void ProjectileTrackTargetModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<ProjectileModel>(tower, target, [&](ProjectileModel& projectile) {
        // The target names the projectile; the tracking models are then looked up beneath it,
        // whatever their own names are.
        for (TrackTargetModel& track : projectile.GetDescendants<TrackTargetModel>()) {
            // Turn rate 100 with 0.5 becomes 150, and 0 changes nothing.
            track.SetTurnRate(track.turnRate + track.turnRate * multiplierTurnRate);
        }
    });
}

DEFINE_MODEL(ProjectileSpeedModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

// The target is held against the travel models here, not against the projectiles that carry them.
// Speed 200 with 0.25 becomes 250. No lifespan is shortened in return, so a faster shot also gets
// further.
void ProjectileSpeedModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<TravelStraitModel>(
        tower, target, [&](TravelStraitModel& travel) { travel.SetSpeed(travel.speed + travel.speed * multiplier); });
}

DEFINE_MODEL(ProjectileRangeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

void ProjectileRangeModModel::MutateTower(TowerModel& tower, Text) {
    for (TravelStraitModel& travel : tower.GetDescendants<TravelStraitModel>()) {
        if (travel.speed == 0) continue;  // no time is long enough
        // Speed times lifespan is the distance, so the time is worked out again from the longer
        // distance. At speed 100 a shot of 2 seconds covers 200; amount 50 makes that 250, which
        // takes 2.5 seconds.
        travel.SetLifespan((travel.lifespan * travel.speed + amount) / travel.speed);
    }
}

DEFINE_MODEL(ProjectileRangePercentageModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(percentIncrease); }

void ProjectileRangePercentageModModel::MutateTower(TowerModel& tower, Text) {
    for (TravelStraitModel& travel : tower.GetDescendants<TravelStraitModel>()) {
        // At an unchanged speed the distance grows by the same share as the time: 2 seconds with
        // 0.5 become 3.
        travel.SetLifespan(travel.lifespan + travel.lifespan * percentIncrease);
    }
    // Shots may also be limited by an age, which has to grow as well or it could end them before
    // the longer travel does. Ages below the limit, such as 0.04, are left alone, while 0.05f
    // itself is still lengthened.
    for (AgeModel& age : tower.GetDescendants<AgeModel>()) {
        // In double precision 0.05f is more than 0.05.
        if (static_cast<double>(age.lifespan) > 0.05) age.SetLifespan(age.lifespan + age.lifespan * percentIncrease);
    }
}

DEFINE_MODEL(RetargetIncreaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

void RetargetIncreaseModModel::MutateTower(TowerModel& tower, Text target) {
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) {
        // A target has to be the projectile's whole name; null or empty takes all projectiles.
        if (!target.IsNullOrEmpty() && projectile.name != target) continue;
        for (RetargetOnContactModel& retarget : projectile.GetDescendants<RetargetOnContactModel>()) {
            // One number serves two units: amount 2 takes the distance from 50 to 52 and the
            // bounces from 3 to 5.
            retarget.distance += static_cast<float>(amount);
            retarget.maxBounces += amount;
        }
    }
}

DEFINE_MODEL(PushBackIncreaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

void PushBackIncreaseModModel::MutateTower(TowerModel& tower, Text) {
    // Grows by a share, so a push of 10 with amount 0.5 becomes 15 and a push of 0 stays 0.
    for (PushBackModel& push : tower.GetDescendants<PushBackModel>()) push.pushAmount += push.pushAmount * amount;
}

DEFINE_MODEL(WindModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(chanceIncrease); }

void WindModModel::MutateTower(TowerModel& tower, Text) {
    // Added flat, so 0.25 with 0.25 becomes 0.5; no upper limit is applied here.
    for (WindModel& wind : tower.GetDescendants<WindModel>()) wind.chance += chanceIncrease;
}

// ---- slows ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(SlowModifierModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(durationModifier, slowModifier, mutationId);
}

void SlowModifierModModel::MutateTower(TowerModel& tower, Text) {
    for (SlowModel& slow : tower.GetDescendants<SlowModel>()) {
        // Compares only the beginning, so one mod can reach a family of slows whose ids differ at
        // the end.
        if (!slow.mutationId.StartsWith(mutationId)) continue;
        // The multiplier moves by a flat step and the lifespan by a share. With slowModifier -0.25
        // and durationModifier 0.5, a slow of 0.75 for 2 seconds becomes 0.5 for 3 seconds.
        slow.SetMultiplier(slow.multiplier + slowModifier);
        slow.SetLifespan(slow.lifespan + slow.lifespan * durationModifier);
    }
}

DEFINE_MODEL(SlowModifierForTagModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(slowModifier, tag); }

void SlowModifierForTagModModel::MutateTower(TowerModel& tower, Text) {
    for (SlowModifierForTagModel& modifier : tower.GetDescendants<SlowModifierForTagModel>()) {
        // Overwrites instead of adding, so applying the mod twice gives the same result as once.
        if (modifier.tag.StartsWith(tag)) modifier.slowMultiplier = slowModifier;
    }
}

DEFINE_MODEL(SlowMutationModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(mutationId, mutationFilterId); }

void SlowMutationModModel::MutateTower(TowerModel& tower, Text) {
    for (SlowModel& slow : tower.GetDescendants<SlowModel>()) {
        slow.mutationId = mutationId;
        slow.mutationFilter = mutationFilterId;
        // Comes after both ids are written, so that the mutator isn't left as it was under the old
        // ones.
        slow.ResetMutator();
    }
}

// ---- weapons and towers ---------------------------------------------------------------------------------------------

DEFINE_MODEL(WeaponReloadPercentageModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

void WeaponReloadPercentageModModel::MutateTower(TowerModel& tower, Text) {
    // The rate is a time between shots, so less is faster: 1 with 0.2 becomes 0.8. A second such
    // mod works on the 0.8 and gives 0.64, not 0.6.
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>())
        weapon.SetRate(weapon.rate - weapon.rate * multiplier);
}

DEFINE_MODEL(WeaponReloadReductionModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(reductionAmount); }

void WeaponReloadReductionModModel::MutateTower(TowerModel& tower, Text target) {
    // The same seconds come off each weapon picked, which favours quick ones: 0.1 is a tenth of a
    // rate of 1 but a fifth of 0.5.
    ForEachTarget<WeaponModel>(tower, target,
                               [&](WeaponModel& weapon) { weapon.SetRate(weapon.rate - reductionAmount); });
}

DEFINE_MODEL(WeaponClearProjectileHitListModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(reductionAmount); }

void WeaponClearProjectileHitListModModel::MutateTower(TowerModel& tower, Text) {
    for (ClearProjectileHitListModel& clear : tower.GetDescendants<ClearProjectileHitListModel>()) {
        // Never goes below 0.05: a rate of 0.5 less 0.3 gives 0.2, and 0.2 less 0.3 gives 0.05.
        clear.SetRate(Max(clear.rate - reductionAmount, 0.05f));
    }
}

DEFINE_MODEL(RangeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, additive); }

// The tower's own range grows by another rule than that of its attacks.
void RangeModModel::MutateTower(TowerModel& tower, Text target) {
    // The tower's range changes whatever the target is; the target only picks attacks. From a
    // range of 40 with additive 10, multiplier 1 gives 50 for both. Multiplier 1.5 gives the tower
    // 40 + 15 = 55, but an attack 60 + 10 = 70.
    tower.range += multiplier == 0 ? additive : multiplier * additive;
    ForEachTarget<AttackModel>(tower, target,
                               [&](AttackModel& attack) { attack.range = attack.range * multiplier + additive; });
}

DEFINE_MODEL(SupportMaxRangeModModel, "Assets.Scripts.Models.Towers.Mods") {}

void SupportMaxRangeModModel::MutateTower(TowerModel& tower, Text) {
    for (SupportModel& support : tower.GetDescendants<SupportModel>()) support.isGlobal = true;
}

DEFINE_MODEL(TCBOOModModel, "Assets.Scripts.Models.Towers.Mods") {}

void TCBOOModModel::MutateTower(TowerModel& tower, Text) {
    // A tower without a temple model gives null here and stays unchanged.
    if (auto* temple = tower.GetDescendant<VezadoTempleModel>()) temple->checkForThereCanOnlyBeOne = true;
}

DEFINE_MODEL(TowerExpireModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(aditionalTimeBonus); }

void TowerExpireModModel::MutateTower(TowerModel& tower, Text) {
    // Flat seconds on each expiry: 30 with a bonus of 10 becomes 40.
    for (TowerExpireModel& expire : tower.GetDescendants<TowerExpireModel>())
        expire.SetLifespan(expire.lifespan + aditionalTimeBonus);
}

DEFINE_MODEL(TurboDurationIncreaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

void TurboDurationIncreaseModModel::MutateTower(TowerModel& tower, Text target) {
    for (TurboModel& turbo : tower.GetDescendants<TurboModel>()) {
        // Null or empty takes every turbo; otherwise the whole name has to match, not just its
        // end.
        if (target.IsNullOrEmpty() || turbo.name == target) turbo.SetLifespan(turbo.lifespan + amount);
    }
}

DEFINE_MODEL(ReduceCostModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

}  // namespace models
