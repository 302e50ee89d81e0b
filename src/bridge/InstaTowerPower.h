#pragma once

#include "util/Ref.h"
#include "util/Text.h"

namespace models {
class GameModel;
class PowerModel;
class TowerModel;
}  // namespace models

namespace bridge {

// The game data has no power for a ready-made tower: whoever needs one makes it.
util::Ref<models::PowerModel> MakeInstaTowerPower(util::Text name, const models::GameModel& game,
                                                  models::TowerModel& tower);

}  // namespace bridge
