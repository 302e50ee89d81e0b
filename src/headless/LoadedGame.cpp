#include "headless/LoadedGame.h"

#include <fmt/core.h>

#include "headless/MatchScript.h"
#include "loader/GameModelLoader.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"

namespace headless {

LoadedGame::LoadedGame(const std::string& file) {
    try {
        game_ = loader::GameModelLoader(file).Load();
    } catch (const loader::GameDataError& error) { throw PlayError(fmt::format("{}: {}", file, error.what())); }
    if (!game_) throw PlayError(fmt::format("{} has no root", file));
}

// A shot that is saved with the match refers to itself, and so would never be freed.
LoadedGame::~LoadedGame() {
    for (models::SavedProjectileModel& saved : game_->GetDescendants<models::SavedProjectileModel>())
        saved.projectileModel = nullptr;
}

}  // namespace headless
