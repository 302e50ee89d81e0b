/*
 * Tells the model system what it needs to know about the classes that choose targets for attacks.
 * Runs names the simulation class after the model without its last five letters, so
 * TargetFirstModel runs as TargetFirst. FIELDS records the members, and what is not marked further
 * keeps the defaults that Fields::Add gives by kind. Members are listed in the order of their
 * declaration, because the plan for copying joins neighbours in this list into one piece.
 */
#include "models/attacks/TargetSupplierModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"

namespace models {

DEFINE_MODEL(TargetFirstModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLastModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetCloseModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetStrongModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(TargetFirstSharedRangeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetLastSharedRangeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetCloseSharedRangeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}
DEFINE_MODEL(TargetStrongSharedRangeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, isSharedRangeEnabled, isGlobalRange);
}

DEFINE_MODEL(TargetFirstAirUnitModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLastAirUnitModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetCloseAirUnitModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetStrongAirUnitModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetInFrontOfAirUnitModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(TargetEliteTargettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, exitDistance);
}
DEFINE_MODEL(TargetGrapplableModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(canHitVizi, isSelectable);
}
DEFINE_MODEL(TargetRozuModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, findStrongest);
}
DEFINE_MODEL(RandomTargetModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetIndependantModel, kAttackBehaviors) {
    f.Runs();
    // targetProvider needs no mark: a reference to a definition is copied deep and compared by
    // content by default.
    FIELDS(isSelectable, targetProvider);
}

DEFINE_MODEL(TargetTagModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(tag, isSelectable, findStrongest);
    // Two suppliers that differ in nothing but their tag count as equal.
    f.ComparesNot({tag});
}

DEFINE_MODEL(BrewTargettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(towerIgnoreList, ignoreMutationsByOrder, isSelectable);
    // An array of plain values is by default shared between copies and compared by identity. This
    // one is copied and compared by its values instead, while towerIgnoreList keeps the default.
    f.CopiesDeep({ignoreMutationsByOrder});
    f.ComparesByContent({ignoreMutationsByOrder});
}

DEFINE_MODEL(TargetFriendlyModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(ignoreList, isSelectable, mutationId, mustHaveWeapon);
}

DEFINE_MODEL(TargetExpensiveFriendlyModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(ignoreList, ignorePrevious, previousId, useRange, isSelectable);
}

}  // namespace models
