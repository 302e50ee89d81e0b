#pragma once

#include <vector>

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

using namespace util;

// What a saved match keeps of its map. Names of fields and records are those of the saved file.
struct MapGizmoBehaviorSaveData {
    Text name;
    int int1 = 0;
    int int2 = 0;
};

struct MapGizmoSaveData {
    Text name;
    std::vector<MapGizmoBehaviorSaveData> data;
};

struct MapEventTriggerSaveData {
    bool bool1 = false;  // has fired
};

struct MapEventSaveData {
    OrderedMap<Text, MapEventTriggerSaveData> triggerSaveData;  // by the triggers' saveId
};

struct MapSaveData {
    std::vector<Text> activeRemoveablesByName;  // obstacles that still stand
    std::vector<MapGizmoSaveData> gizmoSaveData;
    OrderedMap<Text, MapEventSaveData> mapEventSaveData;  // by the events' saveId
};

}  // namespace simulation
