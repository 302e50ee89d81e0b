#include "simulation/track/Removeable.h"

#include <algorithm>

#include "models/towers/TowerModel.h"
#include "simulation/match/Cash.h"
#include "simulation/objects/MatchState.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/MapEvents.h"
#include "simulation/track/MapGizmos.h"
#include "models/game/SaveData.h"
#include "simulation/track/PathManager.h"

// What can be selected on the map besides towers, and what a saved match keeps of the map.
namespace simulation {

SIMULATION_CLASS(Removeable)

void Removeable::State(MatchState& state) { state.Add("isActive", isActive); }

SelectableObject* Map::GetSelection(Vector2 at, float selectionRadius) const {
    for (Removeable& removeable : Factory().GetUncast<Removeable>()) {
        if (!removeable.isActive ||
            (removeable.Definition().denySellIfStackedTowers && CheckForStackedTowers(removeable)))
            continue;
        for (const Area* area : GetAreasLinkedToRemovable(removeable))
            if (area->IsPointInside(at)) return &removeable;
    }
    for (MapGizmo* gizmo : gizmos) {
        for (const Area* area : areas)
            if (area->name.Contains(gizmo->GetAreaName()) && area->IsPointInside(at)) return gizmo;
    }
    Tower* nearest = nullptr;
    float best = selectionRadius * selectionRadius;
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        const float distance = tower.Position().DistanceSquared2(at);
        if (tower.Definition().ignoreTowerForSelection || (nearest ? distance >= best : distance > best)) continue;
        nearest = &tower;
        best = distance;
    }
    return nearest;
}

std::vector<Removeable*> Map::GetRemoveableObjects() const {
    std::vector<Removeable*> found;
    for (Removeable& removeable : Factory().GetUncast<Removeable>()) found.push_back(&removeable);
    return found;
}

std::vector<Area*> Map::GetAreasLinkedToRemovable(const Removeable& removeable) const {
    std::vector<Area*> linked;
    for (const int id : removeable.Definition().ids) {
        for (Area* area : areas)
            if (area->Definition().id == id) linked.push_back(area);
    }
    return linked;
}

bool Map::CheckForStackedTowers(const Removeable& removeable) const {
    const std::vector<Area*> linked = GetAreasLinkedToRemovable(removeable);
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        for (const Area* area : linked)
            if (area->IsPointInside(tower.Position().ToVector2())) return true;
    }
    return false;
}

bool Map::SellRemoveable(Removeable& removeable, bool ignoreCost, int inputId) {
    const int cost = removeable.Definition().removealCost;
    if (!ignoreCost) {
        if (Sim().GetCash(inputId) - cost < 0) return false;
        Sim().RemoveCash(cost, CashType::Normal, inputId, CashSource::Normal);
    }
    DestroyRemoveable(removeable);
    OnRemoveableSold.Raise(removeable);
    return true;
}

void Map::DestroyRemoveable(Removeable& removeable) {
    const RemoveableModel& definition = removeable.Definition();
    std::vector<Area*> linked;
    for (Area* area : areas) {
        if (std::find(definition.ids.begin(), definition.ids.end(), area->Definition().id) != definition.ids.end())
            linked.push_back(area);
    }
    for (Area* area : linked) {
        if (definition.destroyArea) {
            DestroyArea(*area, nullptr, false);
            continue;
        }
        const auto change = MakeMutator<ChangeAreaTypeMutator>([&](ChangeAreaTypeMutator& m) {
            m.Initialise("", true, 1, false, nullptr, 0);
            m.areaType = definition.defaultType;
        });
        area->AddMutator(*change, {});
        Sell(TowersThatCannotStay(nullptr));
    }
    removeable.entity->Destroy();
    if (definition.modPathId.IsNullOrEmpty()) return;
    pathManager->ModPathPointInfo(definition.modPathId, definition);
    UpdateThrowCaches();
}

// ---- the saved match ------------------------------------------------------------------------------------------------

void Map::GetSaveData(MapSaveData& save) const {
    save = {};
    for (const MapGizmo* gizmo : gizmos) save.gizmoSaveData.push_back({gizmo->model->name, gizmo->GetSaveData()});
    for (const Removeable* removeable : GetRemoveableObjects())
        save.activeRemoveablesByName.push_back(removeable->Definition().objecName);
    for (const MapEvent* event : mapEvents) save.mapEventSaveData[event->Definition().saveId] = event->GetSaveData();
}

// The obstacles that are gone may belong to an event, whose triggers count as fired. Only at the end do events look at
// what they remember.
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

}  // namespace simulation
