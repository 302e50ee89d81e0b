/*
 * Turns a configuration into the two things that players are built on: the filled-in PlayerOptions
 * and the client of the services. OptionsFrom settles the defaults first, then the constructor
 * creates the client and logs which addresses it will use.
 */
#include "player/cloud/PlayerServiceComponent.h"

#include "player/GameContext.h"
#include "player/files/Container.h"
#include "services/Api.h"
#include "services/Logger.h"

namespace player {
namespace {

PlayerOptions OptionsFrom(const PlayerServiceConfiguration& configuration, const GameContext& context) {
    std::shared_ptr<PasswordGenerator> passwords = configuration.PasswordGeneratorForPlayerSaves;
    if (!passwords) passwords = PlayerSavePasswordGenerator(context.online.settings);
    // The version is only ever lowered: with 3 as the latest, a configured 255 leaves 3, while 2
    // makes it 2. A generator that came with the configuration is itself changed, as the pointer
    // is shared.
    if (configuration.PasswordVersionForPlayerSaves < passwords->LatestVersion())
        passwords->SetLatestVersion(configuration.PasswordVersionForPlayerSaves);
    const std::string& root = configuration.PlayerDataRootPath;
    return {
        .PlayerDataFileName = configuration.PlayerSaveFileName,
        .AutoCheckPlaySessionPeriodSeconds = configuration.AutoCheckPlaySessionPeriodSeconds,
        .AutoSyncPeriodSeconds = configuration.AutoSyncPeriodSeconds,
        .PasswordGeneratorForPlayerSaves = passwords,
        .PlayerDataRootPath = root.empty() ? context.paths.folders.data : root,
        .PlayerDataSaveStrategy = configuration.PlayerDataSaveStrategy,
    };
}

}  // namespace

PlayerServiceComponent::PlayerServiceComponent(GameContext& context, const PlayerServiceConfiguration& configuration)
    : Options(OptionsFrom(configuration, context)), logger_(std::make_unique<services::MultiLevelLogger>()) {
    const services::ApiOptions apiOptions{configuration.TimeoutSeconds, configuration.copySessionIDToAPI};
    zelk_ = std::make_unique<services::Api>(context.online, configuration.Environment, apiOptions);
    logger_->Log(services::LogLevel::INFO, "Zelk - initialising Player Service v{}, connecting to {} and {}",
                 services::Api::VERSION, zelk_->ApiUrl(), zelk_->CdnUrl());
}

// Defined here because the header only declares MultiLevelLogger, and a unique_ptr needs the whole
// type to delete it.
PlayerServiceComponent::~PlayerServiceComponent() = default;

}  // namespace player
