#pragma once

#include <vector>

#include "app/Names.h"

namespace models {
class TowerModel;
class UpgradeModel;
}  // namespace models

namespace app {

// An upgrade, and what the tower is with it.
struct UpgradeStep {
    models::UpgradeModel& upgrade;
    const models::TowerModel& form;
};

// What that form offers next on the path; null for nothing.
models::UpgradeModel* NextOnPath(const models::GameModel& game, const models::TowerModel& form, int path);
std::vector<UpgradeStep> StepsOfPath(const models::GameModel& game, Text towerId, int path);  // from the first tier on

// What the shop and the towers' screen point out: the player can unlock it, and has not looked at it. Null is none.
bool IsNewToUnlock(Text towerId, const models::UpgradeModel* next);

}  // namespace app
