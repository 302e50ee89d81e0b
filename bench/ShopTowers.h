#pragma once

#include "bridge/VistaToSimulation.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "util/SeededRandom.h"

namespace bench {

// Of every family, wherever the rules let them stand; each as far up a main path and a side path as they let it go.
inline void BuildShopTowers(bridge::VistaToSimulation& bridge, int towers) {
    util::SeededRandom random(7);
    const models::GameModel& game = bridge.Model();
    for (int tries = 0, built = 0; built < towers && tries < 100 * towers; ++tries) {
        const util::Text id = game.towerSet[tries % game.towerSet.Length()]->towerId;
        const float x = random.NextFloat() * 280 - 140, y = random.NextFloat() * 200 - 100;
        const int before = bridge.GetActiveTowerCount();
        bridge.CreateTowerAt(x, y, *game.GetTower(id), false);
        if (bridge.GetActiveTowerCount() == before) continue;
        const int towerId = bridge.GetAllTowers().back()->id();
        for (int tier = 0; tier < 2 + built % 4; ++tier) bridge.UpgradeTower(towerId, built % 3);
        for (int tier = 0; tier < 2; ++tier) bridge.UpgradeTower(towerId, (built + 1) % 3);
        ++built;
    }
}

}  // namespace bench
