/*
 * Carries out what a player asks for: placing towers, sharing out experience, selling, and
 * starting rounds. A placement passes the co-op areas, the ground, the inventory and the cash in
 * this order before the tower manager creates the tower. The actions at the end hold ids instead
 * of pointers and look their target up when they run.
 */
#include "simulation/core/InputManager.h"

#include <algorithm>

#include "models/towers/TowerModel.h"
#include "simulation/core/AnalyticsTrackerSimManager.h"
#include "simulation/core/InputAction.h"
#include "simulation/core/Simulation.h"
#include "simulation/core/TowerInventory.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(InputManager)

bool InputManager::MayBuildIn(int coopArea) const {
    // No list allows every area, while an empty list allows none.
    return !validCoopAreas || std::find(validCoopAreas->begin(), validCoopAreas->end(), coopArea) != validCoopAreas->end();
}

void InputManager::SetCursor(float x, float y, bool active, bool ignore) {
    cursorLocation = {x, y};
    cursorActive = active;
    ignoreCursor = ignore;
}

// ---- placing towers -------------------------------------------------------------------------------------------------------------

bool InputManager::CanPlaceTowerAt(Vector2 at, TowerModel& towerModel, bool& coopZonePlaceValid) const {
    // Set before the ground is tested: if it is true and the result is false, the ground refused.
    coopZonePlaceValid = Sim().map->CheckCoopPlacement(at, *this);
    return coopZonePlaceValid && Sim().map->CanPlace(at, towerModel);
}

bool InputManager::CreateTowerAt(Vector2 at, TowerModel& towerModel, bool isInstaTower) {
    bool coopZonePlaceValid;
    if (!CanPlaceTowerAt(at, towerModel, coopZonePlaceValid)) return false;
    const TowerInventory& inventory = Sim().GetTowerInventory(id);
    // Power towers skip this test, as the inventory does not limit them here.
    if (!towerModel.isPowerTower && !inventory.HasInventory(towerModel)) return false;

    Ref<TowerModel> definition(&towerModel);
    if (isInstaTower) {
        // The price is changed on a clone, because the model passed in belongs to the caller and
        // must keep its cost.
        definition = Clone(towerModel);
        definition->cost = 0;
    }
    if (Sim().GetCash(id) < inventory.GetTowerCost(*definition)) return false;
    Sim().towerManager->CreateTower(*definition, {at.x, at.y, Sim().map->GetTerainHeight(at)}, id, false, isInstaTower);
    if (isInstaTower) ++Sim().analyticsTrackerSimManager->AnalyticsTrackerById(id).sessionInfo.instaVezadosUsed;
    return true;
}

// ---- experience -----------------------------------------------------------------------------------------------------------------

// All of it counts for the player. His towers share it by what they cost, and towers of others take their part away.
void InputManager::DistributeXp(float amount) {
    xp.account += amount;
    const float spent = Sim().towerManager->GetTotalSpentOnTowers();
    // Also keeps the division below away from zero.
    if (spent <= 0) return;
    for (Tower& tower : Factory().Get<Tower>()) {
        if (tower.owner != id || tower.Definition().IsHero()) continue;
        // With 100 to share and 1000 spent, a tower worth 250 passes 25 on to TransformXp. What
        // skipped towers would get is not spread over the others.
        xp.AddTowerXp(tower.Definition().baseId, tower.TransformXp(tower.worth / spent * amount));
    }
    Sim().host.XpChanged();
}

void InputManager::BroadcastOnTowerOwnerReassigned() {
    OnTowerOwnerReassigned.Raise();
    // Listeners hear of it once; whoever wants the next one has to subscribe again.
    OnTowerOwnerReassigned.Clear();
}

// ---- actions --------------------------------------------------------------------------------------------------------------------

void SellTower::Run(Simulation& sim) {
    // The tower may be gone by the time the action runs; then nothing happens.
    if (Tower* tower = sim.factory.GetWithId<Tower>(towerId)) sim.towerManager->SellTower(*tower, inputId);
}

void StartRound::Run(Simulation& sim) { sim.map->spawner->StartRound(); }

}  // namespace simulation
