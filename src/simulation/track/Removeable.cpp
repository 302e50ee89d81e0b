/*
 * Finds what a point on the map selects, and takes obstacles away. GetSelection tries obstacles
 * first, then gizmos, then the nearest tower, and the first hit wins. SellRemoveable handles the
 * payment and leaves the rest to DestroyRemoveable, which changes the linked areas, sells towers
 * that lost their ground, and destroys the obstacle before it adapts the track. Obstacles and
 * areas are tied together only by the ids in the obstacle's definition.
 */
#include "simulation/track/Removeable.h"

#include <algorithm>

#include "models/towers/TowerModel.h"
#include "simulation/match/Cash.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/PathManager.h"

// Obstacles: selecting them among all else on the map, and removing them.
namespace simulation {

SIMULATION_CLASS(Removeable)

void Removeable::State(MatchState& state) { state.Add("isActive", isActive); }

SelectableObject* Map::GetSelection(Vector2 at, float selectionRadius) const {
    for (Removeable& removeable : Factory().GetUncast<Removeable>()) {
        // With denySellIfStackedTowers, one tower in any linked area takes the obstacle out of the
        // selection, so the same point can reach the tower.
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
    // Distances are compared as squares: a radius of 10 starts best at 100. A tower at exactly 100
    // still counts while no other has been found.
    float best = selectionRadius * selectionRadius;
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        const float distance = tower.Position().DistanceSquared2(at);
        // Of two on the same spot the later one stands on the ground of the other.
        const bool isCloser =
            distance < best || (distance == best && (!nearest || tower.createdAt > nearest->createdAt));
        if (tower.Definition().ignoreTowerForSelection || !isCloser) continue;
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

// The result follows the order of ids, and an id listed twice brings its areas twice.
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
        // Cash equal to the cost is enough: 100 - 100 is not below 0. The check comes before any
        // change, so a refusal leaves the map and the cash as they were.
        if (Sim().GetCash(inputId) - cost < 0) return false;
        Sim().RemoveCash(cost, CashType::Normal, inputId, CashSource::Normal);
    }
    DestroyRemoveable(removeable);
    OnRemoveableSold.Raise(removeable);
    return true;
}

void Map::DestroyRemoveable(Removeable& removeable) {
    const RemoveableModel& definition = removeable.Definition();
    // Collected beforehand, so that the loop below does not walk areas while DestroyArea works on
    // the map. Going by areas takes each one once, even if ids repeats a number.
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
        // Asked after each changed area, because the new type decides which towers may stay.
        Sell(TowersThatCannotStay(nullptr));
    }
    removeable.entity->Destroy();
    if (definition.modPathId.IsNullOrEmpty()) return;
    // Only an obstacle that names track points gets this far. The caches are renewed after the
    // points have changed, so that they are built from the new track.
    pathManager->ModPathPointInfo(definition.modPathId, definition);
    UpdateThrowCaches();
}

}  // namespace simulation
