#include <gmock/gmock.h>

#include "app/game/Hotkeys.h"
#include "app/game/InGame.h"
#include "app/game/MatchRecipe.h"
#include "async/Loop.h"
#include "player/TestDevice.h"

namespace app {
namespace {

using testing::ElementsAre;

struct Recipe : testing::Test {
    Recipe() {
        player::ProfileModel& profile = device.Start().Profile();
        profile.acquiredKnowledge = {"SharpPins", "NestEgg"};
        profile.inGameSettings.doubleCash = true;
        device.context.choice.SetDifficulty("Hard");
    }
    std::vector<std::string> NamesFor(Text mode, const std::vector<models::PlayerInfo>& roster = {}) {
        device.context.choice.SetMode(mode);
        device.context.choice.SetCoopMode(!roster.empty());
        std::vector<std::string> names;
        for (const Text name : MatchRecipe(device.context, roster).activeMods) names.emplace_back(name);
        return names;
    }

    async::Loop loop{{.virtualClock = true}};
    player::TestDevice device;
};

TEST_F(Recipe, HalfCashActsLastAndClicksTakesNoHelp) {
    EXPECT_THAT(NamesFor("HalfCash"),
                ElementsAre("", "Hard", "DoubleStartingCash", "SharpPins", "NestEgg", "HalfCash"));
    EXPECT_THAT(NamesFor("Clicks"), ElementsAre("", "Hard", "Clicks"));
}

TEST_F(Recipe, CoopTakesTheKnowledgeOfTheRosterOnce) {
    const models::PlayerInfo first{.playerNumber = 1, .requestedMods = {"BigPots", "NestEgg"}};
    const models::PlayerInfo other{.playerNumber = 2, .requestedMods = {"NestEgg", "BigJars"}};
    EXPECT_THAT(NamesFor("Standard", {first}), ElementsAre("", "Hard", "Standard", "BigPots", "NestEgg"));
    EXPECT_THAT(NamesFor("Deflation", {first, other, other}),
                ElementsAre("", "Hard", "CoopDeflationCash3", "Deflation", "BigPots", "NestEgg", "BigJars"));
    EXPECT_EQ(FreeplaySeedOfLobby("AB"), 1 + 65 + 66);
    EXPECT_EQ(FreeplaySeedOfLobby("\U0001F600"), 1 + 0xD83D + 0xDE00);
}

TEST(Continue, CostsMoreEveryTwentyRounds) {
    const std::pair<int, int> prices[] = {{0, 100},  {20, 100}, {21, 200}, {40, 200}, {41, 300},
                                          {61, 400}, {80, 400}, {81, 500}, {300, 500}};
    for (const auto& [round, price] : prices) EXPECT_EQ(InGame::GetContinueCost(round), price) << round;
}

TEST(Hotkeys, EveryKeyHasACodeOfItsOwn) {
    for (int index = 1; index < engine::kKeyCount; ++index) {
        const auto key = static_cast<engine::Key>(index);
        EXPECT_EQ(KeyOfCode(CodeOfKey(key)), key) << engine::KeyName(key);
    }
}

}  // namespace
}  // namespace app
