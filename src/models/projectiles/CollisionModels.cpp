#include "models/projectiles/CollisionModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Projectiles.Behaviors";
}

// ---- what it hits, and how often ------------------------------------------------------------------------------------

DEFINE_MODEL(ClearHitQuorbsModel, kBehaviors) {
    f.Runs();
    FIELDS(interval, intervalFrames);
    f.Computes({intervalFrames});
}

void ClearHitQuorbsModel::Built() { intervalFrames = SecondsToTicksHalfToEven(interval); }

DEFINE_MODEL(ClearHitQuorbsWhenNoLongerCollidingModel, kBehaviors) {
    f.Runs();
    FIELDS(interval, intervalFrames);
    f.Ticks(intervalFrames, interval);
}

DEFINE_MODEL(CollideExtraPierceReductionModel, kBehaviors) {
    f.Runs();
    FIELDS(quorbTag, extraAmount);
}
DEFINE_MODEL(CollideOnlyWithTargetModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(DestroyWhenHitImmuneModel, kBehaviors) {
    f.Runs();
    FIELDS(getsDestroyed);
}
DEFINE_MODEL(FilterFractionOfQuorbTypeModel, kBehaviors) {
    f.Runs();
    FIELDS(fraction, quorb);
}

// ---- drops ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(CashModel, kBehaviors) {
    f.Runs();
    FIELDS(minimum, maximum, bonusMultiplier, salvage, noTransformCash, distributeSalvage);
}

DEFINE_MODEL(CollectModel, kBehaviors) {
    f.Runs();
    FIELDS(collectRadius, timeToTake, anchorMinRadius, anchorMaxRadius, sound);
    f.Shares({sound});
    f.ComparesByIdentity({sound});
}

DEFINE_MODEL(DepletionToCashModel, kBehaviors) {
    f.Runs();
    FIELDS(minimum, maximum, salvage);
}
DEFINE_MODEL(ExperiencePointsModel, kBehaviors) {
    f.Runs();
    FIELDS(amount);
}

}  // namespace models
