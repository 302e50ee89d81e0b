/*
 * Describes how projectiles move, home in, turn and change in height, size or pierce, and works
 * out the values that depend on others. Definitions give speeds and times by the second, while the
 * fields marked as computed hold them by the tick. Built fills those in from the stored values, so
 * a change to a source field needs its setter, Recalculate or Built again before the computed one
 * follows. Some types are given in ticks from the start and derive nothing.
 */
#include "models/projectiles/TravelModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/projectiles/Curve.h"
#include "util/Numbers.h"

namespace models {

// ---- where it goes --------------------------------------------------------------------------------------------------

DEFINE_MODEL(TravelStraitModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, speed, speedFrames);
    // These two are results, not input: Built overwrites whatever they held.
    f.Computes({lifespanFrames, speedFrames});
}

void TravelStraitModel::SetSpeed(float perSecond) {
    speed = perSecond;
    speedFrames = PerSecondToPerTick(perSecond);
}

void TravelStraitModel::SetLifespan(float seconds) {
    lifespan = seconds;
    // A half tick goes up, so 2.5 ticks become 3. RefreshPierceModel rounds in another way.
    lifespanFrames = SecondsToTicksHalfUp(seconds);
}

// Passes the stored values through the setters, so that the conversion is written in one place
// only.
void TravelStraitModel::Built() {
    SetSpeed(speed);
    SetLifespan(lifespan);
}

DEFINE_MODEL(RandomRangeTravelStraightModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(minRange, maxRange, speed, speedFrames);
    f.Computes({speedFrames});
}

// Only the speed needs converting, as minRange and maxRange are distances and not times.
void RandomRangeTravelStraightModel::Built() { speedFrames = PerSecondToPerTick(speed); }

DEFINE_MODEL(TravelAlongPathModel, kProjectileBehaviors) {
    f.Runs();
    // Lifespan and speed are given in ticks here, with no fields in seconds to derive them from.
    FIELDS(range, reverse, disableRotateWithPathDirection, lifespanFrames, speedFrames);
    f.Forgets({range});
    f.ComparesNot({range});
}

DEFINE_MODEL(TravelTowardsEmitTowerModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(lockRotation, lifespan, lifespanFrames, range, speed, speedFrames, delayedActivation);
    f.Computes({lifespan, lifespanFrames, speedFrames});
    f.ComparesNot({range});
}

// The flight lasts as long as the range takes at this speed: 300 units at 150 a second give 2
// seconds. lifespan must be set before lifespanFrames, which is rounded from it, and speed must
// not be 0. A lifespan set by hand is lost here.
void TravelTowardsEmitTowerModel::Recalculate() {
    lifespan = range / speed;
    speedFrames = PerSecondToPerTick(speed);
    lifespanFrames = SecondsToTicksHalfUp(lifespan);
}

// Has no fields: that a projectile has this behaviour is the whole setting.
DEFINE_MODEL(KeepInBoundsModel, kProjectileBehaviors) { f.Runs(); }

DEFINE_MODEL(ProjectileBlockerCollisionReboundModel, kProjectileBehaviors) { f.Runs(); }

DEFINE_MODEL(InstantModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(destroyIfInvalid);
}

// ---- homing ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(TrackTargetModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(distance, trackNewTargets, constantlyAquireNewTarget, maxSeekAngle, ignoreSeekAngle, overrideRotation,
           useLifetimeAsDistance, turnRatePerFrame, turnRate);
    f.Computes({turnRatePerFrame});
}

void TrackTargetModel::SetTurnRate(float perSecond) {
    turnRate = perSecond;
    turnRatePerFrame = PerSecondToPerTick(perSecond);
}

DEFINE_MODEL(TrackTargetWithinTimeModel, kProjectileBehaviors) {
    f.Runs();
    // Lists only what it adds to TrackTargetModel.
    FIELDS(timeInFrames);
    f.ComparesLikeBase();
}

DEFINE_MODEL(TrackTargetSharedRangeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sharedRangeEnabled, turnRate, reaquireTargetDelay);
}

DEFINE_MODEL(RetargetOnContactModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(distance, maxBounces, delay, delayFrames, targetType, expireIfNoTargetFound);
    f.Ticks(delayFrames, delay);
}

// Builds the value anew from its id, so nothing else that was set in it is kept.
void RetargetOnContactModel::Built() { targetType = TargetType(targetType.id); }  // never asks the player

DEFINE_MODEL(RetargetOnContactDelayModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(distance, maxBounces, delayFrames, onlyIfFirstQuorbDestroyed, displayPath, displayLength, displayLifetime,
           displayLengthScale);
}

// ---- turning, height and size ---------------------------------------------------------------------------------------

DEFINE_MODEL(RotateModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(angle, rotationFrames);
    f.Computes({rotationFrames});
}

// Despite its name this is no number of ticks but the degrees turned in one tick.
void RotateModel::Built() { rotationFrames = PerSecondToPerTick(angle); }

DEFINE_MODEL(ProjectileZeroRotationModel, kProjectileBehaviors) { f.Runs(); }

DEFINE_MODEL(HeightOffsetProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(samples, curve);
    f.CopiesDeep({samples});
    f.ComparesByContent({samples});
    f.Computes({curve});
    // There must be a sample to make a curve from. The curve itself is also required, so the
    // definition is complete only after Built.
    f.RequiresLength({samples}, 1);
    f.Requires({curve});
}

// The curve is not updated along with samples; after a change to them, Built has to run again.
void HeightOffsetProjectileModel::Built() { curve = Curve::Over(samples); }

DEFINE_MODEL(ScaleProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(samples, curve);
    f.CopiesDeep({samples});
    f.ComparesByContent({samples});
    f.Computes({curve});
    f.RequiresLength({samples}, 1);
    f.Requires({curve});
}

void ScaleProjectileModel::Built() { curve = Curve::Over(samples); }

DEFINE_MODEL(ProjectileHeightModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(heightEase);
}

// ---- pierce and age -------------------------------------------------------------------------------------------------

DEFINE_MODEL(RefreshPierceModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(interval, intervalFrames);
    f.Computes({intervalFrames});
}

// A half tick goes to the even neighbour: 2.5 ticks become 2, and 3.5 become 4. Using the other
// rounding would shift such intervals by a tick.
void RefreshPierceModel::Built() { intervalFrames = SecondsToTicksHalfToEven(interval); }

DEFINE_MODEL(IgnoreInsufficientPierceModel, kProjectileBehaviors) { f.Runs(); }

DEFINE_MODEL(ResetAgeOnContactModel, kProjectileBehaviors) { f.Runs(); }

}  // namespace models
