#pragma once

#include <ostream>
#include <string>
#include <string_view>

#include "loader/Graph.h"

namespace authoring {

using namespace loader;

// Places in the game data are written like "towers[DartVezado].range" or "towers[3].range": in brackets stands an
// index, a name, a key, or "field=value".

// The first element that the text in brackets fits, or -1.
int FindElement(const Object& collection, std::string_view selector);
int FindNamedElement(const Object& collection, std::string_view selector);  // "1" is a name here

// A value of a record as the tools print it: texts in quotes, absent ones null, references by what they refer to.
std::string ValueText(const FieldInfo& field, const Object& record);

// Collections of plain values.
int PlainCount(const Object& collection);
std::string PlainText(const Object& collection, int index);

// "TowerModel", "WeaponModel[3]", or null.
std::string Summary(const Object* object);

// Writes a line "path = value" for every field below the path, each object once: where it comes again stands the path
// of its first place. False if there is no such path.
bool Dump(const Object& root, std::string_view path, std::ostream& out);

}  // namespace authoring
