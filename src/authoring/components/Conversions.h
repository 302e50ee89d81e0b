#pragma once

#include <string>
#include <vector>

#include "authoring/cascade/CascadingItem.h"

namespace models {
class ApplyModModel;
class AssetPathModel;
class DisplayModel;
}  // namespace models

// What the steps of the rows have in common.
namespace authoring {

[[noreturn]] void Fail(const CascadingItem& item, const std::string& what);

// The definition of a component whose class has one. Its failure is the caller's too.
Ref<Object> DefOf(CascadingItem& item);
template <class T>
Ref<T> DefOf(CascadingItem& item) {
    return Ref<T>(static_cast<T*>(DefOf(item).Get()));
}

// The component that a field names, else the first of its class on a child.
CascadingItem& ReferenceOrChild(CascadingItem& item, std::string_view field, std::string_view className);
// A component that this one cannot do without, on the same object.
CascadingItem& Beside(CascadingItem& item, std::string_view className);

// The definitions of those that are enabled and have one. No components give no array at all.
Ref<ObjectArray> ToDefArray(const Items& items, const ClassInfo& elementClass);
template <class T>
Array<T> ToDefArray(const Items& items) {
    return Array<T>(ToDefArray(items, T::info));
}

template <class T>
Array<T> OrEmpty(const Array<T>& array) {
    return array ? array : Array<T>(0);
}

Ref<DisplayModel> Display(Text name, Text assetId, int layer = 0);
// The last object tagged "TowerGraphic", else that of the first LodGroup on this one or a child; else none.
const SceneObject* FindGraphic(SceneObject& object);
Text GetGraphicPath(const CascadingItem& towerOrSkin, Text display);  // without a display, that of its graphic
const SceneObject& DrawnObjectOf(const CascadingItem& unit);
Text LastName(Text assetName);
Dictionary<AssetPathModel> GetDictionary(CascadingItem& overlayGroup);
Array<Text> GetSpriteArray(CascadingItem& spriteGroup);
Array<Vector3> GetPoints(CascadingItem* pointSource);              // none for none
float LengthOf(CascadingItem& item, std::string_view assetField);  // of its drawing
Array<Vector3> Vectors(CascadingItem& item, std::string_view field);

// Where a shot leaves, for a marker at this place in the scene: x to the other side, height last.
void SetEject(const SceneObject* marker /* or none */, float& x, float& y, float& z);
// "Markers/Eject", else any "Eject". What lies in a tower within the tower is that one's own.
const SceneObject* EjectMarkerOf(const CascadingItem& tower);

// The comma list, with the towers and heroes of the shop in place of each tower set.
Text TowersOfSets(Project& project, Text towersAndSets);
// The AppliesTo components that list one of the names, or "*", in this field.
Items Subscriptions(Project& project, std::string_view field, const std::vector<Text>& names);
// The ApplyMods on the component's object and below, then those subscriptions. None at all give no array.
Array<ApplyModModel> GatherMods(const CascadingItem& item, std::string_view field, const std::vector<Text>& names);

// Behaviours on `owner`'s object and below, without those that belong to an attack, a support or any other behaviour
// that runs on an entity of its own, or to a further component of the owner's kind.
Items StripTowerBehavoiurs(const CascadingItem& owner, std::string_view ownerClass);

}  // namespace authoring
