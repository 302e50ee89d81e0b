#pragma once

#include <memory>
#include <string>

#include "async/Living.h"
#include "player/Forward.h"
#include "player/cloud/PlayerOptions.h"
#include "services/Settings.h"

namespace services {
class MultiLevelLogger;
}

namespace player {

// The application's ids and its signing constant are not here, but in the services' settings.
struct PlayerServiceConfiguration {
    std::string PlayerSaveFileName = "Profile.Save";
    int AutoCheckPlaySessionPeriodSeconds = 30;
    int AutoSyncPeriodSeconds = 600;
    int TimeoutSeconds = 10;
    services::Environments Environment = services::Environments::STAGING;
    bool copySessionIDToAPI = true;
    std::shared_ptr<PasswordGenerator> PasswordGeneratorForPlayerSaves;  // none for PlayerSavePasswordGenerator
    int PasswordVersionForPlayerSaves = 255;                             // the highest that is written
    std::string PlayerDataRootPath;                                      // empty for the game's data folder
    SaveStrategy PlayerDataSaveStrategy = SaveStrategy::ReplaceOnDispose;
};

// Makes of a configuration what players need: the client of the services, and their options.
class PlayerServiceComponent : public async::Living {
public:
    PlayerServiceComponent(GameContext& context, const PlayerServiceConfiguration& configuration);
    ~PlayerServiceComponent() override;

    services::Api& Zelk() const { return *zelk_; }
    services::MultiLevelLogger& Logger() const { return *logger_; }

    const PlayerOptions Options;

private:
    std::unique_ptr<services::MultiLevelLogger> logger_;
    std::unique_ptr<services::Api> zelk_;
};

}  // namespace player
