#pragma once

#include "models/game/PlayerInfo.h"
#include "player/Forward.h"

namespace coop {

// Takes out of a player's introduction what this game does not know, such as skins, and cuts a name that is too long.
// Every game does it with every player, its own too, so all have the same.
models::PlayerInfo Vetted(models::PlayerInfo player, const player::GameContext& context);

}  // namespace coop
