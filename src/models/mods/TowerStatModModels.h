/*
 * Holds the settings of mods that alter a tower's numbers, from pierce and speed to reload times
 * and range. A mod is plain data plus a MutateTower override, which writes the result into the
 * tower it is given; ReduceCostModModel alone declares no override. The amounts follow different
 * conventions: some are flat, some are fractions on top of the present value, and some are whole
 * factors, so check the field before choosing a number. The target matters only to some of the
 * mods, and what it is compared with differs between them.
 */
#pragma once

#include "models/mods/ModModels.h"

namespace models {

// Numbers of towers, weapons and shots.

// ---- shots ----------------------------------------------------------------------------------------------------------

class ProjectilePierceModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectilePierceModModel, MutatorModModel)
    float amount;

    void MutateTower(TowerModel& tower, Text target) override;
};

// Same effect as ProjectilePierceModModel, but a type of its own.
class NavalUpgradesModModel final : public MutatorModModel {
public:
    DEFINITION(NavalUpgradesModModel, MutatorModModel)
    float amount;  // of pierce

    void MutateTower(TowerModel& tower, Text target) override;
};

class ProjectileRadiusModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectileRadiusModModel, MutatorModModel)
    float additiveAmount;
    // A whole factor, unlike the fractions of the mods below: 1 keeps the radius, 1.5 makes it
    // half as large again.
    float multiplierAmount;

    void MutateTower(TowerModel& tower, Text target) override;
};

class ProjectileTrackTargetModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectileTrackTargetModModel, MutatorModModel)
    float multiplierTurnRate;  // a fraction on top

    // The target picks projectiles, and what tracks a target beneath them is changed.
    void MutateTower(TowerModel& tower, Text target) override;
};

class ProjectileSpeedModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectileSpeedModModel, MutatorModModel)
    float multiplier;  // a fraction on top

    // The target picks travel models, not projectiles.
    void MutateTower(TowerModel& tower, Text target) override;
};

// More distance at the same speed.
class ProjectileRangeModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectileRangeModModel, MutatorModModel)
    float amount;

    // Ignores the target and reaches every straight travel of the tower except those with speed 0.
    void MutateTower(TowerModel& tower, Text target) override;
};

// Lengthens the time in flight, and with it the distance. It covers straight travel and also the
// ages of shots, whatever the target is.
class ProjectileRangePercentageModModel final : public MutatorModModel {
public:
    DEFINITION(ProjectileRangePercentageModModel, MutatorModModel)
    float percentIncrease;  // a fraction

    void MutateTower(TowerModel& tower, Text target) override;
};

class RetargetIncreaseModModel final : public MutatorModModel {
public:
    DEFINITION(RetargetIncreaseModModel, MutatorModModel)
    int amount;  // of bounces, and of distance

    // Takes all projectiles for a null or empty target, or else those with exactly that name.
    void MutateTower(TowerModel& tower, Text target) override;
};

class PushBackIncreaseModModel final : public MutatorModModel {
public:
    DEFINITION(PushBackIncreaseModModel, MutatorModModel)
    float amount;  // a fraction

    void MutateTower(TowerModel& tower, Text target) override;
};

// Unlike the push above, the chance rises by a flat step and not by a share of itself.
class WindModModel final : public MutatorModModel {
public:
    DEFINITION(WindModModel, MutatorModModel)
    float chanceIncrease;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- slows ----------------------------------------------------------------------------------------------------------

class SlowModifierModModel final : public MutatorModModel {
public:
    DEFINITION(SlowModifierModModel, MutatorModModel)
    float durationModifier;  // a fraction
    // Added to the slow's multiplier as it is, so a negative value lowers the multiplier.
    float slowModifier;
    Text mutationId;  // how the ids of the slows begin

    void MutateTower(TowerModel& tower, Text target) override;
};

class SlowModifierForTagModModel final : public MutatorModModel {
public:
    DEFINITION(SlowModifierForTagModModel, MutatorModModel)
    float slowModifier;  // in place of the present one
    Text tag;            // how the tags begin

    // Leaves modifiers with other tags alone and doesn't add one where none fits.
    void MutateTower(TowerModel& tower, Text target) override;
};

// Has no filter of its own: every slow of the tower gets both ids, whatever it had before.
class SlowMutationModModel final : public MutatorModModel {
public:
    DEFINITION(SlowMutationModModel, MutatorModModel)
    Text mutationId;
    Text mutationFilterId;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- weapons and towers ---------------------------------------------------------------------------------------------

class WeaponReloadPercentageModModel final : public MutatorModModel {
public:
    DEFINITION(WeaponReloadPercentageModModel, MutatorModModel)
    float multiplier;  // a fraction

    // Reaches every weapon, whatever the target is; WeaponReloadReductionModModel is the one that
    // picks by target.
    void MutateTower(TowerModel& tower, Text target) override;
};

class WeaponReloadReductionModModel final : public MutatorModModel {
public:
    DEFINITION(WeaponReloadReductionModModel, MutatorModModel)
    float reductionAmount;  // seconds

    void MutateTower(TowerModel& tower, Text target) override;
};

// Shortens the time between clearings of the hit list, down to 0.05 seconds at the least.
class WeaponClearProjectileHitListModModel final : public MutatorModModel {
public:
    DEFINITION(WeaponClearProjectileHitListModModel, MutatorModModel)
    float reductionAmount;  // seconds

    void MutateTower(TowerModel& tower, Text target) override;
};

class RangeModModel final : public MutatorModModel {
public:
    // The tower's range and the ranges of its attacks use these two numbers in different sums. A
    // multiplier of 1 makes both grow by just the additive part.
    DEFINITION(RangeModModel, MutatorModModel)
    float multiplier;
    float additive;

    void MutateTower(TowerModel& tower, Text target) override;
};

// Supports reach every tower.
class SupportMaxRangeModModel final : public MutatorModModel {
public:
    // Needs no settings, since it only switches a flag on for each support.
    DEFINITION(SupportMaxRangeModModel, MutatorModModel)
    void MutateTower(TowerModel& tower, Text target) override;
};

// "There can be only one": the temple checks for the other two.
class TCBOOModModel final : public MutatorModModel {
public:
    DEFINITION(TCBOOModModel, MutatorModModel)
    void MutateTower(TowerModel& tower, Text target) override;
};

class TowerExpireModModel final : public MutatorModModel {
public:
    DEFINITION(TowerExpireModModel, MutatorModModel)
    float aditionalTimeBonus;  // seconds

    // Adds the same seconds to each expiry beneath the tower and ignores the target.
    void MutateTower(TowerModel& tower, Text target) override;
};

class TurboDurationIncreaseModModel final : public MutatorModModel {
public:
    DEFINITION(TurboDurationIncreaseModModel, MutatorModModel)
    float amount;  // seconds

    // The target is a turbo's whole name; null or empty picks all of them.
    void MutateTower(TowerModel& tower, Text target) override;
};

// Without effect.
class ReduceCostModModel final : public MutatorModModel {
public:
    DEFINITION(ReduceCostModModel, MutatorModModel)
    float amount;
};

}  // namespace models
