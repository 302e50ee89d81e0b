/*
 * Describes the flight modes of planes and helicopters field by field, so that generic model code
 * can handle them. Each class lists its fields, and those with a displayCount also mark it as a
 * count. Only PatrolPointsSettingModel derives values: its Built fills the three fields that its
 * description names as computed.
 */
#include "models/attacks/AirUnitPatternModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(CirclePatternModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, reverse, display, displayCount);
    f.Counts({displayCount});
}

DEFINE_MODEL(CenterElipsePatternModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(widthRadius, heightRadius, isSelectable, reverse, display, displayCount);
    f.Counts({displayCount});
}

// The flag rotated changes the name too: GetName gives "FigureEight" when it is set and
// "FigureInfinite" when not.
DEFINE_MODEL(FigureEightPatternModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, rotated, display, displayCount);
    f.Counts({displayCount});
}
// Its kMode is "First", the same as that of FighterPilotPatternFirstModel, so the mode text alone
// does not tell the two classes apart.
DEFINE_MODEL(PathMovementFromScreenCenterPatternModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable);
}
DEFINE_MODEL(CustomMovementPatternModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display, nodeDisplay, displayCount);
    f.Counts({displayCount});
}

DEFINE_MODEL(FighterPilotPatternFirstModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternLastModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternCloseModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternStrongModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}

DEFINE_MODEL(FollowTouchSettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(LockInPlaceSettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display);
}

DEFINE_MODEL(PatrolPointsSettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, pointSwitchDistance, pointSwitchDistanceSquared, minimumPointDistance,
           minimumPointDistanceSquared, dotSpacing, dotOffset, display, lineDisplay, lineDelayFrames, lineDelay);
    // These are exactly the fields that Built assigns; a new derived field needs an entry here and
    // a line there.
    f.Computes({pointSwitchDistanceSquared, minimumPointDistanceSquared, lineDelayFrames});
    f.Spaces({dotSpacing});
}

// Reads the plain distances and the delay, so these must be set before. A later change to one of
// them leaves the derived field stale until this runs again.
void PatrolPointsSettingModel::Built() {
    // A squared limit can be held against dx*dx + dy*dy without a square root: a distance of 20
    // gives 400.
    pointSwitchDistanceSquared = pointSwitchDistance * pointSwitchDistance;
    minimumPointDistanceSquared = minimumPointDistance * minimumPointDistance;
    lineDelayFrames = SecondsToTicks(lineDelay);
}

DEFINE_MODEL(PursuitSettingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(isSelectable, pursuitDistance);
}

}  // namespace models
