#pragma once

#include <string>
#include <vector>

#include "async/Living.h"
#include "player/MatchChoice.h"
#include "player/PlayerEvents.h"
#include "player/ServerTime.h"
#include "player/events/CollectionEventDataHelper.h"
#include "player/files/Folders.h"
#include "player/files/Preferences.h"
#include "player/profile/MapInfo.h"
#include "player/settings/RemoteSettings.h"
#include "player/texts/FontLocalization.h"
#include "player/texts/LocalizationManager.h"
#include "player/texts/ProfanityFilter.h"
#include "util/MatchRandom.h"
#include "util/Ref.h"

namespace player {

// What one running game has once, and everything above may read. The program owns it and hands it down; a test has one
// for each device. It outlives all that it was handed to, and a restart of the game.
class GameContext {
public:
    struct Paths {
        Folders folders;        // what the game writes
        std::string content;    // the files of `content/` as they came with the game
        std::string documents;  // the built-in copy of what a host serves
    };

    GameContext(services::Context& online, Paths paths, int seed);
    ~GameContext();
    GameContext(const GameContext&) = delete;
    GameContext& operator=(const GameContext&) = delete;

    const models::GameModel& Model() const;  // throws std::logic_error until there is one
    void SetModel(util::Ref<models::GameModel> model);
    bool HasModel() const { return bool(model_); }
    ProfileModel& Profile() const;  // the current player's, for this moment: keep no reference
    const std::string& GameVersion() const;

    services::Context& online;
    const Paths paths;
    Preferences preferences;
    util::MatchRandom random;  // for all that needs no seed of its own, outside the simulation
    LocalizationManager texts{*this};
    FontLocalization fonts{*this};
    ProfanityFilter profanity{*this};
    RemoteSettings sku{*this};
    TXTimer timer{*this};
    TimeUtil time{*this};

    std::vector<MapListing> maps;     // filled by whoever loads the map set
    std::string gameDataHash;         // of maps and rules too: peers must have the same
    std::string deviceSpec = "high";  // the quality at which this machine draws
    MatchChoice choice;
    async::Weak<KavuPlayer> player;  // set by the PlayerService while one is loaded
    PlayerEvents events;
    CollectionEventDataHelper collection{*this};

private:
    util::Ref<models::GameModel> model_;
};

}  // namespace player
