#include "models/weapons/ShotModels.h"

#include "models/core/Describe.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "util/Numbers.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Weapons.Behaviors";
}

DEFINE_MODEL(AlternateProjectileModel, kBehaviors) {
    f.Runs();
    FIELDS(projectile, emissionModel, interval, alternateAnimation);
    f.Children({projectile, emissionModel});
    f.ComparesIfPresentHere({projectile, emissionModel});
}

DEFINE_MODEL(BonusProjectileAfterIntervalModel, kBehaviors) {
    f.Runs();
    FIELDS(interval, expInterval, projectileModel, emissionModel, useTowerPosition, cooldown, cooldownFrames);
    f.Children({projectileModel, emissionModel});
    f.Ticks(cooldownFrames, cooldown);
    f.Forgets({expInterval});
    f.Compares({interval, projectileModel, emissionModel, useTowerPosition, cooldownFrames});  // ticks, not seconds
}

DEFINE_MODEL(CritMultiplierModel, kBehaviors) {
    f.Runs();
    FIELDS(damage, lower, upper, display, distributeToChildren);
}
DEFINE_MODEL(CreateTypedTowerCurrentIndexModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(ClearProjectileHitListModel, kBehaviors) {
    f.Runs();
    FIELDS(rateFrames, rate);
    f.Computes({rateFrames});
}

void ClearProjectileHitListModel::SetRate(float seconds) {
    rate = seconds;
    rateFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(SwitchProjectileDisplayModel, kBehaviors) {
    f.Runs();
    FIELDS(sprites);
}
DEFINE_MODEL(WobbleMeshDisplayModel, kBehaviors) {
    f.Runs();
    FIELDS(min, max, time);
}

DEFINE_MODEL(FireFromAirUnitModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(IgnoreThrowMarkerModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(UseParentEjectModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(AngleToMapCenterModel, kBehaviors) {
    f.Runs();
    FIELDS(range);
}
DEFINE_MODEL(OffsetModel, kBehaviors) {
    f.Runs();
    FIELDS(range, angleOffset);
}
DEFINE_MODEL(RandomAngleOffsetModel, kBehaviors) {
    f.Runs();
    FIELDS(minOffset, maxOffset);
}
DEFINE_MODEL(RandomRotationWeaponBehaviorModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(UseAttackRotationModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(ZeroRotationModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(SpinModel, kBehaviors) {
    f.Runs();
    FIELDS(rotationPerSecond, rotationPerFrame);
    f.Computes({rotationPerFrame});
}

void SpinModel::Recalculate() { rotationPerFrame = PerSecondToPerTick(rotationPerSecond); }

DEFINE_MODEL(RandomSpeedOffsetModel, kBehaviors) {
    f.Runs();
    FIELDS(minOffset, maxOffset, mutators);
    f.RunTimeOnly({mutators});
}

const List<RandomSpeedOffsetModel::ProjectileSpeedMutator>& RandomSpeedOffsetModel::Mutators() {
    if (mutators) return mutators;
    mutators = List<ProjectileSpeedMutator>::WithCapacity(Max(maxOffset - minOffset + 1, 0));
    for (int offset = minOffset; offset <= maxOffset; ++offset) {
        mutators.Add(MakeMutator<ProjectileSpeedMutator>([&](ProjectileSpeedMutator& m) {
                         m.Initialise("RandomSpeedOffset", true, 1);
                         m.offset = static_cast<float>(offset);
                     }).Get());
    }
    return mutators;
}

DEFINE_MODEL(RandomSpeedOffsetModel::ProjectileSpeedMutator, kBehaviors) { FIELDS(offset); }

bool RandomSpeedOffsetModel::ProjectileSpeedMutator::Mutate(const Model&, Model& model) {
    for (TravelStraitModel& travel : model.GetDescendants<TravelStraitModel>()) travel.SetSpeed(travel.speed + offset);
    return true;
}

}  // namespace models
