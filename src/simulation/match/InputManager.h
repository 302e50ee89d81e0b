#pragma once

#include <memory>
#include <vector>

#include "models/game/PlayerInfo.h"
#include "simulation/match/Xp.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/show/Mesh.h"
#include "simulation/towers/BuffQuery.h"
#include "util/Event.h"
#include "util/Vectors.h"

namespace models {
class TowerModel;
}

namespace simulation {

class CoopPlacementMesh;

// What the player sees while he holds a tower over a place.
struct PlacementQuery {
    Vector3 position{0, 0, 0};
    float rotation = 0;
    std::vector<Mesh> meshes;
    bool positionValid = false;
    bool coopZonePlaceValid = false;
    std::vector<BuffQuery> supportBuffs;
};

// One player inside the match: places his towers, gathers his experience, knows where his cursor is. There is one for
// every player on every peer, yet each exists on its peer alone.
class InputManager final : public RootBehavior {
public:
    SIMULATED(InputManager, RootBehavior)

    int id = kSinglePlayer;                                  // the player's input id
    std::shared_ptr<const std::vector<int>> validCoopAreas;  // absent for all of them; else the match's own list
    Xp xp;
    bool canEarnXP = true;  // nobody asks it: Simulation::canEarnXP decides
    Vector2 cursorLocation{0, 0};
    bool cursorActive = false;
    bool ignoreCursor = false;
    Event<> OnTowerOwnerReassigned;  // this player has left, and his towers have other owners

    CoopPlacementMesh* coopMesh = nullptr;  // the ground of the others
    CoopPlacementMesh* coopMeshYours = nullptr;

    void SetPlacementAreas(std::shared_ptr<const std::vector<int>> areas);
    bool MayBuildIn(int coopArea) const;
    void SetCursor(float x, float y, bool active, bool ignore);

    // Whether the ground allows it. The last tells a refusal by the areas of a co-op map from any other.
    bool CanPlaceTowerAt(Vector2 at, TowerModel& towerModel, bool& coopZonePlaceValid) const;
    // False, and nothing happens, when ground, inventory or cash are against it.
    bool CreateTowerAt(Vector2 at, TowerModel& towerModel, bool isInstaTower);

    // What a tower would be like here, with the buffs of the place. Changes nothing in the match.
    PlacementQuery QueryPlacementPosition(Vector2 at, TowerModel& towerModel) const;
    std::vector<Mesh> GetRangeMeshes(const TowerModel& tower, const Vector3& position, bool canPlace) const;

    void DistributeXp(float amount);  // of a round
    void BroadcastOnTowerOwnerReassigned();

    void OnInitialise();
    void State(MatchState& state);
};

}  // namespace simulation
