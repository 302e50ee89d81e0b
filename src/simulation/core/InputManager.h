#pragma once

#include <memory>
#include <vector>

#include "simulation/core/RootBehavior.h"
#include "simulation/core/Xp.h"
#include "util/Event.h"
#include "util/Vectors.h"

namespace models {
class TowerModel;
}

namespace simulation {

// One player inside the match: places his towers, gathers his experience, knows where his cursor is. There is one for every
// player on every peer, yet each exists on its peer alone.
class InputManager final : public RootBehavior {
public:
    SIMULATED(InputManager, RootBehavior)

    int id = -1;  // the player's input id
    std::shared_ptr<const std::vector<int>> validCoopAreas;  // absent for all of them; else the match's own list
    Xp xp;
    bool canEarnXP = true;
    Vector2 cursorLocation{0, 0};
    bool cursorActive = false;
    bool ignoreCursor = false;
    Event<> OnTowerOwnerReassigned;  // this player has left, and his towers have other owners

    void SetPlacementAreas(std::shared_ptr<const std::vector<int>> areas) { validCoopAreas = std::move(areas); }
    bool MayBuildIn(int coopArea) const;
    void SetCursor(float x, float y, bool active, bool ignore);

    // Whether the ground allows it. The last tells a refusal by the areas of a co-op map from any other.
    bool CanPlaceTowerAt(Vector2 at, TowerModel& towerModel, bool& coopZonePlaceValid) const;
    // False, and nothing happens, when ground, inventory or cash are against it.
    bool CreateTowerAt(Vector2 at, TowerModel& towerModel, bool isInstaTower);

    void DistributeXp(float amount);  // of a round
    void BroadcastOnTowerOwnerReassigned();
};

}  // namespace simulation
