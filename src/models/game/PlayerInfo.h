#pragma once

#include <vector>

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {

// Names of skins by base tower id.
using SkinChoices = util::OrderedMap<util::Text, util::Text>;

// The number of somebody who plays alone. In co-op they count from 1.
inline constexpr int kSinglePlayer = -1;

// One player of a match, as the lobby knows him. Of somebody who plays alone it has only the number and the hero.
struct PlayerInfo {
    int playerNumber = kSinglePlayer;  // the input id of everything that the player does
    util::Text displayName;
    int rank = 0;
    util::Text hero;
    std::vector<util::Text> requestedMods;
    int medalIndex = 0;
    int medalCount = 0;
    SkinChoices selectedTowerSkins;
};

}  // namespace models
