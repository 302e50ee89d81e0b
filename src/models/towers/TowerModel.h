#pragma once

#include "models/core/Model.h"

namespace models {

class ApplyModModel;
class FootprintModel;

// Those of the shop; each tower belongs to one.
inline constexpr std::string_view TowerSets[] = {"Primary", "Military", "Magic", "Support"};

class TowerBehaviorModel : public Model {
public:
    DEFINITION(TowerBehaviorModel, Model)
};

// An upgrade that can be bought from a tower's present form.
class UpgradePathModel final : public Object {
public:
    DEFINITION(UpgradePathModel, Object)
    Text tower;             // name of the form that it leads to
    Text upgrade;           // name of the UpgradeModel
    int numberOfPathsUsed;  // without effect
    int tier;
};

class UpgradeModel final : public Model {
public:
    DEFINITION(UpgradeModel, Model)
    int cost;
    int xpCost;  // experience of the tower that unlocks it for good
    Text description;
    Text icon;
    int path;  // 0 to 2
    int tier;
    int locked;
    Text confirmation;  // the player is asked first, with the texts "NAME Title" and "NAME Body"
};

// One tower in one state of its upgrades. All forms of a tower share the baseId.
class TowerModel final : public Model {
public:
    DEFINITION(TowerModel, Model)
    Text display;
    Text baseId;
    float cost;
    float radius;
    float radiusSquared;
    float range;
    bool ignoreBlockers;        // obstacles hide nothing from it
    bool isGlobalRange;         // while it is placed, the ground that it cannot see is dark
    int tier;                   // the highest of tiers
    Array<int> tiers;           // reached on each upgrade path
    Text towerSet;              // "Hero" for heroes
    Array<Text> placeableArea;  // "Land", "land", "Water", "water"; none means land
    Text icon;
    Text portrait;
    Text instaIcon;                // as an insta tower
    Array<ApplyModModel> mods;     // which modifiers of the game mode act on this tower
    bool ignoreTowerForSelection;  // clicks pass it by
    Array<Model> behaviors;
    Ref<FootprintModel> footprint;
    bool dontDisplayUpgrades;
    Array<UpgradePathModel> upgrades;
    Array<Text> appliedUpgrades;    // a hero's level is their number
    Array<TargetType> targetTypes;  // what the player can choose from; TargetTypes() brings it up to date
    bool isSubTower;                // made by another tower
    bool isBakable;                 // without effect
    bool isPowerTower;              // put down by a power; counts for no limit
    float animationSpeed;
    Array<AreaType> areaTypes;
    Text towerSize;  // by its radius: "small", "medium", "large", "XL"
    float cachedThrowMarkerHeight;

    void StartValues();
    void Built();
    bool HidesDescendants() const override { return isSubTower; }

    bool IsBaseTower() const { return baseId == name; }
    bool IsHero() const { return towerSet == "Hero"; }
    void UpdateTargetProviders();
    const Array<TargetType>& TargetTypes() {
        UpdateTargetProviders();
        return targetTypes;
    }
    void SetTargetTypes(Array<TargetType> types);
    void CopyFrom(const TowerModel& form);  // becomes that form in place

    bool IsWaterBased() const;
    bool IsAmphibiousBased() const;
    bool IsTowerPlaceableInAreaType(AreaType areaType) { return GetAreaTypes().Contains(areaType); }
    const Array<AreaType>& GetAreaTypes();
    Text GetTowerSize();
    float GetPrimaryWeaponThrowMarkerHeight();
};

}  // namespace models
