/*
 * Turns the co-op layout selected for the map into things to draw: white lines, one marker for
 * each area with its owner, and flat meshes of areas. The marker and line queries read the layout
 * afresh on every call and keep nothing. The mesh side picks areas, cuts their polygons into
 * triangles and replaces the behaviour's mesh with them. Where no layout is selected, the lists
 * and the mesh come out empty.
 */
#include "simulation/show/CoopManager.h"

#include <algorithm>

#include "models/maps/MapModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"

namespace simulation {

SIMULATION_CLASS(CoopManager)
SIMULATION_CLASS(CoopPlacementMesh)

static constexpr float kHeight = 400;  // above everything

static bool Has(const std::vector<int>& areas, int area) {
    return std::find(areas.begin(), areas.end(), area) != areas.end();
}

std::vector<WhiteLineInfo> CoopManager::GetCoopWhitelines() const {
    std::vector<WhiteLineInfo> lines;
    if (const CoopAreaLayoutModel* layout = Sim().map->GetSelectedCoopLayoutModel()) {
        for (const CoopAreaWhiteLineModel* line : layout->whitelineModels)
            lines.push_back({{0, 0, kHeight}, line->rotation});
    }
    return lines;
}

std::vector<AreaIndicator> CoopManager::GetPlayerIndicators() const {
    std::vector<AreaIndicator> indicators;
    if (const CoopAreaLayoutModel* layout = Sim().map->GetSelectedCoopLayoutModel()) {
        const bool isFreeForAll = layout->areaLayoutType == AreaLayoutType::FREE_FOR_ALL;
        for (const CoopAreaModel* area : layout->areaModels) {
            indicators.push_back({{area->marker.x, area->marker.y, kHeight}, -1, area->areaIndex, isFreeForAll});
        }
    }
    return indicators;
}

// Starts from markers with owner -1 and fills in the owners. If player 1 holds areas 0 and 2 and
// player 2 holds area 2, area 0 gets owner 1, while area 2 ends with -1 and counts as free for
// all.
std::vector<AreaIndicator> CoopManager::GetCoopPlayerIndicators(const std::vector<PlayerInfo>& playersAtStart) const {
    std::vector<AreaIndicator> indicators = GetPlayerIndicators();
    for (AreaIndicator& indicator : indicators) {
        if (indicator.isFreeForAll) continue;
        for (const PlayerInfo& player : playersAtStart) {
            // The first test guards the second: areas are asked for only where the player has an
            // inventory of them.
            if (!Sim().GetPlacementAreaInventoryExists(player.playerNumber) ||
                !Has(Sim().GetPlacementAreaInventory(player.playerNumber), indicator.areaIndex)) {
                continue;
            }
            if (indicator.playerNumber != -1) {  // a second one: they share it
                indicator.playerNumber = -1;
                indicator.isFreeForAll = true;
                // Without this a third holder would find -1 again and be entered as the only
                // owner.
                break;
            }
            indicator.playerNumber = player.playerNumber;
        }
    }
    return indicators;
}

// Looks through every layout that the map defines, not just the selected one.
bool CoopManager::IsCoopMapFFA() const {
    const Array<CoopAreaLayoutModel>& layouts = Sim().map->Definition().coopAreaLayouts;
    return std::any_of(layouts.begin(), layouts.end(), [](const CoopAreaLayoutModel* layout) {
        return layout->areaLayoutType == AreaLayoutType::FREE_FOR_ALL;
    });
}

// With `valid` true the listed areas are kept, with false all the others.
void CoopPlacementMesh::Build(const std::vector<int>& validCoopAreas, bool valid) {
    std::vector<const Polygon*> polygons;
    if (const CoopAreaLayoutModel* layout = Sim().map->GetSelectedCoopLayoutModel()) {
        for (const CoopAreaModel* area : layout->areaModels)
            if (Has(validCoopAreas, area->areaIndex) == valid) polygons.push_back(area->polygon.Get());
    }
    SetPolygons(polygons);
}

void CoopPlacementMesh::SetPolygons(const std::vector<const Polygon*>& polygons) {
    // A new mesh also resets `position` and `isValid`, so set those after this call.
    mesh = Mesh();
    for (const Polygon* polygon : polygons) AddPolygon(*polygon);
}

void CoopPlacementMesh::AddPolygon(const Polygon& polygon) {
    std::vector<Ref<Polygon>> triangles;
    polygon.TriangulatePolygon(triangles);
    for (const Ref<Polygon>& triangle : triangles) {
        for (const Vector2& corner : triangle->points) {
            // The size before the push is the index of the corner about to be added. Corners are
            // not shared: two triangles give six vertices, numbered 0 to 5.
            mesh.triangles.push_back(static_cast<int>(mesh.verticies.size()));
            mesh.verticies.push_back(corner.ToVector3());
            mesh.uvs.push_back({0, 0});
        }
    }
}

}  // namespace simulation
