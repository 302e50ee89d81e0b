#pragma once

#include "models/towers/BuffModels.h"
#include "models/weapons/WeaponModel.h"

// When a weapon may fire, and how often.
namespace models {

// ---- may it fire ----------------------------------------------------------------------------------------------------

class EmissionsPerRoundFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EmissionsPerRoundFilterModel, WeaponBehaviorModel)
    int count;                    // a round, spread evenly over it
    bool allowSpawnOnInitialise;  // a new tower releases them all at once
    bool ignoreInSandbox;
};

class CheckAirUnitOverTrackModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckAirUnitOverTrackModel, WeaponBehaviorModel)
    float futureTime;  // seconds to look ahead on the air unit's path
    int futureTimeFrames;
};

class CheckAmmoBeltModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckAmmoBeltModel, WeaponBehaviorModel)
    float fireRate;  // seconds from shot to shot
    int fireRateFrames;
};

class CheckTempleCanFireModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CheckTempleCanFireModel, WeaponBehaviorModel)
};

class FilterTargetAngleFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FilterTargetAngleFilterModel, WeaponBehaviorModel)
    float fieldOfView;
    float baseTowerRotationOffset;
    bool shareFilterTargets;  // one answer for all such weapons of the tower
    int minTimeBetweenFilterTargetsFrames;
};

// A weapon with the second of these waits for one with the first and the same id.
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

class LimitProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LimitProjectileModel, WeaponBehaviorModel)
    Text projectileId;
    int limit;                             // of such shots at a time
    int delayInFrames;                     // to wait when the limit is reached
    bool limitByDestroyedPriorProjectile;  // then the count never blocks
    bool globalForPlayer;                  // counts those of all the player's towers
};

class JungleVineLimitProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(JungleVineLimitProjectileModel, WeaponBehaviorModel)
    int limit;
    int delayInFrames;
};

class NecroEmissionFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(NecroEmissionFilterModel, WeaponBehaviorModel)
};

class SubTowerFilterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SubTowerFilterModel, WeaponBehaviorModel)
    Text baseSubTowerId;
    float maxNumberOfSubTowers;
    bool limitSubTowersSpawnedFromThisTowerOnly;
    float delay;  // seconds to wait when there is room again
    int delayFrames;
};

// ---- how often ------------------------------------------------------------------------------------------------------

class LifeBasedAttackSpeedModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LifeBasedAttackSpeedModel, WeaponBehaviorModel)
    float ratePerLife;  // share gained for each life lost
    int lifeCap;
    float baseRateIncrease;
};

// The nearer the first unit is to its goal, the faster.
class LeakDangerAttackSpeedModel final : public WeaponBehaviorModel {
public:
    DEFINITION(LeakDangerAttackSpeedModel, WeaponBehaviorModel)
    float maxRateIncreasePercent;

    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

// Unlike the others, this one hangs on the tower and speeds up the towers around.
class FlagshipAttackSpeedIncreaseModel final : public TowerBehaviorBuffModel {
public:
    DEFINITION(FlagshipAttackSpeedIncreaseModel, TowerBehaviorBuffModel)
    float attackSpeedIncrease;  // factor on the time from shot to shot
};

class RandomRateModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomRateModel, WeaponBehaviorModel)
    float offsetRate;        // seconds by which a shot may be late
    float offsetRateFrames;  // a whole number

    void Built();
};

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

class AcidicMixtureModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AcidicMixtureModel, WeaponBehaviorModel)
};

class BerserkerBrewModel final : public WeaponBehaviorModel {
public:
    DEFINITION(BerserkerBrewModel, WeaponBehaviorModel)
};

class StaggeredShotsWeaponBehaviorModel final : public WeaponBehaviorModel {
public:
    DEFINITION(StaggeredShotsWeaponBehaviorModel, WeaponBehaviorModel)
};

}  // namespace models
