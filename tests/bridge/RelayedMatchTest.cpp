// Real sessions over the real relay, with a proxy between that goes wrong.
#include <gmock/gmock.h>

#include "TestGame.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/Table.h"
#include "util/CapturedLog.h"

namespace bridge {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Fault = coop::FaultyProxy::Fault;
using Networked = NetworkedVistaToSimulation;

struct RelayedMatch : testing::Test, coop::Table {
    void TearDown() override {
        EXPECT_THAT(disagreements, IsEmpty());
        EXPECT_GT(comparisons, 10);
        EXPECT_EQ(log.CountOf("is dropped") + log.CountOf("may not send"), 0);
        EXPECT_EQ(log.CountOf("out of sync"), 0);
    }

    void Load(int player) {
        const Ref<GameModel> game = TestGame();
        game->cash = 100'000;
        game->startingHealth = game->maxHealth = 1'000'000;
        auto& peer = peers[player] =
            std::make_unique<Networked>(*game, Networked::kSeed, TestSetup(), *P(player).session);
        peer->DistributeInventoryForPlayers();
        peer->ApplyExtraNotInSimModelSettings();
        P(player)->SetNvts(*peer);
        P(player).afterUpdate.Add([this, &peer = *peer] { RunFrame(peer); });
    }
    void Begin(int count) {
        Start(count);
        for (int player = 1; player <= count; ++player) Load(player);
        loop.RunFor(21);  // the watchdogs have settled
    }

    void RunFrame(Networked& peer) {
        peer.Update(1.0f / 60);
        const int before = peer.GetTime();
        peer.Simulate();
        if (peer.GetTime() == before || peer.GetTime() % 20 != 0) return;
        const std::uint64_t own = peer.Fingerprint();
        const auto [first, isNew] = fingerprints.emplace(peer.GetTime(), own);
        comparisons += !isNew;
        if (first->second != own) disagreements.push_back(peer.GetTime());
    }
    void ExpectToGoOn(std::initializer_list<int> players) {
        const int goal = peers[*players.begin()]->GetTime() + 300;
        for (const int player : players) {
            EXPECT_TRUE(loop.RunUntil([&] { return peers[player]->GetTime() >= goal; })) << player;
            EXPECT_EQ(P(player).Roster(), std::vector(players));
            EXPECT_EQ(peers[player]->Peers().Count(), std::ssize(players));
            EXPECT_TRUE(peers[player]->IsPlayerInGame());
        }
    }

    CapturedLog log;
    std::map<int, std::unique_ptr<Networked>> peers;
    std::map<int, std::uint64_t> fingerprints;
    std::vector<int> disagreements;
    int comparisons = 0;
};

TEST_F(RelayedMatch, TwoBuildAndOneComesBackAtTheLastMoment) {
    Begin(2);
    RandomPlayer hand(1);
    for (int frame = 0; frame < 600; ++frame, loop.RunFrame()) hand.Act(*peers[1 + frame % 2]);
    int longPauses = 0;
    P(1)->LongPauseEvent.Add([&](int culprit, TimeSpan) { longPauses += culprit == 2; });
    proxy.Set(2, Fault::Down);
    loop.RunFor(27.5);
    proxy.Set(2, Fault::None);
    ExpectToGoOn({1, 2});
    EXPECT_GT(longPauses, 10);
    EXPECT_THAT(P(2).events, ElementsAre("reconnected"));
}

TEST_F(RelayedMatch, ASilentConnectionIsReplacedOnce) {
    Begin(2);
    proxy.Set(1, Fault::Swallow);
    loop.RunFor(40);
    ExpectToGoOn({1, 2});
    EXPECT_THAT(P(1).events, ElementsAre("reconnected"));
}

// RELAYED_STEPS=100000 makes it the long run.
TEST_F(RelayedMatch, FourActAtRandomWhileTheirConnectionsFail) {
    const int total = std::getenv("RELAYED_STEPS") ? std::atoi(std::getenv("RELAYED_STEPS")) : 4000;
    // So much trouble would earn everybody his third strike before long.
    for (int player = 1; player <= 4; ++player)
        NewPlayer().context.sku.Use(
            R"({"settings": {"coop": {"kickingSettings": {"disconnectThresholdStrikes": 999}}}})");
    Begin(4);
    proxy.halvesFrames = true;
    RandomPlayer hand(2);
    for (int frame = 1, step = 0, idle = 0; step < total; ++frame, loop.RunFrame()) {
        idle = std::exchange(step, peers[1]->GetTime()) == peers[1]->GetTime() ? idle + 1 : 0;
        ASSERT_LT(idle, 60 * 40) << "the match stands still at step " << step;
        const int player = 1 + hand.Below(4);
        if (hand.Below(8) == 0) hand.Act(*peers[player]);
        if (hand.Below(300) == 0) proxy.Cut(player);
        if (frame % 1000 == 0) proxy.Set(player, Fault::Delay);
        for (int other = 1; other <= 4 && frame % 1000 == 25; ++other) proxy.Set(other, Fault::None);
    }
    for (int player = 1; player <= 4; ++player) proxy.Set(player, Fault::None);
    ExpectToGoOn({1, 2, 3, 4});
}

TEST_F(RelayedMatch, AFrozenHostIsPausedForRemovedAndSucceeded) {
    Begin(3);
    std::string pauses;
    P(3)->ShortPauseEvent.Add([&](int, TimeSpan) { pauses += 's'; });
    P(3)->LongPauseEvent.Add([&](int, TimeSpan) { pauses += 'L'; });
    P(3)->ResumeEvent.Add([&] { pauses += '.'; });
    P(1).isFrozen = true;
    loop.RunFor(35);
    EXPECT_EQ(pauses, std::string(5, 's') + std::string(20, 'L') + '.');
    ExpectToGoOn({2, 3});
    EXPECT_TRUE(P(3)->IsAuthority(2));
    EXPECT_THAT(P(3)->StatBarText(), testing::HasSubstr("\np1! "));

    P(1).isFrozen = false;
    loop.Await(P(1)->WaitTillDisposed());
    EXPECT_THAT(P(1).events, ElementsAre("struckOut"));
}

TEST_F(RelayedMatch, NobodyWaitsForOneWhoHasLeft) {
    Begin(3);
    bool isPaused = false;
    P(1)->ShortPauseEvent.Add([&](int, TimeSpan) { isPaused = true; });
    P(1)->ResumeEvent.Add([&] { isPaused = false; });
    P(3).isFrozen = true;
    ASSERT_TRUE(loop.RunUntil([&] { return isPaused; }));
    P(3)->Dispose();
    EXPECT_TRUE(loop.RunUntil([&] { return !isPaused; }, 1));
    ExpectToGoOn({1, 2});
}

struct LeavingWhileLoading : RelayedMatch, testing::WithParamInterface<int> {};

TEST_P(LeavingWhileLoading, TheOthersPlayTheSameMatch) {
    const int leaver = GetParam(), quick = leaver == 1 ? 2 : 1;
    Start(3);
    Load(quick);
    loop.RunFor(1);
    P(leaver)->Dispose();
    loop.RunFor(1);
    Load(3);
    ExpectToGoOn({quick, 3});
}
INSTANTIATE_TEST_SUITE_P(HostOrGuest, LeavingWhileLoading, testing::Values(1, 2));

}  // namespace
}  // namespace bridge
