#include "simulation/towers/TowerManager.h"

#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/core/Simulation.h"
#include "simulation/core/TowerInventory.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"

namespace simulation {

SIMULATION_CLASS(TowerManager)

Tower& TowerManager::CreateTower(TowerModel& definition, Vector3 position, int inputIndex, bool isFromSave, bool isInstaTower) {
    TowerInventory& inventory = Sim().GetTowerInventory(inputIndex);
    float cost = 0;
    if (!isFromSave && !isInstaTower) {
        cost = GetTowerCost(definition, position, inventory);
        Sim().RemoveCash(cost, CashType::Normal, inputIndex, CashSource::TowerBrought);
    }
    Entity& entity = Factory().Create<Entity>();
    entity.AddBehaviorFromModel(*Make<TransformModel>("", [&](TransformModel& m) { m.position = position; }));
    auto& tower = static_cast<Tower&>(*entity.AddBehaviorFromModel(definition, true));
    tower.owner = inputIndex;
    tower.worth += cost;
    if (!definition.isSubTower && !definition.isPowerTower) inventory.CreatedTower(definition);
    OnTowerCreated.Raise(tower, definition, cost, isFromSave);
    Sim().map->OnTowerCreated(tower);
    return tower;
}

void TowerManager::SellTower(Tower& tower, int inputIndex) {
    if (tower.owner != inputIndex) return;
    const float amount = tower.worth * Sim().model->sellMultiplier;
    Sim().AddCash(amount, CashType::Normal, inputIndex, CashSource::TowerSold);
    OnTowerSold.Raise(tower, amount);
    DestroyTower(tower, inputIndex);
}

void TowerManager::DestroyTower(Tower& tower, int inputIndex) {
    if (tower.IsDestroyed()) return;
    const TowerModel& definition = tower.Definition();
    if (!definition.isSubTower && !definition.isPowerTower) Sim().GetTowerInventory(inputIndex).DestroyedTower(definition);
    OnTowerDestroyed.Raise(tower);
    tower.entity->Destroy();
    OnPostTowerDestroyed.Raise(tower);
}

float TowerManager::GetTowerCost(const TowerModel& definition, Vector3, TowerInventory& inventory) {
    if (inventory.GetFreeTower(definition, true)) return 0;
    float multiplier = 0, subtraction = 0;
    inventory.GetTowerDiscount(definition, multiplier, subtraction, true);
    return TowerInventory::DiscountedCost(definition.cost, multiplier, subtraction);
}

float TowerManager::GetTotalSpentOnTowers() {
    float spent = 0;
    for (const Tower& tower : Factory().Get<Tower>()) if (!tower.Definition().IsHero()) spent += tower.worth;
    return spent;
}

}  // namespace simulation
