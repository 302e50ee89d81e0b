#pragma once

#include "util/Text.h"

// The names that the headers of this layer mention without needing their content.
namespace json {
class Fields;
}
namespace models {
class GameModel;
class TowerModel;
}  // namespace models
namespace services {
class Api;
class Context;
}  // namespace services

namespace player {

using util::Text;

class DailyChallengeModel;
class GameContext;
class KavuPlayer;
class LootSet;
class ProfileModel;
struct MapSaveDataModel;
struct ServerEvent;
struct SkuSettings;

}  // namespace player
