#include "models/attacks/AirUnitPatternModels.h"

#include "models/core/Describe.h"
#include "util/Numbers.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors";
}

DEFINE_MODEL(CirclePatternModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, reverse, display, displayCount);
}

DEFINE_MODEL(CenterElipsePatternModel, kBehaviors) {
    f.Runs();
    FIELDS(widthRadius, heightRadius, isSelectable, reverse, display, displayCount);
}

DEFINE_MODEL(FigureEightPatternModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, rotated, display, displayCount);
}
DEFINE_MODEL(PathMovementFromScreenCenterPatternModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable);
}
DEFINE_MODEL(CustomMovementPatternModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display, nodeDisplay, displayCount);
}

DEFINE_MODEL(FighterPilotPatternFirstModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternLastModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternCloseModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}
DEFINE_MODEL(FighterPilotPatternStrongModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, offsetDistance);
}

DEFINE_MODEL(FollowTouchSettingModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(LockInPlaceSettingModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display);
}

DEFINE_MODEL(PatrolPointsSettingModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, pointSwitchDistance, pointSwitchDistanceSquared, minimumPointDistance,
           minimumPointDistanceSquared, dotSpacing, dotOffset, display, lineDisplay, lineDelayFrames, lineDelay);
    f.Computes({pointSwitchDistanceSquared, minimumPointDistanceSquared, lineDelayFrames});
}

void PatrolPointsSettingModel::Built() {
    pointSwitchDistanceSquared = pointSwitchDistance * pointSwitchDistance;
    minimumPointDistanceSquared = minimumPointDistance * minimumPointDistance;
    lineDelayFrames = SecondsToTicks(lineDelay);
}

DEFINE_MODEL(PursuitSettingModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, pursuitDistance);
}

}  // namespace models
