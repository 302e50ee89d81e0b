/*
 * Keeps a static table of maps, so pointers to its entries stay valid, and finds one by exact
 * name.
 */
#include "authoring/Maps.h"

#include "authoring/demo/DemoData.h"

namespace authoring {

std::span<const Map> Maps() {
    static constexpr Map all[] = {
        {"Demo", BuildTownCentre},
    };
    return all;
}

const Map* FindMap(std::string_view name) {
    for (const Map& map : Maps())
        if (name == map.name) return &map;
    return nullptr;
}

}  // namespace authoring
