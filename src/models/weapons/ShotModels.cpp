/*
 * Describes the behaviours that choose a weapon's shots, their origin, direction and speed. Each
 * description lists a model's fields and says which of them are child models, computed, compared
 * or required. Most have no further code. ClearProjectileHitListModel and SpinModel derive a value
 * per tick from one in seconds, first in Built and later through SetRate or Recalculate.
 * RandomSpeedOffsetModel makes its mutators when they are first asked for.
 */
#include "models/weapons/ShotModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(AlternateProjectileModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(projectile, emissionModel, interval, alternateAnimation);
    f.Children({projectile, emissionModel});
    f.ComparesIfPresentHere({projectile, emissionModel});
}

DEFINE_MODEL(BonusProjectileAfterIntervalModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(interval, expInterval, projectileModel, emissionModel, useTowerPosition, cooldown, cooldownFrames);
    f.Children({projectileModel, emissionModel});
    f.Ticks(cooldownFrames, cooldown);
    f.Forgets({expInterval});
    f.Compares({interval, projectileModel, emissionModel, useTowerPosition, cooldownFrames});  // ticks, not seconds
    f.Requires({projectileModel, emissionModel});
}

DEFINE_MODEL(CritMultiplierModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(damage, lower, upper, display, distributeToChildren);
}
DEFINE_MODEL(CreateTypedTowerCurrentIndexModel, kWeaponBehaviors) { f.Runs(); }

DEFINE_MODEL(ClearProjectileHitListModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(rateFrames, rate);
    f.Computes({rateFrames});
}

// Writes both forms of the rate together. Code that sets rate directly leaves rateFrames at the
// old value until this runs again.
void ClearProjectileHitListModel::SetRate(float seconds) {
    rate = seconds;
    rateFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(SwitchProjectileDisplayModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(sprites);
}
DEFINE_MODEL(WobbleMeshDisplayModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(min, max, time);
}

DEFINE_MODEL(FireFromAirUnitModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(IgnoreThrowMarkerModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(UseParentEjectModel, kWeaponBehaviors) { f.Runs(); }

DEFINE_MODEL(AngleToMapCenterModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(range);
}
DEFINE_MODEL(OffsetModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(range, angleOffset);
}
DEFINE_MODEL(RandomAngleOffsetModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(minOffset, maxOffset);
}
DEFINE_MODEL(RandomRotationWeaponBehaviorModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(UseAttackRotationModel, kWeaponBehaviors) { f.Runs(); }
DEFINE_MODEL(ZeroRotationModel, kWeaponBehaviors) { f.Runs(); }

DEFINE_MODEL(SpinModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(rotationPerSecond, rotationPerFrame);
    f.Computes({rotationPerFrame});
}

// Has to run after each change of rotationPerSecond, because rotationPerFrame does not follow by
// itself.
void SpinModel::Recalculate() { rotationPerFrame = PerSecondToPerTick(rotationPerSecond); }

DEFINE_MODEL(RandomSpeedOffsetModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(minOffset, maxOffset, mutators);
    f.RunTimeOnly({mutators});
    // With both ends in this range, Mutators makes at most 1000 + 1000 + 1 = 2001 objects.
    f.Within({minOffset, maxOffset}, -1000, 1000);
}

// Once the list is set it is returned as it is, so a later change of minOffset or maxOffset does
// not reach it.
const List<RandomSpeedOffsetModel::ProjectileSpeedMutator>& RandomSpeedOffsetModel::Mutators() {
    if (mutators) return mutators;
    // Both ends count: -2 to 3 needs 3 + 2 + 1 = 6 places. If minOffset lies above maxOffset, Max
    // keeps the size from going below 0 and the loop adds nothing.
    mutators = List<ProjectileSpeedMutator>::WithCapacity(Max(maxOffset - minOffset + 1, 0));
    for (int offset = minOffset; offset <= maxOffset; ++offset) {
        mutators.Add(MakeMutator<ProjectileSpeedMutator>([&](ProjectileSpeedMutator& m) {
                         m.Initialise("RandomSpeedOffset", true, 1);
                         m.offset = static_cast<float>(offset);
                     }).Get());
    }
    return mutators;
}

DEFINE_MODEL(RandomSpeedOffsetModel::ProjectileSpeedMutator, kWeaponBehaviors) { FIELDS(offset); }

// Adds to the speed that the model has now, so a second run on the same model adds the offset
// again. It returns true even if there is no TravelStraitModel to change.
bool RandomSpeedOffsetModel::ProjectileSpeedMutator::Mutate(const Model&, Model& model) {
    for (TravelStraitModel& travel : model.GetDescendants<TravelStraitModel>()) travel.SetSpeed(travel.speed + offset);
    return true;
}

}  // namespace models
