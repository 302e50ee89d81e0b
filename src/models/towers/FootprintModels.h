#pragma once

#include <span>

#include "models/towers/SupportModels.h"
#include "util/Vectors.h"

namespace models {

class ProjectileModel;

// ---- the ground that a tower covers ---------------------------------------------------------------------------------

class FootprintModel : public TowerBehaviorModel {
public:
    DEFINITION(FootprintModel, TowerBehaviorModel)
    bool doesntBlockTowerPlacement;  // others may be placed where it stands
    bool ignoresPlacementCheck;      // it stays whatever becomes of the ground
    bool ignoresTowerOverlap;        // it may be placed where others stand
};

class CircleFootprintModel final : public FootprintModel {
public:
    DEFINITION(CircleFootprintModel, FootprintModel)
    float radius;
};

class RectangleFootprintModel final : public FootprintModel {
public:
    DEFINITION(RectangleFootprintModel, FootprintModel)
    float xWidth;
    float yWidth;
};

// Makes the footprints of other towers smaller.
class FootprintZoneModel final : public SupportModel {
public:
    DEFINITION(FootprintZoneModel, SupportModel)
    float footprintReduction;  // a fraction
    Text mutatorId;
    bool isUnique;
};

// ---- while a tower is being placed ----------------------------------------------------------------------------------

class PlacementBehaviorModel : public TowerBehaviorModel {
public:
    DEFINITION(PlacementBehaviorModel, TowerBehaviorModel)
    // Where to show the tower that is held at this position, above map areas of these types.
    virtual Vector3 SetPlacerTransform(Vector3 placerTransform, std::span<const AreaType> areas) const;
};

// On water the tower stands a little higher.
class PlacementAreaTypeHeightSettingModel final : public PlacementBehaviorModel {
public:
    DEFINITION(PlacementAreaTypeHeightSettingModel, PlacementBehaviorModel)
    float landHeight;  // without effect
    float waterHeight;

    Vector3 SetPlacerTransform(Vector3 placerTransform, std::span<const AreaType> areas) const override;
};

// ---- what a tower does to the ground around it ----------------------------------------------------------------------

// Scatters objects beside the track.
class PlaceAlongTrackModel final : public TowerBehaviorModel {
public:
    DEFINITION(PlaceAlongTrackModel, TowerBehaviorModel)
    Text objectToPlace1Path;
    Text objectToPlace2Path;
    Text objectToPlace3Path;
    Text objectToPlace4Path;
    Array<Text> objectsToPlacePath;  // the four of them, absent ones too
    float spacingMin;
    float spacingMax;
    float scaleMin;
    float scaleMax;
    float rotationMin;
    float rotationMax;
    float offsetMin;
    float offsetMax;

    void Built();
};

// A new area for towers to stand on.
class AddMakeshiftAreaModel final : public TowerBehaviorModel {
public:
    DEFINITION(AddMakeshiftAreaModel, TowerBehaviorModel)
    Array<Vector3> points;  // its outline, seen from the tower
    AreaType newAreaType;
    Array<Text> filterInTowerSizes;       // only these may stand there; none: all
    Array<Text> filterOutSpecificTowers;  // parts of the base ids of those that may not
    float renderHeightOffset;             // how much higher towers on it are drawn
    bool ignoreZAxisTowerCollision;       // towers far above or below don't take up its room
    bool destroyTowersOnAreaWhenSold;
};

// A mark: TargetExpensiveFriendlyModel may pass such towers over.
class IgnoreTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreTowerModel, TowerBehaviorModel)
    Text ignoreId;
};

// These may be placed on this tower.
class IgnoreTowersBlockerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreTowersBlockerModel, TowerBehaviorModel)
    Array<Text> filteredTowers;  // base ids, "Land", "Water" or "all"
};

// Towers of the land may stand on the water around.
class FreezeNearbyWaterModel final : public TowerBehaviorModel {
public:
    DEFINITION(FreezeNearbyWaterModel, TowerBehaviorModel)
    float radius;
    float areaHeightOffset;  // without effect
    Text freezeAsset;        // the ice under each of them
};

// ---- what goes by a tower's range -----------------------------------------------------------------------------------

// Shows all that the tower can see on the map, and not just its range.
class GlobalRangeCircleModel final : public TowerBehaviorModel {
public:
    DEFINITION(GlobalRangeCircleModel, TowerBehaviorModel)
};

// Keeps the range from before an upgrade for one tick: a temple takes the towers within that.
class TowerRadiusModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerRadiusModel, TowerBehaviorModel)
};

// Keeps one effect or picture of the tower as large as its range.
class LinkDisplayScaleToTowerRangeModel final : public TowerBehaviorModel {
public:
    DEFINITION(LinkDisplayScaleToTowerRangeModel, TowerBehaviorModel)
    Text displayPath;
    float baseTowerRange;  // without effect
    float displayRadius;   // of that picture in its own size
};

// Keeps the shots with the name of projectileModel as large as the tower's range.
class LinkProjectileRadiusToTowerRangeModel final : public TowerBehaviorModel {
public:
    DEFINITION(LinkProjectileRadiusToTowerRangeModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
    float baseTowerRange;  // without effect
    float projectileRadiusOffset;
    float displayRadius;  // of the effect of such a shot in its own size
};

}  // namespace models
