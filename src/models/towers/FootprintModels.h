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
    bool doesntBlockTowerPlacement;
    bool ignoresPlacementCheck;
    bool ignoresTowerOverlap;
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
    float footprintReduction;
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
    Array<Text> filterInTowerSizes;
    Array<Text> filterOutSpecificTowers;
    float renderHeightOffset;
    bool ignoreZAxisTowerCollision;
    bool destroyTowersOnAreaWhenSold;
};

class IgnoreTowerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreTowerModel, TowerBehaviorModel)
    Text ignoreId;
};

class IgnoreTowersBlockerModel final : public TowerBehaviorModel {
public:
    DEFINITION(IgnoreTowersBlockerModel, TowerBehaviorModel)
    Array<Text> filteredTowers;
};

class FreezeNearbyWaterModel final : public TowerBehaviorModel {
public:
    DEFINITION(FreezeNearbyWaterModel, TowerBehaviorModel)
    float radius;
    float areaHeightOffset;
    Text freezeAsset;
};

// ---- what goes by a tower's range -----------------------------------------------------------------------------------

class GlobalRangeCircleModel final : public TowerBehaviorModel {
public:
    DEFINITION(GlobalRangeCircleModel, TowerBehaviorModel)
};

class TowerRadiusModel final : public TowerBehaviorModel {
public:
    DEFINITION(TowerRadiusModel, TowerBehaviorModel)
};

class LinkDisplayScaleToTowerRangeModel final : public TowerBehaviorModel {
public:
    DEFINITION(LinkDisplayScaleToTowerRangeModel, TowerBehaviorModel)
    Text displayPath;
    float baseTowerRange;
    float displayRadius;
};

class LinkProjectileRadiusToTowerRangeModel final : public TowerBehaviorModel {
public:
    DEFINITION(LinkProjectileRadiusToTowerRangeModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
    float baseTowerRange;
    float projectileRadiusOffset;
    float displayRadius;
};

}  // namespace models
