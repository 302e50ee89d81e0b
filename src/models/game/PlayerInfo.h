#pragma once

#include <vector>

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {

// Names of skins by base tower id.
using SkinChoices = util::OrderedMap<util::Text, util::Text>;

// One player of a match, as the lobby knows him. Single player: number -1 and the hero, the rest empty.
struct PlayerInfo {
    int playerNumber = -1;  // the input id of everything that the player does
    util::Text displayName;
    int rank = 0;
    util::Text hero;
    std::vector<util::Text> requestedMods;
    int medalIndex = 0;
    int medalCount = 0;
    SkinChoices selectedTowerSkins;
};

}  // namespace models
