#pragma once

#include "simulation/core/RootBehavior.h"
#include "util/Event.h"
#include "util/Vectors.h"

namespace models {
class TowerModel;
}

namespace simulation {

class Tower;
class TowerInventory;

// Places, upgrades, sells and finds towers. Whether a player may do it is asked before.
class TowerManager final : public RootBehavior {
public:
    SIMULATED(TowerManager, RootBehavior)

    Event<Tower&, TowerModel&, float, bool> OnTowerCreated;   // its definition, what it cost, whether it comes from a save
    Event<Tower&, TowerModel&, float, int> OnTowerUpgraded;   // the new definition, the cost, the path
    Event<Tower&, float> OnTowerSold;                         // for how much
    Event<Tower&> OnTowerDestroyed;                           // it is about to be
    Event<Tower&> OnPostTowerDestroyed;
    Event<Tower&> OnTowerXpUpdated;

    Tower& CreateTower(TowerModel& definition, Vector3 position, int inputIndex, bool isFromSave, bool isInstaTower);
    void SellTower(Tower& tower, int inputIndex);
    void DestroyTower(Tower& tower, int inputIndex);

    float GetTowerCost(const TowerModel& definition, Vector3 position, TowerInventory& inventory);  // uses charges
    float GetTotalSpentOnTowers();  // without heroes
};

}  // namespace simulation
