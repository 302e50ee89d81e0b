#pragma once

#include <memory>
#include <string>

#include "host/TestHost.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerService.h"
#include "player/files/Disk.h"
#include "util/TemporaryFolder.h"

// One player's machine, in a folder that goes with it. For the tests of any layer from `player` up:
//
//     async::Loop loop({.virtualClock = true});
//     player::TestDevice device;                 // without a network; or device(host.Settings())
//     device.context.SetModel(model);
//     KavuPlayer& player = device.Start();
namespace player {

class TestDevice {
public:
    TestDevice() : TestDevice(services::ServicesSettings::Load("content/services.json")) {
        online.network.isOffline = true;
    }
    explicit TestDevice(services::ServicesSettings settings)
        : online(std::move(settings)),
          context(online, {Folders::Under(home.Path()), home.PathOf("content"), home.PathOf("www")}, 1) {
        context.SetModel(models::Make<models::GameModel>(""));
    }

    // A new service on the same files, as after a restart of the game.
    PlayerService& Restart() {
        service = nullptr;
        service = std::make_unique<PlayerService>(context);
        return *service;
    }
    // The player as the files and the cloud have him, which may be without a profile.
    KavuPlayer& Load(PlayerService::Token token = nullptr) {
        return *async::Loop::Current().Await(Restart().Load(std::move(token)));
    }
    // As the game's start-up does it.
    KavuPlayer& Start() {
        KavuPlayer& player = Load();
        if (!player.Data) player.Data = ProfileModel::ForNewPlayer();
        player.Data->Validate(context.Model());
        return player;
    }

    // Sets both clocks, by way of what the last run is said to have saved. Only for a device without a network.
    void SetClocks(std::string_view onlineTime, std::string_view offlineTime) {
        const auto ticksOf = [](std::string_view time) {
            return std::to_string(util::DateTime::Parse(time).value().ticks);
        };
        context.preferences.SetString(TXTimer::SAVED_ONLINE_TIME, ticksOf(onlineTime));
        context.preferences.SetString(TXTimer::SAVED_OFFLINE_TIME, ticksOf(offlineTime));
        async::Loop::Current().Await(context.timer.RefreshServerDateTime());
    }

    util::TemporaryFolder home;
    services::Context online;
    GameContext context;
    std::unique_ptr<PlayerService> service;
};

}  // namespace player
