/*
 * Describes the ground that towers cover, how a held tower is shown before it is placed, what
 * towers do to the land around them, and what follows their range. Most of it is plain data. Code
 * runs in two places: SetPlacerTransform, a virtual call that passes the position through unless a
 * derived model shifts it, and the Built method of PlaceAlongTrackModel, which gathers four
 * separate paths into one array.
 */
#include "models/towers/FootprintModels.h"

#include "models/core/Describe.h"
#include "models/filters/TowerFilterModels.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

DEFINE_MODEL(FootprintModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Abstract();
    FIELDS(doesntBlockTowerPlacement, ignoresPlacementCheck, ignoresTowerOverlap);
}

DEFINE_MODEL(CircleFootprintModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(radius);
    // The comparison is that of FootprintModel, which knows the three flags but no size. Circles
    // of radius 6 and 8 with the same flags therefore count as alike.
    f.ComparesLikeBase();
}

DEFINE_MODEL(RectangleFootprintModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(xWidth, yWidth);
    f.ComparesLikeBase();
}

DEFINE_MODEL(FootprintZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(footprintReduction, mutatorId, isUnique);
    f.CopiesOfBase({filters});
    f.Compares({footprintReduction, mutatorId, isUnique, filters});
}

DEFINE_MODEL(PlacementBehaviorModel, "Assets.Scripts.Models.Towers.PlacementBehaviors") { f.Abstract(); }

Vector3 PlacementBehaviorModel::SetPlacerTransform(Vector3 placerTransform, std::span<const AreaType>) const {
    // The default for placement behaviors that do not care about height; the areas are ignored.
    return placerTransform;
}

DEFINE_MODEL(PlacementAreaTypeHeightSettingModel, "Assets.Scripts.Models.Towers.Behaviors.PlacementBehaviors") {
    f.Runs();
    FIELDS(landHeight, waterHeight);
}

Vector3 PlacementAreaTypeHeightSettingModel::SetPlacerTransform(Vector3 placerTransform,
                                                                std::span<const AreaType> areas) const {
    // The test for empty must come first, as front() on an empty span is undefined. Only the first
    // area decides: water before land lifts the tower, land before water does not. The height is
    // added to z and does not replace it, so z 10 with waterHeight 5 gives 15.
    if (!areas.empty() && areas.front() == AreaType::water) placerTransform.z += waterHeight;
    return placerTransform;
}

DEFINE_MODEL(PlaceAlongTrackModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(objectToPlace1Path, objectToPlace2Path, objectToPlace3Path, objectToPlace4Path, objectsToPlacePath,
           spacingMin, spacingMax, scaleMin, scaleMax, rotationMin, rotationMax, offsetMin, offsetMax);
    f.Computes({objectsToPlacePath});
    // Two models that differ just in their scale range count as equal.
    f.ComparesNot({scaleMin, scaleMax});
}

void PlaceAlongTrackModel::Built() {
    // The array has four entries in this order even if some paths are absent, so whoever picks
    // from it must expect gaps.
    objectsToPlacePath = {objectToPlace1Path, objectToPlace2Path, objectToPlace3Path, objectToPlace4Path};
}

DEFINE_MODEL(AddMakeshiftAreaModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(points, newAreaType, filterInTowerSizes, filterOutSpecificTowers, renderHeightOffset,
           ignoreZAxisTowerCollision, destroyTowersOnAreaWhenSold);
}

DEFINE_MODEL(IgnoreTowerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(ignoreId);
}

DEFINE_MODEL(IgnoreTowersBlockerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(filteredTowers);
}

DEFINE_MODEL(FreezeNearbyWaterModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(radius, areaHeightOffset, freezeAsset);
}

DEFINE_MODEL(GlobalRangeCircleModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(TowerRadiusModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    f.NeverEqual();
}

DEFINE_MODEL(LinkDisplayScaleToTowerRangeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(displayPath, baseTowerRange, displayRadius);
    f.NeverEqual();
}

DEFINE_MODEL(LinkProjectileRadiusToTowerRangeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(projectileModel, baseTowerRange, projectileRadiusOffset, displayRadius);
    f.Children({projectileModel});
    f.NeverEqual();
    f.Requires({projectileModel});
}

}  // namespace models
