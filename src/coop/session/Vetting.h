#pragma once

#include "models/game/PlayerInfo.h"
#include "player/Forward.h"

namespace coop {

// With only what this game knows and can show. Every peer does it to every player, himself included, so all agree.
models::PlayerInfo Vetted(models::PlayerInfo player, const player::GameContext& context);

}  // namespace coop
