#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/objects/Component.h"

namespace engine {
struct Sprite;
}

namespace maps {

// The groups of maps; a map's difficulty rating is the place of its group.
inline constexpr std::array<std::string_view, 4> mapDifficulties = {"Beginner", "Intermediate", "Advanced", "Expert"};

// What the menus know of a map without loading it.
class MapDetails : public engine::Component {
public:
    COMPONENT(MapDetails, engine::Component)
    util::Text id;  // the name of its scene, and the key of its name
    bool isAvailable = true;
    util::Text difficulty;
    util::Text unlockDifficulty;  // each map won in that group opens one of this
    util::Text coopMapDivisionType;
    const engine::Sprite* mapSprite = nullptr;
    int Index = 0;  // among those of its difficulty
};

// All maps, in the order of the menu: the MapDetails below it. It stands in content/maps/MapSet.xml, which is a scene,
// and which another scene may include to have `mapSet` and `coopLayouts`.
class MapSet : public engine::Component {
public:
    COMPONENT(MapSet, engine::Component)
    static MapSet& FindOrLoad();  // the live one, else that of the scene

    std::vector<MapDetails*> Maps() const { return GetObject().FindAllBelow<MapDetails>(); }
    MapDetails* Find(std::string_view id) const;

    async::Weak<engine::Object> coopLayouts;

private:
    void OnWake() override;
};

}  // namespace maps
