#pragma once

#include <gtest/gtest.h>

#include "app/boot/ResourceLoader.h"
#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Stage.h"
#include "engine/script/Player.h"
#include "host/TestHost.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Context.h"
#include "util/TemporaryFolder.h"

namespace app {

// The whole game in the test's process, without a network, at its main menu. For what a script cannot set up or see.
struct RunningGame : testing::Test {
    static constexpr std::int64_t kPlainDate = 1'900'000'000'000;  // 2030-03-17, without a festival

    explicit RunningGame(std::int64_t date = kPlainDate) : loop({.virtualClock = true, .startDate = date}) {}
    void SetUp() override;
    void TearDown() override;

    void Start();  // the two halves of SetUp
    void PassTitle();
    void Play(std::string_view lines);  // of a script; the first that fails fails the test
    // Ends when the loading screen has gone.
    void Launch(Text mode = "Standard", Text map = "TownCentre", bool loadSaved = false);
    void EnterHomeScreen();  // as after a match
    int TicksIn(int frames);

    util::TemporaryFolder home;
    const ResourceLoader resources{ASSET_FOLDER, home.PathOf("data"), home.PathOf("cache")};
    const engine::Assets assets{ASSET_FOLDER};
    const std::string files = assets.Folder() + "/" + std::string(engine::kCopiesFolder);
    async::Loop loop;
    services::Context online{services::ServicesSettings::Load("content/services.json"), {.version = VEZADO_VERSION}};
    player::GameContext context{online, {player::Folders::Under(home.Path()), files, ASSET_FOLDER "/../www"}, 1};
    engine::NullDevice device;
    std::optional<engine::Stage> stage;
    std::optional<engine::script::Player> person;
};

}  // namespace app
