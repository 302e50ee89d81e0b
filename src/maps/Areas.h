#pragma once

#include <string>

#include "maps/Definitions.h"
#include "models/maps/MapModels.h"

// The ground of a map: where towers may stand, what blocks their sight, and what the player can clear away.
namespace maps {

using models::AreaType;

// The kind of all ground that no Area covers.
class BaseArea : public Component {
public:
    COMPONENT(BaseArea, Component)
    AreaType type = AreaType::track;
};

// Ground within the point source on its object. The higher area lies on top, and of equal ones the later.
class Area : public Component {
public:
    COMPONENT(Area, Component)

    std::vector<Vector3> Points();               // in the simulation's space
    float Height() const { return height_; }     // of the first of the last Points
    Ref<util::Polygon> GetPolygon();             // null without points
    std::vector<Vector3> NodePositions() const;  // in the scene's space

    Ref<models::AreaModel> MakeDef(int id);  // null without points

private:
    AreaType type = AreaType::track;
    float renderHeightOffset = 0;
    std::string filterInTowerSizes, filterOutSpecificTowers;  // with commas between
    bool isBlocker = false, isDisabled = false;
    float height_ = 0;
};

// An obstacle of the areas below it.
class Removeable : public Component {
public:
    COMPONENT(Removeable, Component)

    Ref<models::RemoveableModel> Def();  // the loader fills in the ids of its areas
    Vector3 GetCenterPoint() const;

    Weak<Object> removeableObject;  // gives the name, and the OnRemoveableSold effects below it play when it is sold

private:
    bool isActive = true;
    Text menuName, menuDescription, textKey;
    int removealCost = 0;
    AreaType defaultTerrianType = AreaType::track;
    bool denySellIfStackedTowers = false, destroyArea = false;

    // What becomes of the track points of this id. A text that is no number or flag changes nothing.
    Text modPathId;
    std::string modPathQuorbHeightOffset, modPathRozuHeightOffset, modPathQuorbScale, modPathRozuScale;
    std::string modPathQuorbInvulnerabilitySet, modPathRozuInvulnerabilitySet;

    Ref<models::RemoveableModel> def_;
};

// The mean of some points, or where the object is if there are none, which is logged.
Vector3 MiddleOf(const std::vector<Vector3>& points, const Object& owner);

}  // namespace maps
