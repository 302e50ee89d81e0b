#include <gmock/gmock.h>

#include "app/menus/MapPages.h"
#include "app/menus/RatePrompts.h"
#include "async/Loop.h"
#include "player/TestDevice.h"

namespace app {
namespace {

TEST(MapPages, TurnThroughEveryPageOfEveryGroup) {
    MapPages pages{.mapCounts = {4, 13, 0, 7}};
    EXPECT_EQ(pages.Total(), 1 + 3 + 0 + 2);

    const std::vector<std::pair<int, int>> round = {{0, 0}, {1, 0}, {1, 1}, {1, 2}, {2, 0}, {3, 0}, {3, 1}};
    for (const auto& place : round) {
        EXPECT_EQ(std::pair(pages.selectedMapDifficultyIndex, pages.startingIndex), place);
        pages.Next();
    }
    for (auto place = round.rbegin(); place != round.rend(); ++place) {
        pages.Previous();
        EXPECT_EQ(std::pair(pages.selectedMapDifficultyIndex, pages.startingIndex), *place);
    }

    for (const int lit : {1, 2, 3, 1}) {
        pages.ShowGroup(1);
        EXPECT_EQ(pages.Current(), lit);
    }
}

class RatePromptsTest : public testing::Test {
protected:
    using Prompt = RatePrompts::Prompt;

    // What an entry into the home screen asks after so many wins.
    Prompt Visit(int wins, std::string_view version) {
        player.Profile().completedGame = wins;
        RatePrompts prompts(player, version);
        prompts.ArmIfVersionChanged();
        return prompts.Due();
    }

    async::Loop loop{{.virtualClock = true}};
    player::TestDevice device;
    player::KavuPlayer& player = device.Start();
};

TEST_F(RatePromptsTest, AcceptingTheFirstEndsAll) {
    EXPECT_EQ(Visit(2, "4.0"), Prompt::none);
    EXPECT_EQ(Visit(3, "4.0"), Prompt::first);
    RatePrompts(player, "4.0").Accept(Prompt::first);
    for (const int wins : {3, 4, 7}) EXPECT_EQ(Visit(wins, "4.1"), Prompt::none) << wins;
}

TEST_F(RatePromptsTest, ANewVersionAsksEveryThirdWinUntilItIsDeclined) {
    player.SeenEvent(RatePrompts::kFirstEvent);
    for (const char* same : {"4.0", "04.00", "soon", ""}) {
        Visit(1, same);
        EXPECT_EQ(Visit(4, same), Prompt::none) << same;
    }
    for (int wins = 5; wins <= 11; ++wins) {
        EXPECT_EQ(Visit(wins, "4.1"), wins == 8 || wins == 11 ? Prompt::afterUpdate : Prompt::none) << wins;
    }
    RatePrompts(player, "4.1").Disarm();
    EXPECT_EQ(Visit(14, "4.1"), Prompt::none);
    EXPECT_EQ(Visit(14, "4.2"), Prompt::none);
    EXPECT_EQ(Visit(17, "4.2"), Prompt::afterUpdate);
}

}  // namespace
}  // namespace app
