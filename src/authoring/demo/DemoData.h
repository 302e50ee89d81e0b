#pragma once

#include "models/core/Collections.h"

namespace models {
class FreeplayQuorbGroupModel;
class GameModel;
class MapModel;
class QuorbModel;
class RoundSetModel;
class TowerModel;
class UpgradeModel;
}  // namespace models

// The first small game, one table a file. All numbers were found by playing it.
namespace authoring {

using namespace models;

Array<QuorbModel> DemoUnits();

Ref<RoundSetModel> DemoRounds();
Array<FreeplayQuorbGroupModel> DemoFreeplayGroups();

Ref<MapModel> BuildTownCentre();

// Adds every form of every tower, the upgrades between them, and the shop's entries.
void AddDemoTowers(GameModel& game);

// Adds the difficulties, the modes and the modifier bundles that they switch on.
void AddDemoModes(GameModel& game);

}  // namespace authoring
