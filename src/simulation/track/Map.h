#pragma once

#include <vector>

#include "models/maps/MapModels.h"
#include "simulation/objects/Mutable.h"
#include "simulation/space/Collidable.h"
#include "util/Event.h"

namespace models {
class TowerModel;
struct MapSaveData;
}  // namespace models

namespace simulation {

class InputManager;
class MapEvent;
class MapGizmo;
class Path;
class PathManager;
class Removeable;
class SelectableObject;
class Spawner;
class Splitter;
class Tower;

// Ground of one kind. Its type changes when an obstacle is removed from it.
class Area final : public Mutable {
public:
    RUNS(Area, Mutable, AreaModel)

    Text name;
    int createdAt = 0;  // tick
    int oo = 0;         // decides between equal heights, the lower first; 0 for areas that came later

    bool IsPointInside(Vector2 point) const { return Definition().polygon->IsPointInside(point); }
    float Height() const { return Definition().height; }
    float RenderHeight() const { return Definition().height + Definition().renderHeightOffset; }

    void OnInitialise();
    void State(MatchState& state);
};

// A circle that stops shots below its height.
class MapBlocker final : public Collidable {
public:
    SIMULATED(MapBlocker, Collidable)
    int parentId = 0;  // of its area
};

// Within the circle, towers that need `towerAreaType` may stand on ground of type `canPlaceOnMapAreaType`.
struct PlacementZone final : Counted {
    AreaType towerAreaType{};
    AreaType canPlaceOnMapAreaType{};
    Vector3 position{};
    float radius = 0;
    Ref<BehaviorMutator> mutator;  // for the towers that need it
};

// No new tower may touch the circle or, with `inverse`, reach out of it.
struct BlockerZone final : Counted {
    Vector3 position{};
    float radius = 0;
    bool inverse = false;
};

struct BlockerEdge {
    Vector2 s, e;
};

// A side of something that stands in the way, as seen from a point.
struct BlockerWall {
    Vector3 point, endPoint;
    int side;  // 1, -1 or 0
    bool internalAngle;
};

// The playing field: its ground, what stands on it, its tracks and the rounds that come along them.
//
// Wherever an area is looked for, the highest one wins, and of equally high ones the one that the map's definition
// lists last.
class Map final : public RootBehavior {
public:
    RUNS(Map, RootBehavior, MapModel)

    SizedList<Area*> areas;  // in the order in which they win
    SizedList<MapBlocker*> blockers;
    std::vector<Ref<PlacementZone>> placementZones;
    std::vector<Ref<BlockerZone>> blockerZones;
    SizedList<MapGizmo*> gizmos;
    SizedList<MapEvent*> mapEvents;
    PathManager* pathManager = nullptr;
    Spawner* spawner = nullptr;
    Ref<CoopAreaLayoutModel> coopLayoutModelToUse;
    float mapWideQuorbSpeed = 1;  // factor; begins as the definition says

    Event<> OnBlockersChanged;
    Event<Removeable&> OnRemoveableSold;

    void Init();  // once all of it is there

    // ---- where towers may stand -------------------------------------------------------------------------------------

    // For a new tower, or for one that stands there already after the ground has changed.
    bool CanPlace(Vector2 at, TowerModel& towerModel, Tower* existing = nullptr) const;
    bool CheckCoopPlacement(Vector2 at, const InputManager& player) const;
    void SetNumberPlayers(int count);
    const CoopAreaLayoutModel* GetSelectedCoopLayoutModel() const { return coopLayoutModelToUse.Get(); }
    void OnTowerCreated(Tower& tower);
    void OnTowerMoved(Tower& tower);

    Ref<PlacementZone> CreatePlacementZone(AreaType towerAreaType, AreaType canPlaceOnMapAreaType, Vector3 position,
                                           float radius, Ref<BehaviorMutator> mutator);
    void DestroyPlacementZone(PlacementZone& zone, Tower* ignore);  // sells the towers that need it
    Ref<BlockerZone> AddBlockerZone(Vector3 position, float radius, bool inverse);
    void RemoveBlockerZone(BlockerZone& zone);

    // ---- the ground -------------------------------------------------------------------------------------------------

    Area& CreateArea(AreaModel& areaModel);
    void CreateAreaFromExistingModel(Text areaName);
    // Sells the towers that cannot stay, or with `forceDestroyTowers` all that stand in it.
    void DestroyArea(Area& area, Tower* ignore, bool forceDestroyTowers);
    int GetNextFreeAreaID() { return nextFreeAreaID_++; }

    const SizedList<Area*>& GetAreas() const { return areas; }
    Area* GetFirstAreaAt(Vector2 at) const;
    float GetTerainHeight(Vector2 at) const;
    AreaType GetAreaAt(Vector2 at) const;
    std::vector<Area*> GetAllAreasOfTypeThatTouchPoint(Vector2 at) const;
    std::vector<Area*> GetAllAreasOfTypeThatTouchCircle(Vector2 at, float radius) const;
    // For a tower that stands there, without the areas that are younger.
    std::vector<Area*> GetOrderedAreaListForTowerPosition(const Tower* tower, Vector3 position) const;

    static bool IsPointOnMap(Vector2 at, float border = 0);
    static bool IsPointOnMap(Vector3 at, float border = 0) { return IsPointOnMap(at.ToVector2(), border); }
    static Vector2 GetPointWithinMap(Vector2 at, float border = 0);

    // ---- sight ------------------------------------------------------------------------------------------------------

    // From a towards b. Only the height of a counts.
    bool IsTargetLineClear(Vector3 a, Vector3 b) const;
    bool IsBlockerIntersecting(Vector3 a, Vector3 b) const { return !IsTargetLineClear(a, b); }
    bool FindBlockerIntersection(Vector3 a, Vector3 b, Vector2& out) const;  // the nearest to a, else b
    void GetBlockerEdges(Vector3 from, std::vector<BlockerEdge>& list) const;
    void GetBlockerWalls(Vector3 from, std::vector<BlockerWall>& list) const;
    void BlockersChanged();

    // ---- tracks -----------------------------------------------------------------------------------------------------

    std::vector<Vector3> GetTrackStartPoints(float offset) const;
    std::vector<Vector3> GetTrackEndPoints(float offset) const;
    void ChangePathActiveness(Text pathName, bool isActive);  // takes effect with UpdateActivePaths
    void ChangePathHiddeness(Text pathName, bool isHidden);
    void UpdateActivePaths();

    // ---- what the player can select and remove ----------------------------------------------------------------------

    SelectableObject* GetSelection(Vector2 at, float selectionRadius) const;
    std::vector<Removeable*> GetRemoveableObjects() const;
    std::vector<Area*> GetAreasLinkedToRemovable(const Removeable& removeable) const;
    bool CheckForStackedTowers(const Removeable& removeable) const;
    bool SellRemoveable(Removeable& removeable, bool ignoreCost, int inputId);  // false when the player cannot pay
    void DestroyRemoveable(Removeable& removeable);

    void GetSaveData(MapSaveData& save) const;
    void SetSaveData(const MapSaveData& save);
    void DateRestoredAreas();  // once the towers of a saved match stand again

    void OnInitialise();
    void State(MatchState& state);

private:
    void AreasChanged();
    template <class Wanted>
    void CreateBlockers(Wanted wanted);
    bool DoesPlacementZoneMakeAreaValid(Vector2 at, const AreaModel& area, TowerModel& towerModel) const;
    std::vector<Ref<PlacementZone>> GetInfluencingPlacementZones(Vector2 at, const AreaModel& area,
                                                                 TowerModel& towerModel) const;
    bool ReachesOverEdges(Vector2 at, TowerModel& towerModel, const AreaModel& base, const Tower* existing) const;
    bool BlockedByBlockerZone(Vector2 at, const TowerModel& towerModel) const;
    bool BlockedByTower(Vector2 at, const TowerModel& towerModel, const AreaModel& base) const;
    std::vector<Handle<Tower>> TowersThatCannotStay(const Tower* ignore) const;
    void Sell(const std::vector<Handle<Tower>>& towers);
    void UpdateThrowCaches();
    Path* FindPath(Text pathName) const;

    Ref<Splitter> spawnJunction_;
    int nextFreeAreaID_ = 0;
    mutable std::vector<Vector2> intersects_;  // scratch
    SizedList<Area*> blockerAreas_;            // those that stand in the way of sight, in the same order
};

}  // namespace simulation
