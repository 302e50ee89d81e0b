#pragma once

#include <string_view>
#include <vector>

#include "models/game/GameModel.h"
#include "models/game/PlayerInfo.h"
#include "player/Forward.h"

namespace app {

// From the player's choices to the game data of one match.
struct MatchRecipe {
    // `roster` is that of a co-op lobby, else empty.
    MatchRecipe(const player::GameContext& context, const std::vector<models::PlayerInfo>& roster);

    // All but the seed of the free-play rounds, which is for the caller to give.
    util::Ref<models::GameModel> CreateModel(const player::GameContext& context, models::MapModel& map) const;

    std::vector<util::Text> activeMods;  // in the order in which they act
    models::MatchRules rules;
};

int FreeplaySeedOfLobby(std::string_view lobbyId);  // the same on every peer

}  // namespace app
