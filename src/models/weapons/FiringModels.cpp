/*
 * Describes the behaviours that decide when a weapon may fire and how fast, mostly as plain lists
 * of fields. Delays given in seconds have a second field in ticks, tied to the first by Ticks or,
 * in RandomRateModel, worked out in Built. LeakDangerAttackSpeedModel also uses Built, to attach
 * the buff indicator that its getter later looks up.
 */
#include "models/weapons/FiringModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {
namespace {
// Used for three classes below that derive from WeaponBehaviorModel all the same, so the namespace
// given to a definition does not follow from its C++ base class.
constexpr const char* kQuorbBehaviors = "Assets.Scripts.Vista.Quorbs.Behaviors";
}  // namespace

DEFINE_MODEL(EmissionsPerRoundFilterModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(count, allowSpawnOnInitialise, ignoreInSandbox);
    f.Counts({count});
}

DEFINE_MODEL(CheckAirUnitOverTrackModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(futureTime, futureTimeFrames);
    f.Ticks(futureTimeFrames, futureTime);
}

DEFINE_MODEL(CheckAmmoBeltModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(fireRate, fireRateFrames);
    f.Ticks(fireRateFrames, fireRate);
}

DEFINE_MODEL(CheckTempleCanFireModel, kWeaponBehaviors) { f.Runs(); }

DEFINE_MODEL(FilterTargetAngleFilterModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(fieldOfView, baseTowerRotationOffset, shareFilterTargets, minTimeBetweenFilterTargetsFrames);
    // Two of these filters do not count as equal even when all four fields match.
    f.NeverEqual();
}

DEFINE_MODEL(FireAlternateWeaponModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(weaponId);
}
DEFINE_MODEL(FireWhenAlternateWeaponIsReadyModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(weaponId);
}

DEFINE_MODEL(LimitProjectileModel, kQuorbBehaviors) {
    f.Runs();
    // delayInFrames is given in ticks from the start and has no partner in seconds, so no Ticks
    // line is needed.
    FIELDS(projectileId, limit, delayInFrames, limitByDestroyedPriorProjectile, globalForPlayer);
}

DEFINE_MODEL(JungleVineLimitProjectileModel, kQuorbBehaviors) {
    f.Runs();
    FIELDS(limit, delayInFrames);
}
DEFINE_MODEL(NecroEmissionFilterModel, kQuorbBehaviors) { f.Runs(); }

DEFINE_MODEL(SubTowerFilterModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(baseSubTowerId, maxNumberOfSubTowers, limitSubTowersSpawnedFromThisTowerOnly, delay, delayFrames);
    f.Ticks(delayFrames, delay);
}

DEFINE_MODEL(LifeBasedAttackSpeedModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(ratePerLife, lifeCap, baseRateIncrease);
}

DEFINE_MODEL(LeakDangerAttackSpeedModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(maxRateIncreasePercent);
}

// Creates the indicator in code, with its texts and stack size fixed here, and attaches it as a
// dependant. The model's name is made up of iconName and buffName, so change all three together.
void LeakDangerAttackSpeedModel::Built() {
    AddChildDependant(
        Make<BuffIndicatorModel>("BuffIconSniperLeakxx5 - SniperLeakDangerBuff", [](BuffIndicatorModel& m) {
            m.buffName = "SniperLeakDangerBuff";
            m.iconName = "BuffIconSniperLeakxx5";
            m.maxStackSize = 100;
        }).Get());
}

// Finds the indicator by its type among the children, so it relies on Built having attached it.
BuffIndicatorModel* LeakDangerAttackSpeedModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

DEFINE_MODEL(FlagshipAttackSpeedIncreaseModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(attackSpeedIncrease);
    // maxStackSize comes from the base class. It is forgotten here, and equality rests on
    // attackSpeedIncrease alone.
    f.Forgets({maxStackSize});
    f.Compares({attackSpeedIncrease});
}

DEFINE_MODEL(RandomRateModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(offsetRate, offsetRateFrames);
    f.Computes({offsetRateFrames});
}

// The tick count is stored as a float, unlike the int fields that Ticks serves above. A later
// change of offsetRate does not reach it unless Built runs again.
void RandomRateModel::Built() { offsetRateFrames = static_cast<float>(SecondsToTicks(offsetRate)); }

DEFINE_MODEL(WeaponRateMinModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(min);
}
DEFINE_MODEL(ResetRateOnInitialiseModel, kWeaponBehaviors) {
    f.Runs();
    // This refers to one of the tower's own weapons by name, and is declared neither as a child
    // nor as required.
    FIELDS(weaponModel);
}

DEFINE_MODEL(AcidicMixtureModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(BerserkerBrewModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(StaggeredShotsWeaponBehaviorModel, kWeaponBehaviors) { f.Runs(); }

}  // namespace models
