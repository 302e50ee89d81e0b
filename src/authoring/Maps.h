#pragma once

#include <span>

#include "models/core/Object.h"

namespace models {
class MapModel;
}
namespace authoring {

using namespace models;

// Maps that are built in code. They are no part of the game data: a match gets a new one each time.
struct Map {
    const char* name;
    Ref<MapModel> (*build)();
};
std::span<const Map> Maps();
const Map* FindMap(std::string_view name);

}  // namespace authoring
