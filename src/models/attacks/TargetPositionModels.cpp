#include "models/attacks/TargetPositionModels.h"

#include "models/core/Describe.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors";
}

DEFINE_MODEL(TargetTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, maxOffset);
}
DEFINE_MODEL(CloseTargetTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset);
}
DEFINE_MODEL(FarTargetTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset, donutRadius);
}
DEFINE_MODEL(SmartTargetTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, maxOffset);
}
DEFINE_MODEL(RandomTargetTrackModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetTrackOrDefaultModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, useTowerRange);
}
DEFINE_MODEL(TargetTrackOrDefaultAcidPoolModel, kBehaviors) {
    f.Runs();
    FIELDS(radius, isSelectable, useTowerRange, isActive);
}
DEFINE_MODEL(NecromancerTargetTrackWithinRangeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}

DEFINE_MODEL(OffsetToTrackTargetModel, kBehaviors) {
    f.Runs();
    FIELDS(trackOffset, attackModel, isSelectable);
    f.Shares({attackModel});
}

DEFINE_MODEL(RandomPositionBasicModel, kBehaviors) {
    f.Runs();
    FIELDS(minRadius, maxRadius, mapBorder);
    f.ComparesNot({isOnSubTower});
}

DEFINE_MODEL(RandomPositionModel, kBehaviors) {
    f.Runs();
    FIELDS(minDistance, maxDistance, targetRadius, targetRadiusSquared, isSelectable, pointDistance,
           dontUseTowerPosition, areaType, useInverted, ignoreTerrain, randomOffset, idealDistanceWithinTrack);
    f.Forgets({targetRadiusSquared});
    f.ComparesNot({targetRadiusSquared});
}

DEFINE_MODEL(TargetPointerModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetOppositeModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetLeftHandModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetRightHandModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(SubmergedTargetModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable);
}
DEFINE_MODEL(TargetSelectedPointModel, kBehaviors) {
    f.Runs();
    FIELDS(isSelectable, display, scale);
}

DEFINE_MODEL(TargetStaggeredShotsModel, kBehaviors) {
    f.Runs();
    FIELDS(filterTower);
    f.ComparesLikeBase();
}

void TargetStaggeredShotsModel::FixedValues() {
    display = nullptr;
    scale = 100;
}

DEFINE_MODEL(UsePresetTargetModel, kBehaviors) { f.Runs(); }

}  // namespace models
