/*
 * Describes the bodies and movement of air units, and towers that turn, circle or dive, as data
 * models. Each DEFINE_MODEL block names one model's settings and the rules for them; the flying
 * itself is not worked out here. Where values follow from others, a Built method fills them from
 * the fields already set, so code that changes a source field later must also bring the derived
 * one up to date.
 */
#include "models/towers/AirUnitModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(AirUnitModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(behaviors, display);
    f.Children({behaviors});
}

DEFINE_MODEL(HeliMovementModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(maxSpeed, rotationSpeed, strafeDistance, strafeDistanceSquared, otherHeliRepulsionRange,
           otherHeliRepulsionRangeSquared, movementForceStart, movementForceEnd, movementForceEndSquared, brakeForce,
           otherHeliRepulsonForce, slowdownRadiusMax, slowdownRadiusMaxSquared, slowdownRadiusMin,
           slowdownRadiusMinSquared, minVelocityCapScale, destinationYOffset, tiltAngle);
    // Built overwrites all of these, so a value given for one of them is lost when it runs. A new
    // squared field belongs both here and there.
    f.Computes({strafeDistanceSquared, otherHeliRepulsionRangeSquared, movementForceEndSquared,
                slowdownRadiusMaxSquared, slowdownRadiusMinSquared});
}

void HeliMovementModel::Built() {
    // Squares let distances be compared without taking a root: a strafeDistance of 20 gives 400,
    // to hold against dx * dx + dy * dy.
    strafeDistanceSquared = strafeDistance * strafeDistance;
    otherHeliRepulsionRangeSquared = otherHeliRepulsionRange * otherHeliRepulsionRange;
    movementForceEndSquared = movementForceEnd * movementForceEnd;
    slowdownRadiusMaxSquared = slowdownRadiusMax * slowdownRadiusMax;
    slowdownRadiusMinSquared = slowdownRadiusMin * slowdownRadiusMin;
}

DEFINE_MODEL(FighterMovementModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(maxSpeed, turningSpeed, minDistanceToTargetBeforeFlyover, distanceOfFlyover, bankAngleMax, bankSmoothness,
           rollTotalTime, rollRunUpDistance, rollTimeBeforeNext, rollChancePerSecondPassed, loopTotalTime,
           loopRunUpDistance, loopTimeBeforeNext, loopChancePerSecondPassed, loopRadius, loopModelScale);
}

DEFINE_MODEL(PathMovementModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(speed, rotation, bankRotation, bankRotationMul, ignoreTargetType, catchUpSpeed, takeOffTime, takeOffExponent,
           takeOffAnimTime, takeOffScale, takeOffScaleExponent, takeOffPitch, takeOffPitchExponent);
    f.NeverEqual();
}

void PathMovementModel::Built() {
    // Here 0 means not given, so a real 0 cannot be asked for: a takeOffPitch of 0 becomes 45.
    // With takeOffTime 2 and takeOffAnimTime 0 the result is 3.5, and a second run keeps that 3.5
    // even if takeOffTime has changed since.
    if (takeOffAnimTime == 0) takeOffAnimTime = takeOffTime * 1.75f;
    if (takeOffScaleExponent == 0) takeOffScaleExponent = takeOffExponent;
    if (takeOffPitch == 0) takeOffPitch = 45;
    if (takeOffPitchExponent == 0) takeOffPitchExponent = 1;
}

DEFINE_MODEL(PathMovementFromScreenCenterModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(speed, speedFrames, ignoreTargetType);
    f.Computes({speedFrames});
}

void PathMovementFromScreenCenterModel::Built() { speedFrames = PerSecondToPerTick(speed); }

DEFINE_MODEL(FigureEightMovementModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(radius, speed);
}

DEFINE_MODEL(CircleMovementModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(radius, speed);
}

DEFINE_MODEL(OrbitModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(projectile);
    // The projectile has to be there, but it is not listed under Children as the sounds of
    // SubmergeModel are.
    f.Requires({projectile});
}

DEFINE_MODEL(HarrowdBaseRotationModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(rotationSpeed);
}

DEFINE_MODEL(RotateToDefaultPositionTowerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(rotation);
}

DEFINE_MODEL(SubmergeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(submergeAttackModel, abilityCooldownSpeedScale, submergeRangeIncrease, submergeDepth, submergeSpeed,
           heroXpScale, attackDisplayPath, submergeSound, emergeSound);
    f.Children({submergeSound, emergeSound});
    f.CopiesOfBase({buffLocsName, buffIconName});
    // Shared and not a child, unlike the two sounds: the attack is one that is found by name, not
    // a part that belongs to this model alone.
    f.Shares({submergeAttackModel});
    f.Compares({submergeAttackModel, abilityCooldownSpeedScale, submergeRangeIncrease, submergeDepth, submergeSpeed,
                heroXpScale, attackDisplayPath, submergeSound, emergeSound});
}

DEFINE_MODEL(SubmergeEffectModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel, baseTowerRange, projectileModel, displayRadius);
    f.Children({projectileModel});
    f.Shares({effectModel});
    f.NeverEqual();
    f.Requires({effectModel});
}

}  // namespace models
