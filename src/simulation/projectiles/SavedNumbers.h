#pragma once

#include "simulation/projectiles/ProjectileBehavior.h"
#include "util/TextFormat.h"

namespace simulation {

// Of a saved shot. A number that is missing or damaged leaves the value as it is.
template <class T>
void ReadNumber(const MetaData& data, Text key, T& value) {
    if (const std::string* text = data.Find(key)) value = ParseNumber<T>(*text).value_or(value);
}

}  // namespace simulation
