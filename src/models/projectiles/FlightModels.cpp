/*
 * Describes how a projectile moves and how long it lives. Speeds and times are stored per second
 * or in seconds, and the values per tick are derived from them, either when the definition is
 * built or by a setter. Whoever changes such a value later should go through the setter where
 * there is one, since it writes both forms together.
 */
#include "models/projectiles/FlightModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/projectiles/Curve.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

// ---- movement -------------------------------------------------------------------------------------------------------

DEFINE_MODEL(AccelerateModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(acceleration, accelerationFrames, maxSpeed, maxSpeedFrames, turnRateChange, turnRateChangeFrames,
           maxTurnRate, maxTurnRateFrames, decelerate);
    f.Computes({accelerationFrames, maxSpeedFrames, turnRateChangeFrames, maxTurnRateFrames});
}

void AccelerateModel::Built() {
    // Converted twice because acceleration is per second squared. If a second had 10 ticks, 200
    // would first become 20 and then 2 per tick squared. The change of turn rate below works the
    // same way, while the two maximums are plain rates and are converted once.
    accelerationFrames = PerSecondToPerTick(PerSecondToPerTick(acceleration));
    maxSpeedFrames = PerSecondToPerTick(maxSpeed);
    turnRateChangeFrames = PerSecondToPerTick(PerSecondToPerTick(turnRateChange));
    maxTurnRateFrames = PerSecondToPerTick(maxTurnRate);
}

DEFINE_MODEL(ArriveAtTargetModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(timeToTake, curveSamples, filterCollisionWhileMoving, expireOnArrival, altSpeed, stopOnTargetReached, curve);
    f.Computes({curve});
    f.CopiesDeep({curveSamples});
    f.ComparesByContent({curveSamples});
    // Curve reads its first and last sample unchecked, so an empty list must not get that far.
    f.RequiresLength({curveSamples}, 1);
    f.Requires({curve});
}

// The curve is made from the samples as they are now; replacing curveSamples later leaves the old
// curve in use.
void ArriveAtTargetModel::Built() { curve = Curve::Over(curveSamples); }

DEFINE_MODEL(FallToGroundModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(timeToTake, expireOnContact, groundOffset);
}

DEFINE_MODEL(FollowPathModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(path, easePath, speed, speedFrames, destroyAtEndOfPath);
    f.Computes({speedFrames});
    f.CopiesDeep({path, easePath});
    // Taken out of the general comparison because IsEqualAfterReferenceCheck compares both paths
    // by identity.
    f.ComparesNot({path, easePath});
}

// Equal only if both share the same paths; if there is none here, any will do. So a definition with a path never equals
// its copy.
bool FollowPathModel::IsEqualAfterReferenceCheck(const Model& to) const {
    const auto& other = static_cast<const FollowPathModel&>(to);
    // The result depends on the side: without a path here, another definition with one can be
    // equal, but asked the other way round the answer is no.
    return ProjectileBehaviorModel::IsEqualAfterReferenceCheck(to) && (!path || path.IsSameAs(other.path)) &&
           (!easePath || easePath.IsSameAs(other.easePath));
}

// Sets both forms, as writing speed alone would leave speedFrames at the old value.
void FollowPathModel::SetSpeed(float perSecond) {
    speed = perSecond;
    speedFrames = PerSecondToPerTick(perSecond);
}

// ---- lifetime -------------------------------------------------------------------------------------------------------

DEFINE_MODEL(EndOfRoundClearBypassModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(gameModes, gameModesList);
    f.Computes({gameModesList});
}

void EndOfRoundClearBypassModel::Built() { gameModesList = Array<Text>(CommaSeperatedListToStringArray(gameModes)); }

DEFINE_MODEL(AgeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(rounds, lifespanFrames, useRoundTime, lifespan, endOfRoundClearBypassModel);
    f.Computes({lifespanFrames});
    f.Shares({endOfRoundClearBypassModel});
    f.ComparesNot({endOfRoundClearBypassModel});
}

void AgeModel::SetLifespan(float seconds) {
    lifespan = seconds;
    // Rounds halves to even, unlike the setters of AcidPoolModel, which use SecondsToTicks. The
    // two conversions should not be swapped without checking lifespans that end on half a tick.
    lifespanFrames = SecondsToTicksHalfToEven(seconds);
}

DEFINE_MODEL(AgeRandomModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(minLifespan, maxLifespan, minLifespanFrames, maxLifespanFrames);
    f.Ticks(minLifespanFrames, minLifespan);
    f.Ticks(maxLifespanFrames, maxLifespan);
    // The two limits decide equality; lifespan, which is not among the fields listed above, plays
    // no part.
    f.ComparesNot({lifespan});
}

DEFINE_MODEL(AcidPoolModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, lifespanIfMisses, lifespanFramesIfMisses, radiusIfMisses, pierce);
    f.Ticks(lifespanFrames, lifespan);
    f.Ticks(lifespanFramesIfMisses, lifespanIfMisses);
}

void AcidPoolModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

// Separate from SetLifespan: a pool keeps one lifespan for a hit and one for a miss, and changing
// either leaves the other alone.
void AcidPoolModel::SetLifespanIfMisses(float seconds) {
    lifespanIfMisses = seconds;
    lifespanFramesIfMisses = SecondsToTicks(seconds);
}

DEFINE_MODEL(DestroyIfTargetLostModel, kProjectileBehaviors) { f.Runs(); }
DEFINE_MODEL(DestroyProjectileIfTowerDestroyedModel, kProjectileBehaviors) { f.Runs(); }
DEFINE_MODEL(DontDestroyOnContinueModel, kProjectileBehaviors) { f.Runs(); }
DEFINE_MODEL(ExpireProjectileAtScreenEdgeModel, kProjectileBehaviors) { f.Runs(); }

}  // namespace models
