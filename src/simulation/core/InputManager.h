#pragma once

#include <vector>

#include "simulation/core/RootBehavior.h"
#include "simulation/core/Simulation.h"
#include "simulation/core/Xp.h"

namespace models {
class BuffIndicatorModel;
class TowerModel;
}  // namespace models

namespace simulation {

class CoopPlacementMesh;
class Mesh;

// A support that would buff a tower placed here.
struct BuffQuery {
    Ref<BuffIndicatorModel> buffIndicator;
    Tower* tower = nullptr;
    bool canEventuallyBuff = false;
    bool canCurrentlyBuff = false;
    int availableBuffCount = 0;
    int unavailableBuffCount = 0;
};

// One player inside the match. Exists on this peer only, though there is one for every player.
class InputManager final : public RootBehavior {
public:
    SIMULATED(InputManager, RootBehavior)

    int id = -1;
    std::shared_ptr<const std::vector<int>> validCoopAreas;  // null for all of them
    Xp xp;
    bool canEarnXP = true;
    Vector2 cursorLocation{0, 0};
    bool cursorActive = false;
    bool ignoreCursor = false;
    Event<> OnTowerOwnerReassigned;  // this player left, his towers have other owners

    void SetCursor(float x, float y, bool active, bool ignore);
    void DistributeXp(float amount);  // at the end of a round
};

}  // namespace simulation
