/*
 * Wraps a given tower in a power of quantity one: first comes a behavior that holds the tower and
 * the base tower found through its baseId, then the power that carries this behavior, the icon and
 * the tower.
 */
#include "bridge/InstaTowerPower.h"

#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"

namespace bridge {

using namespace models;

Ref<PowerModel> MakeInstaTowerPower(Text name, const GameModel& game, TowerModel& tower) {
    const auto insta = Make<powers::InstaTowerModel>(tower.baseId, [&](powers::InstaTowerModel& m) {
        m.towerModel = &tower;
        m.baseTowerModel = game.GetTowerFromId(tower.baseId);
    });
    return Make<PowerModel>(name, [&](PowerModel& m) {
        m.quantity = 1;
        m.canBeActivatedBetweenRounds = true;
        m.icon = tower.instaIcon;
        m.behaviors = {Ref<PowerBehaviorModel>(insta)};
        m.tower = &tower;
    });
}

}  // namespace bridge
