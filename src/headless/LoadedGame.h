#pragma once

#include <string>

#include "models/game/GameModel.h"

namespace headless {

// The game data of a file, for as long as matches are played with it.
class LoadedGame {
public:
    explicit LoadedGame(const std::string& file);  // throws PlayError
    LoadedGame(const LoadedGame&) = delete;
    ~LoadedGame();

    const models::GameModel& Data() const { return *game_; }

private:
    models::Ref<models::GameModel> game_;
};

}  // namespace headless
