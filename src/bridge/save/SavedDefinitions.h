#pragma once

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {
class GameModel;
class Model;
class ProjectileModel;
class TowerModel;
}  // namespace models
namespace player {
struct ProjectileSaveDataModel;
struct TowerSaveDataModel;
}  // namespace player

namespace bridge {

// Finds in the game data what a saved match names. Null for what it no longer has. Some of these searches go through
// all definitions, so each is made once.
class SavedDefinitions {
public:
    explicit SavedDefinitions(const models::GameModel& game) : game_(game) {}

    // A true temple begins as a temple: it has to receive both of its sacrifices in their turn.
    static bool IsTrueTemple(const player::TowerSaveDataModel& tower);
    models::TowerModel* Of(const player::TowerSaveDataModel& tower);
    // As its tower has it: another form of the tower may give the same name to a lesser one.
    models::ProjectileModel* Of(const player::ProjectileSaveDataModel& shot, const models::TowerModel* shooter);

    // Whether something of this definition could have looked like that. A record never names any other asset.
    bool HasAsset(const models::Model& definition, std::string_view asset) const;

private:
    const models::GameModel& game_;
    util::OrderedMap<std::string, models::TowerModel*> towers_;
    util::OrderedMap<std::string, models::ProjectileModel*> shots_;
};

}  // namespace bridge
