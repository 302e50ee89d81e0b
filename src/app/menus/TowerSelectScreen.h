#pragma once

namespace app {

// Opens the screen of the towers, set by set, at that tab.
void ReturnToTowerSelect(int towerSet);

}  // namespace app
