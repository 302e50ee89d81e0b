#pragma once

#include <initializer_list>
#include <string_view>

#include "authoring/cascade/CascadingItem.h"

// What several checks ask of the components of a tower.
namespace designer {

using namespace authoring;

bool IsBaseTower(const CascadingItem& item);  // of a Family, and not one that a tower makes
bool IsLevel(const CascadingItem& upgrade);   // of a hero: it has no name
bool IsAny(const CascadingItem& item, std::initializer_list<std::string_view> classes);
bool IsOnlyNoticed(const CascadingItem* behavior);  // a sound or an effect, which changes nothing

// Below the tower, but not those of a tower that it makes.
Items Within(const CascadingItem& tower, std::string_view className);
CascadingItem* ShotOf(CascadingItem& weapon);
Items FlightsOf(const SceneObject& shot);  // what moves it: one, or it stays where it is
bool IsInRadians(float angle);             // as "6.28" for all round

}  // namespace designer
