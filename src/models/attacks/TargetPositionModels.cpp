/*
 * Describes the ways to aim at a place or at one of a tower's chosen targets. Nearly all are a
 * bare list of fields with isSelectable among them. RandomPositionModel adds limits to its
 * distances, and TargetStaggeredShotsModel builds on TargetSelectedPointModel and fixes part of
 * what it inherits.
 */
#include "models/attacks/TargetPositionModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"

namespace models {

DEFINE_MODEL(TargetTrackModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, maxOffset);
}
DEFINE_MODEL(CloseTargetTrackModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset);
}
DEFINE_MODEL(FarTargetTrackModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset, donutRadius);
}
DEFINE_MODEL(SmartTargetTrackModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset);
}
DEFINE_MODEL(RandomTargetTrackModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetTrackOrDefaultModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, useTowerRange);
}
DEFINE_MODEL(TargetTrackOrDefaultAcidPoolModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, useTowerRange, isActive);
}
DEFINE_MODEL(NecromancerTargetTrackWithinRangeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(OffsetToTrackTargetModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(trackOffset, attackModel, isSelectable);
    f.Shares({attackModel});
}

// Derives straight from TargetSupplierModel and has no isSelectable, so IsSelectable stays false
// and the player is not offered it.
DEFINE_MODEL(RandomPositionBasicModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(minRadius, maxRadius, mapBorder);
    f.ComparesNot({isOnSubTower});
}

DEFINE_MODEL(RandomPositionModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(minDistance, maxDistance, targetRadius, targetRadiusSquared, isSelectable, pointDistance,
           dontUseTowerPosition, areaType, useInverted, ignoreTerrain, randomOffset, idealDistanceWithinTrack);
    // Still listed as a field, but forgotten and left out of comparisons: two models that differ
    // only here count as equal.
    f.Forgets({targetRadiusSquared});
    f.ComparesNot({targetRadiusSquared});
    f.Spaces({pointDistance});
    f.Within({minDistance, maxDistance}, 0, 400);
}

DEFINE_MODEL(TargetPointerModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetOppositeModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLeftHandModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetRightHandModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(SubmergedTargetModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetSelectedPointModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display, scale);
}

// Lists only the field that it adds; isSelectable, display and scale come from
// TargetSelectedPointModel. GetIsActionable stays true, so a point can still be set, though
// ActionsOnCreate no longer asks for one on placing.
DEFINE_MODEL(TargetStaggeredShotsModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(filterTower);
    f.ComparesLikeBase();
}

// Overrides whatever the base holds for the marker: no display, and a scale of 100. isSelectable
// is not touched and keeps its own value.
void TargetStaggeredShotsModel::FixedValues() {
    display = nullptr;
    scale = 100;
}

// No fields, as the place comes from FindDeploymentLocationModel; like RandomPositionBasicModel it
// keeps the inherited IsSelectable, which is false.
DEFINE_MODEL(UsePresetTargetModel, kAttackBehaviors) { f.Runs(); }

}  // namespace models
