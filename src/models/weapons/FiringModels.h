#pragma once

#include "models/towers/BuffModels.h"
#include "models/weapons/WeaponModel.h"

// When a weapon may fire, and how often.
namespace models {

// ---- may it fire ----------------------------------------------------------------------------------------------------

// Only so many shots in each round, spread evenly over it.
class EmissionsPerRoundFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EmissionsPerRoundFilterModel, WeaponBehaviorModel)
    int count;
    bool allowSpawnOnInitialise;  // a new tower releases them all at once
    bool ignoreInSandbox;         // there the weapon fires as it likes
};

// Fires only when the air unit is about to be over the track.
class CheckAirUnitOverTrackModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckAirUnitOverTrackModel, WeaponBehaviorModel)
    float futureTime;  // seconds to look ahead
    int futureTimeFrames;
};

// Each shot takes one from the tower's AmmoBeltModel. Without any left the weapon waits.
class CheckAmmoBeltModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckAmmoBeltModel, WeaponBehaviorModel)
    float fireRate;  // seconds from shot to shot
    int fireRateFrames;
};

// Waits while the temple is busy with a sacrifice.
class CheckTempleCanFireModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckTempleCanFireModel, WeaponBehaviorModel)
};

// Fires only at targets in front of the tower.
class FilterTargetAngleFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FilterTargetAngleFilterModel, WeaponBehaviorModel)
    float fieldOfView;                      // degrees
    float baseTowerRotationOffset;          // degrees from where the tower points to the middle of the view
    bool shareFilterTargets;                // one answer for all such weapons of the tower
    int minTimeBetweenFilterTargetsFrames;  // ticks for which that answer holds
};

// Two weapons that fire together: one with FireWhenAlternateWeaponIsReadyModel waits until the one with this and the
// same weaponId has fired.
class FireAlternateWeaponModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FireAlternateWeaponModel, WeaponBehaviorModel)
    int weaponId;
};

class FireWhenAlternateWeaponIsReadyModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FireWhenAlternateWeaponIsReadyModel, WeaponBehaviorModel)
    int weaponId;
};

// Waits while too many traps of a kind lie on the map.
class LimitProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LimitProjectileModel, WeaponBehaviorModel)
    Text projectileId;                     // of the traps
    int limit;                             // traps at a time
    int delayInFrames;                     // ticks to wait when there is room again
    bool limitByDestroyedPriorProjectile;  // the weapon never waits: the old traps pay out, and the new one comes
    bool globalForPlayer;                  // counts those of all the player's towers
};

// One vine at a time.
class JungleVineLimitProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(JungleVineLimitProjectileModel, WeaponBehaviorModel)
    int limit;          // without effect
    int delayInFrames;  // ticks from one attempt to the next
};

// Fires only while there is something in the store of the necromancers.
class NecroEmissionFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(NecroEmissionFilterModel, WeaponBehaviorModel)
};

// Only so many towers that this weapon has made stand at a time.
class SubTowerFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SubTowerFilterModel, WeaponBehaviorModel)
    Text baseSubTowerId;  // of those towers
    float maxNumberOfSubTowers;
    bool limitSubTowersSpawnedFromThisTowerOnly;  // without effect: it always does
    float delay;                                  // seconds to wait when there is room again
    int delayFrames;
};

// ---- how often ------------------------------------------------------------------------------------------------------

// The more lives are lost, the faster.
class LifeBasedAttackSpeedModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LifeBasedAttackSpeedModel, WeaponBehaviorModel)
    float ratePerLife;       // share gained for each life lost
    int lifeCap;             // lost lives that count at most
    float baseRateIncrease;  // share gained without a loss
};

// The nearer the first unit is to the end of the track, the faster.
class LeakDangerAttackSpeedModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LeakDangerAttackSpeedModel, WeaponBehaviorModel)
    float maxRateIncreasePercent;  // share gained when it is there

    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

// Belongs to the tower and not to a weapon: all towers that stand in water fire faster.
class FlagshipAttackSpeedIncreaseModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(FlagshipAttackSpeedIncreaseModel, TowerBehaviorBuffModel)
    float attackSpeedIncrease;  // of the seconds from shot to shot, so below 1 is faster
};

class RandomRateModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomRateModel, WeaponBehaviorModel)
    float offsetRate;        // seconds by which a shot may be late
    float offsetRateFrames;  // a whole number

    void Built();
};

// Nothing makes the weapon faster than this.
class WeaponRateMinModel final : public WeaponBehaviorModel {
public:
    DEFINITION(WeaponRateMinModel, WeaponBehaviorModel)
    float min;  // seconds from shot to shot
};

class ResetRateOnInitialiseModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ResetRateOnInitialiseModel, WeaponBehaviorModel)
    Ref<WeaponModel> weaponModel;  // the tower's weapon of this name is ready at once
};

// ---- what a shot uses up --------------------------------------------------------------------------------------------

// Comes with a tower's acid: each shot uses up one of those that the acid lasts.
class AcidicMixtureModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AcidicMixtureModel, WeaponBehaviorModel)
};

// The same for a brew.
class BerserkerBrewModel final : public WeaponBehaviorModel {
public:
    DEFINITION(BerserkerBrewModel, WeaponBehaviorModel)
};

// Marks the weapons of towers that take turns. Nothing reads it.
class StaggeredShotsWeaponBehaviorModel final : public WeaponBehaviorModel {
public:
    DEFINITION(StaggeredShotsWeaponBehaviorModel, WeaponBehaviorModel)
};

}  // namespace models
