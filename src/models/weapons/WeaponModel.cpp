/*
 * Describes the weapon and the abstract bases of its behaviours and emissions, and keeps the
 * weapon's tick counts in step with its times in seconds.
 */
#include "models/weapons/WeaponModel.h"

#include "models/core/Describe.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(WeaponBehaviorModel, "Assets.Scripts.Models.Towers.Weapons") { f.Abstract(); }

DEFINE_MODEL(EmissionBehaviorModel, "Assets.Scripts.Models.Towers.Behaviors.Emissions") { f.Abstract(); }

// The behaviors are a field but are not passed to Children, as WeaponModel does with its own, so a
// search through descendants passes them by.
DEFINE_MODEL(EmissionModel, "Assets.Scripts.Models.Towers.Behaviors.Emissions") {
    f.Abstract();
    FIELDS(behaviors);
}

DEFINE_MODEL(WeaponModel, "Assets.Scripts.Models.Towers.Weapons") {
    f.RunsOnOwnEntity();
    FIELDS(animation, animationOffset, animationOffsetFrames, emission, ejectX, ejectY, ejectZ, projectile, rateFrames,
           fireWithoutTarget, fireBetweenRounds, behaviors, rate);
    f.Children({behaviors, projectile, emission});
    f.Computes({animationOffsetFrames, rateFrames});
    f.Requires({projectile, emission});
}

void WeaponModel::StartValues() {
    animation = 1;
    animationOffset = 0.2f;
    rate = 1;
}

// Derives both tick counts from the seconds. A later change of animationOffset has no setter like
// SetRate, so animationOffsetFrames must then be set along with it.
void WeaponModel::Built() {
    animationOffsetFrames = SecondsToTicks(animationOffset);
    SetRate(rate);
}

void WeaponModel::SetRate(float seconds) {
    rate = seconds;
    rateFrames = SecondsToTicks(seconds);
}

}  // namespace models
