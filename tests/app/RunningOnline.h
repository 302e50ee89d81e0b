#pragma once

#include "app/RunningGame.h"

namespace app {

// The same with a host, which is within reach once the game has started.
struct RunningOnline : RunningGame {
    void SetUp() override {
        online.settings.UseHost(host.Url());
        RunningGame::SetUp();
        online.network.isOffline = false;
    }

    void LogIn(const std::string& email) {
        player::KavuPlayer& player = CurrentPlayer();
        player.LoadZelkAccount(host::LogIn(*player.Zelk, email));
    }

    host::TestHost host{{.startDate = kPlainDate}};
};

}  // namespace app
