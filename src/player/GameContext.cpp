/*
 * Sets up the state that one running game shares, and hands out its game data, profile and
 * version.
 */
#include "player/GameContext.h"

#include "models/game/GameModel.h"
#include "player/KavuPlayer.h"
#include "services/Context.h"

namespace player {

// The argument is moved into the member, so preferences reads this->paths, which is declared
// earlier and therefore already filled.
GameContext::GameContext(services::Context& online, Paths paths, int seed)
    : online(online),
      paths(std::move(paths)),
      preferences(this->paths.folders.data + "/preferences.json"),
      random(seed) {}

GameContext::~GameContext() = default;

const models::GameModel& GameContext::Model() const {
    if (!model_) throw std::logic_error("the game data is not loaded yet");
    return *model_;
}

void GameContext::SetModel(util::Ref<models::GameModel> model) { model_ = std::move(model); }

ProfileModel& GameContext::Profile() const { return player->Profile(); }

const std::string& GameContext::GameVersion() const { return online.application.version; }

}  // namespace player
