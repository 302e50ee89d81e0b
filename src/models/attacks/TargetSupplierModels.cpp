#include "models/attacks/TargetSupplierModels.h"

#include "models/core/Describe.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors";
}

DEFINE_MODEL(TargetFirstModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLastModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetCloseModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetStrongModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(TargetFirstSharedRangeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetLastSharedRangeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetCloseSharedRangeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetStrongSharedRangeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}

DEFINE_MODEL(TargetFirstAirUnitModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLastAirUnitModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetCloseAirUnitModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetStrongAirUnitModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetInFrontOfAirUnitModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(TargetEliteTargettingModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, exitDistance);
}
DEFINE_MODEL(TargetGrapplableModel, kBehaviors) {
    f.Runs();
    FIELDS(canHitVizi, isSelectable);
}
DEFINE_MODEL(TargetRozuModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, findStrongest);
}
DEFINE_MODEL(RandomTargetModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetIndependantModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, targetProvider);
}

DEFINE_MODEL(TargetTagModel, kBehaviors) {
    f.Runs();
    FIELDS(tag, isSelectable, findStrongest);
    f.ComparesNot({tag});
}

DEFINE_MODEL(BrewTargettingModel, kBehaviors) {
    f.Runs();
    FIELDS(towerIgnoreList, ignoreMutationsByOrder, isSelectable);
    f.CopiesDeep({ignoreMutationsByOrder});
    f.ComparesByContent({ignoreMutationsByOrder});
}

DEFINE_MODEL(TargetFriendlyModel, kBehaviors) {
    f.Runs();
    FIELDS(ignoreList, isSelectable, mutationId, mustHaveWeapon);
}

DEFINE_MODEL(TargetExpensiveFriendlyModel, kBehaviors) {
    f.Runs();
    FIELDS(ignoreList, ignorePrevious, previousId, useRange, isSelectable);
}

}  // namespace models
