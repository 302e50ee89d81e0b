/*
 * Describes, field by field, the behaviours that decide what a projectile may hit again and what
 * it drops for the player. The bodies hold no game logic: they name the fields and say which are
 * derived, shared or compared in a special way. Two behaviours keep an interval both in seconds
 * and in ticks, and the ticks must always follow from the seconds.
 */
#include "models/projectiles/CollisionModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {

// ---- what it hits, and how often ------------------------------------------------------------------------------------

DEFINE_MODEL(ClearHitQuorbsModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(interval, intervalFrames);
    f.Computes({intervalFrames});
}

// Rounds a half to the even neighbour, so 2.5 ticks become 2 and 3.5 become 4. The next model
// leaves its conversion to f.Ticks instead.
void ClearHitQuorbsModel::Built() { intervalFrames = SecondsToTicksHalfToEven(interval); }

DEFINE_MODEL(ClearHitQuorbsWhenNoLongerCollidingModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(interval, intervalFrames);
    f.Ticks(intervalFrames, interval);
}

DEFINE_MODEL(CollideExtraPierceReductionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbTag, extraAmount);
}
DEFINE_MODEL(CollideOnlyWithTargetModel, kProjectileBehaviors) { f.Runs(); }
DEFINE_MODEL(DestroyWhenHitImmuneModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(getsDestroyed);
}
DEFINE_MODEL(FilterFractionOfQuorbTypeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(fraction, quorb);
}

// ---- drops ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(CashModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(minimum, maximum, bonusMultiplier, salvage, noTransformCash, distributeSalvage);
}

DEFINE_MODEL(CollectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(collectRadius, timeToTake, anchorMinRadius, anchorMaxRadius, sound);
    f.Shares({sound});
    // Goes with the sharing above: a copy points to the same sound, so comparing by identity still
    // finds it equal.
    f.ComparesByIdentity({sound});
}

DEFINE_MODEL(DepletionToCashModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(minimum, maximum, salvage);
}
DEFINE_MODEL(ExperiencePointsModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(amount);
}

}  // namespace models
