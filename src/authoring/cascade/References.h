#pragma once

#include <string_view>

// How a field names an object or a component:
//
//   Blast                 an object; sought below the field's own, then from each ancestor, then in all documents
//   Attack/Weapon/Quill   the first name sought like that, the others its children
//   .                     the own object
//   Blast/ArcEmission     a component of that class on it, where the field would take several
//   Blast#second          the one with that id
//   ArcEmission, #second  the nearest such component
//
// Both throw ExpressionError for none, and for several that are equally near.
namespace authoring {

class CascadingItem;
class ItemClass;
class SceneObject;

SceneObject& FindObject(SceneObject& from, std::string_view reference);
CascadingItem& FindComponent(SceneObject& from, std::string_view reference, const ItemClass* wanted /* or any */);

}  // namespace authoring
