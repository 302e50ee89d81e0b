/*
 * Gives access to the list of maps: finds the live set or opens its scene, looks a map up by id,
 * and numbers the maps within their difficulty on waking.
 */
#include "maps/MapSet.h"

#include <algorithm>

#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/objects/VistaHelpers.h"
#include "maps/Definitions.h"

namespace maps {

DEFINE_COMPONENT(MapDetails) { FIELDS(id, isAvailable, difficulty, unlockDifficulty, coopMapDivisionType, mapSprite); }

DEFINE_COMPONENT(MapSet) { FIELDS(coopLayouts); }

MapSet& MapSet::FindOrLoad() {
    engine::Stage& stage = engine::Stage::Current();
    if (const std::vector<MapSet*> live = engine::VistaHelpers::GetAllComponents<MapSet>(); !live.empty())
        return *live.front();
    engine::Scene& scene = stage.PrepareScene("MapSet");
    scene.Activate();
    MapSet* set = scene.GetComponentInScene<MapSet>();
    if (!set) throw MapError("the scene MapSet has no MapSet");
    return *set;
}

// Null if there is none; of two with one id, the first in menu order wins.
MapDetails* MapSet::Find(std::string_view id) const {
    for (MapDetails* map : Maps()) {
        if (map->id == id) return map;
    }
    return nullptr;
}

void MapSet::OnWake() {
    const std::vector<MapDetails*> maps = Maps();
    for (auto map = maps.begin(); map != maps.end(); ++map) {
        // Counts only the maps before this one: Beginner, Advanced, Beginner get 0, 0 and 1.
        const auto isOfItsGroup = [&](const MapDetails* other) { return other->difficulty == (*map)->difficulty; };
        (*map)->Index = static_cast<int>(std::count_if(maps.begin(), map, isOfItsGroup));
    }
}

}  // namespace maps
