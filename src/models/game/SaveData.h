#pragma once

#include <string>
#include <vector>

#include "util/OrderedMap.h"
#include "util/Text.h"

// The pieces of a saved match that its inventories, its map and its shots write and read by themselves. Names of fields
// and records are those of the saved file; the whole is player::MapSaveDataModel.
namespace models {

using namespace util;

// What the behaviours of a tower or a shot want to find again: texts by key. Numbers are decimal.
using MetaData = OrderedMap<Text, std::string>;

struct FreeTowerSaveDataModel {
    Text baseTowerID;
    int charges = 0;
};

struct TowerDiscountSaveDataModel {
    Text discountName;
    int charges = 0;
    std::vector<Text> towers;
    float multiplier = 0;
    float subtraction = 0;
};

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

}  // namespace models
