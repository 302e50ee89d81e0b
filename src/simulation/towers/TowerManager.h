#pragma once

#include "simulation/projectiles/Shooter.h"
#include "simulation/towers/Tower.h"
#include "util/OrderedMap.h"

namespace simulation {

class TowerInventory;

// Places, upgrades, sells and finds towers. Whether a player may do it is asked before.
class TowerManager final : public RootBehavior {
public:
    SIMULATED(TowerManager, RootBehavior)

    // With its definition, what it cost, and whether it comes from a save.
    Event<Tower&, TowerModel&, float, bool> OnTowerCreated;
    Event<Tower&, TowerModel&, float, int> OnTowerUpgraded;  // the new definition, the cost, the path
    Event<Tower&, float> OnTowerSold;                        // for how much
    Event<Tower&> OnTowerDestroyed;                          // it is about to be
    Event<Tower&> OnPostTowerDestroyed;
    Event<Tower&> OnTowerXpUpdated;

    // ---- what happens to towers -------------------------------------------------------------------------------------

    Tower& CreateTower(TowerModel& definition, Vector3 position, int inputIndex, bool isFromSave = false,
                       bool isInstaTower = false);

    struct Upgrade {
        float cost = 0;            // added to its worth
        float costMultiplier = 1;  // what of it the player pays
        bool triggerOnUpgraded = true;
        bool triggerOnUpgrade = true;
    };
    void UpgradeTower(int inputIndex, Tower& tower, TowerModel& definition, int pathIndex, const Upgrade& how);

    void SellTower(Tower& tower, int inputIndex);                                             // only the owner's
    void TowerSold(Tower& tower, float sellAmount) { OnTowerSold.Raise(tower, sellAmount); }  // something else took it
    void DestroyTower(Tower& tower, int inputIndex);
    void TowerXpUpdated(Tower& tower) { OnTowerXpUpdated.Raise(tower); }

    // ---- prices -----------------------------------------------------------------------------------------------------

    float GetTowerCost(const TowerModel& definition, Vector3 position, TowerInventory& inventory);  // uses charges
    // More than anyone has when the path offers no upgrade. A cost of -1 stands for that of the upgrade.
    float GetTowerUpgradeCost(const Tower& tower, int path, int tier, float overrideBaseCost = -1) const;
    bool CanUpgradeTower(const Tower& tower, int path, int tier, int inputIndex, float& cost) const;
    bool IsTowerPathTierLocked(const Tower& tower, int path, int tier, int inputIndex) const;
    float GetZoneDiscount(Vector3 position, int path, int tier) const;  // the share taken off; path -1 for a new tower
    bool GetFreeUpgrade(Vector3 position, const TowerModel& definition, int tier) const;
    // The share of its worth that a sale returns, before the tower's own changes.
    float TransformSellAmount(const Tower& tower) const;
    float GetTotalSpentOnTowers() const;  // without heroes

    // ---- looking for towers, always in the order in which they are kept ---------------------------------------------

    // Each of these empties the list first. Distances are over the ground.
    void GetTowers(SizedList<Tower*>& towers) const {
        Find([](Tower&) { return true; }, towers);
    }
    void GetTowersInRange(Vector2 position, float range, SizedList<Tower*>& towers) const;
    void GetTowersByBaseId(Text baseId, SizedList<Tower*>& towers) const;
    void GetChildTowers(const Tower& parent, SizedList<Tower*>& towers) const;
    // The nearest first, all of them with a count below 1. Of towers at one distance only the first takes part.
    template <class Filter>
    void GetClosestTowers(Vector2 position, int count, Filter&& filter, SizedList<Tower*>& towers,
                          float range = 99999) const {
        Find(filter, towers);
        KeepClosest(position, count, range, towers);
    }
    // Of towers at one distance the last.
    template <class Filter>
    Tower* GetClosestTowerInRange(Vector2 position, float range, Filter&& filter) const {
        const ScratchList<Tower*> towers;
        Find(filter, *towers);
        return Closest(position, range, *towers);
    }
    Tower* GetClosestTowerInRange(Vector2 position, float range) const {
        return GetClosestTowerInRange(position, range, [](Tower&) { return true; });
    }
    Tower* GetTowerById(int id) const;
    Tower* GetTowerByIdLastSave(int idLastSave) const;
    // For what knows a tower by its id alone and outlasts it, a status effect for instance.
    Shooter ShooterOf(int towerId) const;
    void ReassignDeparted(int fromPlayer, int toPlayer);
    void ForgetDeparted();  // those whom nothing on the map can name any more

    struct Averages {
        float reload = 0;  // ticks
        float damage = 0;
        float pierce = 0;
    };
    Averages GetTowerAverages() const;  // over the towers that shoot

private:
    template <class Filter>
    void Find(Filter&& filter, SizedList<Tower*>& towers) const {
        towers.Clear();
        for (Tower& tower : Factory().GetUncast<Tower>())
            if (filter(tower)) towers.Add(&tower);
    }
    void Remove(Tower& tower, int inputIndex);
    static void KeepClosest(Vector2 position, int count, float range, SizedList<Tower*>& towers);
    static Tower* Closest(Vector2 position, float range, const SizedList<Tower*>& towers);

    OrderedMap<int, Shooter> departed_;  // by id
};

}  // namespace simulation
