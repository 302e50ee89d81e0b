#include "models/weapons/FiringModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Weapons.Behaviors";
constexpr const char* kQuorbBehaviors = "Assets.Scripts.Vista.Quorbs.Behaviors";
}  // namespace

DEFINE_MODEL(EmissionsPerRoundFilterModel, kBehaviors) {
    f.Runs();
    FIELDS(count, allowSpawnOnInitialise, ignoreInSandbox);
}

DEFINE_MODEL(CheckAirUnitOverTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(futureTime, futureTimeFrames);
    f.Ticks(futureTimeFrames, futureTime);
}

DEFINE_MODEL(CheckAmmoBeltModel, kBehaviors) {
    f.Runs();
    FIELDS(fireRate, fireRateFrames);
    f.Ticks(fireRateFrames, fireRate);
}

DEFINE_MODEL(CheckTempleCanFireModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(FilterTargetAngleFilterModel, kBehaviors) {
    f.Runs();
    FIELDS(fieldOfView, baseTowerRotationOffset, shareFilterTargets, minTimeBetweenFilterTargetsFrames);
    f.NeverEqual();
}

DEFINE_MODEL(FireAlternateWeaponModel, kBehaviors) {
    f.Runs();
    FIELDS(weaponId);
}
DEFINE_MODEL(FireWhenAlternateWeaponIsReadyModel, kBehaviors) {
    f.Runs();
    FIELDS(weaponId);
}

DEFINE_MODEL(LimitProjectileModel, kQuorbBehaviors) {
    f.Runs();
    FIELDS(projectileId, limit, delayInFrames, limitByDestroyedPriorProjectile, globalForPlayer);
}

DEFINE_MODEL(JungleVineLimitProjectileModel, kQuorbBehaviors) {
    f.Runs();
    FIELDS(limit, delayInFrames);
}
DEFINE_MODEL(NecroEmissionFilterModel, kQuorbBehaviors) { f.Runs(); }

DEFINE_MODEL(SubTowerFilterModel, kBehaviors) {
    f.Runs();
    FIELDS(baseSubTowerId, maxNumberOfSubTowers, limitSubTowersSpawnedFromThisTowerOnly, delay, delayFrames);
    f.Ticks(delayFrames, delay);
}

DEFINE_MODEL(LifeBasedAttackSpeedModel, kBehaviors) {
    f.Runs();
    FIELDS(ratePerLife, lifeCap, baseRateIncrease);
}

DEFINE_MODEL(LeakDangerAttackSpeedModel, kBehaviors) {
    f.Runs();
    FIELDS(maxRateIncreasePercent);
}

void LeakDangerAttackSpeedModel::Built() {
    AddChildDependant(
        Make<BuffIndicatorModel>("BuffIconSniperLeakxx5 - SniperLeakDangerBuff", [](BuffIndicatorModel& m) {
            m.buffName = "SniperLeakDangerBuff";
            m.iconName = "BuffIconSniperLeakxx5";
            m.maxStackSize = 100;
        }).Get());
}

BuffIndicatorModel* LeakDangerAttackSpeedModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

DEFINE_MODEL(FlagshipAttackSpeedIncreaseModel, kBehaviors) {
    f.Runs();
    FIELDS(attackSpeedIncrease);
    f.Forgets({maxStackSize});
    f.Compares({attackSpeedIncrease});
}

DEFINE_MODEL(RandomRateModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRate, offsetRateFrames);
    f.Computes({offsetRateFrames});
}

void RandomRateModel::Built() { offsetRateFrames = static_cast<float>(SecondsToTicks(offsetRate)); }

DEFINE_MODEL(WeaponRateMinModel, kBehaviors) {
    f.Runs();
    FIELDS(min);
}
DEFINE_MODEL(ResetRateOnInitialiseModel, kBehaviors) {
    f.Runs();
    FIELDS(weaponModel);
}

DEFINE_MODEL(AcidicMixtureModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(BerserkerBrewModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(StaggeredShotsWeaponBehaviorModel, kBehaviors) { f.Runs(); }

}  // namespace models
