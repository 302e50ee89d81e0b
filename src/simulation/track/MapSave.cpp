// What a saved match keeps of the map.

#include <algorithm>

#include "models/game/SaveData.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/MapEvents.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"

namespace simulation {

void Map::GetSaveData(MapSaveData& save) const {
    save = {};
    for (const MapGizmo* gizmo : gizmos) save.gizmoSaveData.push_back({gizmo->model->name, gizmo->GetSaveData()});
    for (const Removeable* removeable : GetRemoveableObjects())
        save.activeRemoveablesByName.push_back(removeable->Definition().objecName);
    for (const MapEvent* event : mapEvents) save.mapEventSaveData[event->Definition().saveId] = event->GetSaveData();
}

// Events come last: the removal of an obstacle may have triggered one, and must be known by then.
void Map::SetSaveData(const MapSaveData& save) {
    for (const MapGizmoSaveData& saved : save.gizmoSaveData) {
        for (MapGizmo* gizmo : gizmos) {
            if (gizmo->model->name != saved.name) continue;
            gizmo->LoadSaveData(saved.data);
            break;
        }
    }
    const std::vector<Text>& standing = save.activeRemoveablesByName;
    std::vector<Text> gone;
    for (Removeable* removeable : GetRemoveableObjects()) {
        const Text name = removeable->Definition().objecName;
        if (std::find(standing.begin(), standing.end(), name) != standing.end()) continue;
        DestroyRemoveable(*removeable);
        gone.push_back(name);
    }
    for (const Text name : gone) {
        for (MapEvent* event : mapEvents) {
            if (event->Definition().saveId != name) continue;
            for (MapTrigger* trigger : event->triggers) trigger->hasTriggered = true;
            break;
        }
    }
    for (MapEvent* event : mapEvents)
        if (const auto* own = save.mapEventSaveData.Find(event->Definition().saveId)) event->SetSaveData(*own);
    for (MapEvent* event : mapEvents) event->AfterLoadCheck();
}

// No record says when an event made its area, and one that is made anew is younger than all towers: a boat would be
// sold off its pond at the next change of the ground. So each gets the earliest tick that puts no tower out.
void Map::DateRestoredAreas() {
    const Array<AreaModel>& own = Definition().areas;
    for (Area* area : areas) {
        const bool isOfEvent =
            area->createdAt > 0 && std::find(own.begin(), own.end(), area->rootModel.Get()) != own.end();
        if (!isOfEvent) continue;
        const std::vector<Handle<Tower>> outAnyway = TowersThatCannotStay(nullptr);
        area->createdAt = 0;
        for (const Handle<Tower>& tower : TowersThatCannotStay(nullptr)) {
            if (std::find(outAnyway.begin(), outAnyway.end(), tower) == outAnyway.end())
                area->createdAt = Max(area->createdAt, tower->createdAt);
        }
    }
}

}  // namespace simulation
