#pragma once

#include <string>
#include <vector>

#include "models/core/ClassInfo.h"
#include "models/core/Collections.h"

// What the tools around the game data have in common: how they go through a graph of definitions and name its places.
namespace loader {

using namespace models;

// The fields of a class that have a place in the file: its own first, then those of its bases, the nearest first. In
// this order the graph is walked.
class StoredFields {
public:
    const std::vector<const FieldInfo*>& Of(const ClassInfo& info);

private:
    std::vector<std::vector<const FieldInfo*>> byClass_;
};

// Where an object stands below the root, for messages: "towers[DartVezado].behaviors[0]". Searches the whole graph.
std::string PathTo(const Object& root, const Object& object);

// What stands in the brackets for an element: its name if no other element has it, else its index.
std::string ElementLabel(const Object& collection, int index);

// The elements of an array, a list or a dictionary of definitions; 0 for everything else.
int ElementCount(const Object& collection);
Object* ElementAt(const Object& collection, int index);

}  // namespace loader
