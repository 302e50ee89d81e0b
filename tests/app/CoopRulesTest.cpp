#include <gtest/gtest.h>

#include <set>

#include "app/lobby/CalloutManager.h"
#include "app/lobby/CoopPlayerSliderPanel.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"

namespace app {
namespace {

using enum PlayerCalloutTypes;
using Record = simulation::AnalyticsGameSessionInfo;

TEST(CashGift, IsAFifthButAtLeastAHundredOrAll) {
    const std::pair<double, double> cases[] = {{0, 0}, {57.5, 57.5}, {300, 100}, {500, 100}, {1234, 246}};
    for (const auto& [cash, gift] : cases) EXPECT_EQ(GetCashTransferAmount(cash), gift) << cash;
}

struct Awards : testing::Test {
    PlayerCalloutTypes Of(int player, const char* difficulty = "Hard", int seed = 1) const {
        const Record* records[] = {&first, &second};
        return CalloutManager(records, difficulty, seed).GetCalloutForPlayer(player).callout;
    }
    // Over many seeds.
    std::set<PlayerCalloutTypes> AllOf(int player) const {
        std::set<PlayerCalloutTypes> awards;
        for (int seed = 0; seed < 50; ++seed) awards.insert(Of(player, "Hard", seed));
        return awards;
    }

    Record first{.playerId = 1}, second{.playerId = 2};
};

TEST_F(Awards, NeedTheMinimumAndAClearLead) {
    const struct {
        int first, second;
        PlayerCalloutTypes award;
    } cases[] = {{30, 25, BuildMaster},
                 {30, 26, ParticipantAward},
                 {30, 30, ParticipantAward},
                 {10, 0, BuildMaster},
                 {9, 0, ParticipantAward}};
    for (const auto& towers : cases) {
        first.towersPlaced.resize(towers.first);
        second.towersPlaced.resize(towers.second);
        EXPECT_EQ(Of(1), towers.award) << towers.first << " against " << towers.second;
    }
}

TEST_F(Awards, SomeAreNotGivenOnEasy) {
    first.ecoEarned = 20000;
    EXPECT_EQ(Of(1, "Medium"), VezadoFinancier);
    EXPECT_EQ(Of(1, "Easy"), ParticipantAward);
}

TEST_F(Awards, TheLightestOfSeveralIsNeverDrawn) {
    first.leadPopped = first.camosPopped = 2000;
    first.instaVezadosUsed = 10;
    EXPECT_EQ(AllOf(1), (std::set{InstaWinner, MetalMuncher}));
}

TEST_F(Awards, ALowOneIsTheOtherSideOfOneThatWasGiven) {
    first.quorbsPopped = 9000;
    second.quorbsPopped = 100;
    EXPECT_EQ(AllOf(2), (std::set{PopPacifist, ParticipantAward}));
    first.towersPlaced.resize(20);  // now he gets this one, and the second has built nothing
    EXPECT_EQ(AllOf(2), (std::set{ParticipantAward}));
}

}  // namespace
}  // namespace app
