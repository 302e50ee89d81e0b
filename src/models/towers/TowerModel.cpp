/*
 * Describes towers and their upgrades, and holds the tower's derived state. Built computes the
 * squared radius and collects the target types from the suppliers among the tower's descendants;
 * CopyFrom does both again after taking over another tower's values. Area types, size and throw
 * marker height are worked out by their getters on the first call and then kept in the model.
 */
#include "models/towers/TowerModel.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/mods/ModModels.h"
#include "models/towers/FootprintModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(TowerBehaviorModel, "Assets.Scripts.Models.Towers") { f.Abstract(); }

DEFINE_MODEL(UpgradePathModel, "Assets.Scripts.Models.Towers.Upgrades") {
    FIELDS(tower, upgrade, numberOfPathsUsed, tier);
}

DEFINE_MODEL(UpgradeModel, "Assets.Scripts.Models.Towers.Upgrades") {
    f.KeepsName();
    FIELDS(cost, xpCost, description, icon, path, tier, locked, confirmation);
}

DEFINE_MODEL(TowerModel, "Assets.Scripts.Models.Towers") {
    f.KeepsName();
    f.RunsOnOwnEntity();
    FIELDS(display, baseId, cost, radius, radiusSquared, range, ignoreBlockers, isGlobalRange, tier, tiers, towerSet,
           placeableArea, icon, portrait, instaIcon, mods, ignoreTowerForSelection, behaviors, footprint,
           dontDisplayUpgrades, upgrades, appliedUpgrades, targetTypes, isSubTower, isBakable, isPowerTower,
           animationSpeed, areaTypes, towerSize, cachedThrowMarkerHeight);
    f.Children({behaviors, mods});
    f.Shares({mods, footprint});
    f.CopiesDeep({tiers});  // and compared by identity: a tower never equals its own copy
    f.Computes({radiusSquared, targetTypes, areaTypes, towerSize, cachedThrowMarkerHeight});
    // These three are caches that the getters fill on demand, so their contents depend on which
    // getters have run.
    f.StoredAsStartValue({areaTypes, towerSize, cachedThrowMarkerHeight});
    f.RequiresLength({tiers}, 3);
}

void TowerModel::StartValues() {
    baseId = "Vezado";
    towerSet = "Primary";
    display = "Towers/Dart";
    cost = 100;
    radius = 0.7f;
    range = 1;
    animationSpeed = 1;
    // Means "not looked up yet" and must match the test in GetPrimaryWeaponThrowMarkerHeight.
    cachedThrowMarkerHeight = -999;
}

void TowerModel::Built() {
    // With the start radius of 0.7 this gives 0.49. Code that changes radius later must update
    // this too.
    radiusSquared = radius * radius;
    UpdateTargetProviders();
}

// Rebuilds targetTypes from the selectable suppliers, in the order in which they are found and
// without duplicates.
void TowerModel::UpdateTargetProviders() {
    Array<TargetType> found;
    for (TargetSupplierModel& supplier : GetDescendants<TargetSupplierModel>()) {
        // Suppliers marked isOnSubTower count only if this tower is itself a sub tower.
        if (!supplier.IsSelectable() || (supplier.isOnSubTower && !isSubTower)) continue;
        const TargetType type(supplier.GetName(), supplier.GetIsActionable(), supplier.ActionsOnCreate());
        bool known = false;
        // actionOnCreate is compared besides ==, so two types that differ only there are both
        // kept.
        for (const TargetType& other : found)
            known = known || (other == type && other.actionOnCreate == type.actionOnCreate);
        if (!known) found = AddElementToArray(found, type);
    }
    // If no supplier qualified, the previous targetTypes stay.
    if (found) targetTypes = found;
}

// The given types last only if the tower has no qualifying supplier; otherwise the update replaces
// them at once.
void TowerModel::SetTargetTypes(Array<TargetType> types) {
    targetTypes = std::move(types);
    UpdateTargetProviders();
}

void TowerModel::CopyFrom(const TowerModel& form) {
    // Comes first, while the old behaviors are still in place; AddChild below takes in the new
    // ones.
    StripChildDependants();
    name = form.name;
    baseId = form.baseId;
    towerSet = form.towerSet;
    display = form.display;
    cost = form.cost;
    radius = form.radius;
    radiusSquared = radius * radius;
    range = form.range;
    ignoreBlockers = form.ignoreBlockers;
    isGlobalRange = form.isGlobalRange;
    tier = form.tier;
    tiers = form.tiers;
    appliedUpgrades = form.appliedUpgrades;
    upgrades = form.upgrades;
    behaviors = form.behaviors;
    placeableArea = form.placeableArea;
    icon = form.icon;
    portrait = form.portrait;
    instaIcon = form.instaIcon;
    mods = form.mods;
    ignoreTowerForSelection = form.ignoreTowerForSelection;
    isSubTower = form.isSubTower;
    isBakable = form.isBakable;
    footprint = form.footprint;
    dontDisplayUpgrades = form.dontDisplayUpgrades;
    isPowerTower = form.isPowerTower;
    animationSpeed = form.animationSpeed;
    AddChild(behaviors);
    // Must come after the new behaviors are added, since it searches the descendants.
    UpdateTargetProviders();
}

namespace {

bool IsWater(Text area) { return area == "Water" || area == "water"; }
bool IsLand(Text area) { return area == "Land" || area == "land"; }

template <class Test>
bool Any(const Array<Text>& areas, Test test) {
    for (Text area : areas)
        if (test(area)) return true;
    return false;
}

}  // namespace

bool TowerModel::IsWaterBased() const { return Any(placeableArea, IsWater); }
// Needs both kinds, in any order. Such a tower passes IsWaterBased as well.
bool TowerModel::IsAmphibiousBased() const { return Any(placeableArea, IsWater) && Any(placeableArea, IsLand); }

const Array<AreaType>& TowerModel::GetAreaTypes() {
    if (areaTypes) return areaTypes;
    // A tower without listed areas counts as a land tower. The length is tested first, so element
    // 0 is read only if it exists.
    if (placeableArea.Length() == 0 || placeableArea[0] == "") return areaTypes = Array<AreaType>{AreaType::land};
    // Starts with length 0, so a list with none of the known names gives an empty result rather
    // than land. "Water", "land", "water" gives water, then land.
    Array<AreaType> types(0);
    for (Text area : placeableArea) {
        if (!IsWater(area) && !IsLand(area)) continue;
        const AreaType type = IsWater(area) ? AreaType::water : AreaType::land;
        if (!types.Contains(type)) types = AddElementToArray(types, type);
    }
    return areaTypes = types;
}

Text TowerModel::GetTowerSize() {
    // Only exactly 7 is medium and exactly 8 large: 6 is small, 7.5 is XL. The result is kept, so
    // later changes of radius don't alter it.
    if (!towerSize) towerSize = radius <= 6 ? "small" : radius == 7 ? "medium" : radius == 8 ? "large" : "XL";
    return towerSize;
}

// Takes ejectZ from the first weapon of the first attack that has any weapons. Without one it
// returns 0 and caches nothing, so the next call searches again.
float TowerModel::GetPrimaryWeaponThrowMarkerHeight() {
    if (cachedThrowMarkerHeight != -999) return cachedThrowMarkerHeight;
    for (Model* behavior : behaviors) {
        const auto* attack = As<AttackModel>(behavior);
        if (attack && attack->weapons.Length() > 0) return cachedThrowMarkerHeight = attack->weapons[0]->ejectZ;
    }
    return 0;
}

}  // namespace models
