// Real sessions over the real relay, with a proxy between that goes wrong.
#include "RelayedMatch.h"
#include "simulation/match/Simulation.h"
#include "util/Environment.h"

namespace bridge {
namespace {

using testing::ElementsAre;
using Fault = coop::FaultyProxy::Fault;

TEST_F(RelayedMatch, TwoBuildAndOneComesBackAtTheLastMoment) {
    Begin(2);
    RandomPlayer hand(1);
    // Even frames go to player 1 and odd ones to player 2, so both send actions up to the moment
    // of the outage.
    for (int frame = 0; frame < 600; ++frame, loop.RunFrame()) hand.Act(*peers[1 + frame % 2]);
    int longPauses = 0;
    P(1)->LongPauseEvent.Add([&](int culprit, TimeSpan) { longPauses += culprit == 2; });
    proxy.Set(2, Fault::Down);
    // Long enough for more than ten long pauses, yet short enough that player 2 keeps his place.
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
    // ElementsAre demands exactly one event, so a second replacement of the same connection would
    // fail here.
    EXPECT_THAT(P(1).events, ElementsAre("reconnected"));
}

// Cuts its victims' connections at any time, and does something longer to one of them now and then. Nothing lasts so
// long that a player may be given up.
struct Troublemaker {
    // Alternates between a spell of trouble and a spell of calm, with framesLeft counting down
    // either. Both start at 0, so the first call picks a trouble at once. When a trouble ends, its
    // victim is set back to Fault::None and 300 or more calm frames follow.
    void RunFrame() {
        struct Trouble {
            Fault fault;
            int leastFrames, mostFrames;
        };
        // Delay and Down stand here twice, so that they are drawn more often than the two silent
        // faults.
        constexpr Trouble kTroubles[] = {{Fault::Delay, 5, 50},      {Fault::Delay, 5, 50},
                                         {Fault::Down, 30, 300},     {Fault::Down, 30, 1500},
                                         {Fault::Swallow, 900, 900}, {Fault::SwallowPings, 900, 900}};
        const int player = victims[hand.Below(std::ssize(victims))];
        // The current victim is spared, since his connection is already in trouble.
        if (hand.Below(600) == 0 && player != victim) proxy.Cut(player);
        if (--framesLeft > 0) return;
        if (victim != 0) {
            proxy.Set(std::exchange(victim, 0), Fault::None);
            framesLeft = 300 + hand.Below(2000);
            return;
        }
        const Trouble& trouble = kTroubles[hand.Below(std::ssize(kTroubles))];
        proxy.Set(victim = player, trouble.fault);
        // The 1 makes the upper bound reachable: for {30, 300} it is 30 + Below(271), thus 30 to
        // 300, and for {900, 900} it is 900 + Below(1), thus 900.
        framesLeft = trouble.leastFrames + hand.Below(trouble.mostFrames - trouble.leastFrames + 1);
        LogInformation(fmt::format("Frame {}: fault {} for player {}, {} frames long", async::FrameCount(),
                                   int(trouble.fault), victim, framesLeft));
    }

    coop::FaultyProxy& proxy;
    // Shared with the test and the other Troublemaker. Each draw shifts all later ones, so a draw
    // added, removed or moved changes what a given seed plays.
    RandomPlayer& hand;
    std::vector<int> victims;
    int victim = 0, framesLeft = 0;
};

// RELAYED_STEPS=100000 makes it the long run, RELAYED_SEED another one. The same seed prints the same last line.
TEST_F(RelayedMatch, FourActAtRandomWhileTheirConnectionsFail) {
    const int total = NumberFromEnvironment("RELAYED_STEPS", 4000), seed = NumberFromEnvironment("RELAYED_SEED", 2);
    // This must come before Begin, because Load reads the network variables from these settings.
    for (int player = 1; player <= 4; ++player) UseShippedSettings(NewPlayer());
    Begin(4);
    proxy.halvesFrames = true;
    int pauses = 0;
    P(1)->ResumeEvent.Add([&] { ++pauses; });

    RandomPlayer hand(seed);
    // Each has its own pair, so at most two players, one of either pair, suffer a lasting fault at
    // the same time. Short cuts can come on top.
    Troublemaker first{proxy, hand, {1, 2}}, second{proxy, hand, {3, 4}};
    for (int idle = 0, step = 0; step < total; loop.RunFrame()) {
        // Stores the new time in step and compares it with the old one. If step was 40 and the
        // match is still at 40, idle grows by one; at 41 it falls back to 0.
        idle = std::exchange(step, peers[1]->GetTime()) == peers[1]->GetTime() ? idle + 1 : 0;
        ASSERT_LT(idle, 60 * 300) << "the match stands still at step " << step;
        const int player = 1 + hand.Below(4);
        // Each also accepts an empty list. What it refuses is any other event, such as
        // "struckOut".
        ASSERT_THAT(P(player).events, testing::Each("reconnected")) << "player " << player << " at step " << step;
        if (hand.Below(8) == 0) hand.Act(*peers[player]);
        first.RunFrame();
        second.RunFrame();
    }
    // The loop may end in the middle of a trouble, which nobody would then lift.
    for (int player = 1; player <= 4; ++player) proxy.Set(player, Fault::None);
    loop.RunFor(20);
    ExpectToGoOn({1, 2, 3, 4});
    EXPECT_EQ(log.CountOf("wants player"), 0);

    std::size_t reconnections = 0;
    for (int player = 1; player <= 4; ++player) reconnections += P(player).events.size();
    // The map is sorted by generation and then by step, so rbegin is the last step compared in the
    // newest generation.
    fmt::print("seed {}: {} frames, {} reconnections, {} pauses, {} comparisons, fingerprint {:x}\n", seed,
               loop.FrameCount(), reconnections, pauses, comparisons, fingerprints.rbegin()->second);
}

// The pause holds him too, so that he makes no step by which he could show that he has caught up.
TEST_F(RelayedMatch, APauseForOneWhoHasCaughtUpEndsWithoutRemovingHim) {
    Begin(2);
    peers[1]->Pause(2);
    loop.RunFor(2);
    // The match's own pause would outlast that of the session, so it is lifted as soon as the
    // session resumes. Otherwise ExpectToGoOn would see no steps.
    P(1)->ResumeEvent.Add([&] { peers[1]->Resume(2); });
    P(1)->PauseForPlayer(2, 1);
    ExpectToGoOn({1, 2});
}

TEST_F(RelayedMatch, WhoNeverEndsHisPauseIsRemoved) {
    Begin(3);
    // Unlike in the test above, nothing ever calls Resume here.
    peers[3]->Pause(2);
    loop.RunFor(60);
    ExpectToGoOn({1, 2});
}

TEST_F(RelayedMatch, WhoseOwnConnectionStallsBlamesNobodyElse) {
    Begin(2);
    proxy.Set(1, Fault::Delay);
    loop.RunFor(4);
    proxy.Set(1, Fault::None);
    loop.RunFor(15);
    // With his own line delayed, the others look silent to player 1, but he must not call a pause
    // because of that.
    EXPECT_EQ(log.CountOf("p1 says pause"), 0);
    ExpectToGoOn({1, 2});
}

TEST_F(RelayedMatch, WhoDropsWhileHeWaitsForAnotherDoesNotGiveHimUp) {
    Begin(3);
    proxy.Set(2, Fault::Down);
    loop.RunFor(12);
    // The two outages overlap by 2 s: player 2 is away for 12 + 2 = 14 s and player 1 for 2 + 23 =
    // 25 s.
    proxy.Set(1, Fault::Down);
    loop.RunFor(2);
    proxy.Set(2, Fault::None);
    loop.RunFor(23);
    proxy.Set(1, Fault::None);
    ExpectToGoOn({1, 2, 3});
}

TEST_F(RelayedMatch, WhoIsBackButLacksTheMessagesOfOneWhoIsNotIsNotBlamed) {
    Begin(3);
    proxy.Set(2, Fault::Down);
    loop.RunFor(1.5);
    // Player 3 goes down before player 2 returns, so at no time in these outages are both
    // connected, and player 2 cannot catch up on everything until player 3 is back.
    proxy.Set(3, Fault::Down);
    proxy.Set(2, Fault::None);
    loop.RunFor(27.5);
    proxy.Set(3, Fault::None);
    ExpectToGoOn({1, 2, 3});
    EXPECT_THAT(P(1)->StatBarText(), testing::ContainsRegex("\np2 [^\n]* 0\n"));  // his strikes
}

struct BreakingOften : RelayedMatch, testing::WithParamInterface<Fault> {};

TEST_P(BreakingOften, WhoComesBackInTimeGetsNoStrike) {
    Begin(2);
    for (int time = 0; time < 6; ++time) {
        proxy.Set(2, GetParam());
        // A silent connection has to be noticed before it is replaced, so it gets 15 s where an
        // open failure gets 1.5 s.
        loop.RunFor(GetParam() == Fault::Down ? 1.5 : 15);
        proxy.Set(2, Fault::None);
        loop.RunFor(8.7);
    }
    ExpectToGoOn({1, 2});
    // Six breaks must give exactly six reconnections, with neither a missing nor a repeated one.
    EXPECT_THAT(P(2).events, testing::AllOf(testing::SizeIs(6), testing::Each("reconnected")));
}
INSTANTIATE_TEST_SUITE_P(SeenOrSilent, BreakingOften, testing::Values(Fault::Down, Fault::Swallow));

struct OfSoMany : RelayedMatch, testing::WithParamInterface<int> {};

// Each strike is given by whoever looks first, and counts with him. The others only agree.
TEST_P(OfSoMany, WhoLagsAgainAndAgainIsRemovedAtHisThirdStrike) {
    Begin(GetParam());
    int lags = 0;
    // Each of the n - 1 others can give two strikes without any of them reaching three, so one
    // more lag must bring a third from somebody. That is at most 3 lags for two players and 7 for
    // four. The loop stops early once player 2 has an event.
    for (; lags < 2 * (GetParam() - 1) + 1 && P(2).events.empty(); ++lags) {
        P(2).isFrozen = true;
        loop.RunFor(4);
        P(2).isFrozen = false;
        loop.RunFor(15);
    }
    EXPECT_GE(lags, 3);
    EXPECT_THAT(P(1).Roster(), testing::Not(testing::Contains(2)));
    EXPECT_THAT(P(2).events, ElementsAre("struckOut"));
}
INSTANTIATE_TEST_SUITE_P(TwoOrFour, OfSoMany, testing::Values(2, 4));

TEST_F(RelayedMatch, TwoWhoFreezeOneAfterTheOtherDoNotProtectEachOther) {
    Begin(4);
    P(3).isFrozen = true;
    loop.RunFor(3);
    // Neither of the two is ever thawed, so the remaining two have to agree on both removals.
    P(1).isFrozen = true;
    loop.RunFor(60);
    ExpectToGoOn({2, 4});
}

TEST_F(RelayedMatch, AResyncOf120TowersGoesThroughBreakingConnections) {
    Begin(4);
    proxy.halvesFrames = true;
    // Fifteen towers to a row, 15 apart, from x = -105 to 105. The first 60 fill y = -100 to -55
    // and the rest, whose row numbers go on from 4, fill y = 30 to 75, which leaves the middle
    // free. The four players take turns and build 30 each.
    for (int i = 0; i < 120; ++i) {
        Networked& builder = *peers[1 + i % 4];
        builder.CreateTowerAt(-105 + 15 * (i % 15), (i < 60 ? -100 : -30) + 15 * (i / 15),
                              *builder.Model().GetTowerWithName("Dart"), false);
    }
    loop.RunFor(2);
    ASSERT_EQ(peers[3]->GetAllTowers().size(), 120u);
    // Changes the cash of player 3 in his own match alone, past the network, which makes it differ
    // from the others on purpose.
    Inside(*peers[3]).SetCash(1, 3);
    ASSERT_TRUE(loop.RunUntil([&] { return peers[1]->IsOutOfSync(); }));

    // The authority sends its match at the end of a round. That message is cut on its way out, and on its way in.
    peers[1]->OnRoundSave.Add([&](int, int) {
        proxy.Cut(1);
        proxy.Cut(3);
    });
    peers[1]->StartRound();
    const auto isResynced = [](const auto& peer) { return peer.second->GetGeneration() == 1; };
    ASSERT_TRUE(loop.RunUntil([&] { return std::ranges::all_of(peers, isResynced); }, 120));
    // The differences up to here were intended, and TearDown would fail on them. Those found later
    // still count, and they are filed under generation 1, apart from the old steps.
    disagreements.clear();
    expectedMismatches = 4;
    ExpectToGoOn({1, 2, 3, 4});
    EXPECT_EQ(peers[3]->GetAllTowers().size(), 120u);
    EXPECT_EQ(peers[3]->GetCash(3), peers[1]->GetCash(3));
    EXPECT_THAT(P(3).events, ElementsAre("reconnected"));
}

TEST_F(RelayedMatch, AFrozenHostIsPausedForRemovedAndSucceeded) {
    Begin(3);
    std::string pauses;
    P(3)->ShortPauseEvent.Add([&](int, TimeSpan) { pauses += 's'; });
    P(3)->LongPauseEvent.Add([&](int, TimeSpan) { pauses += 'L'; });
    P(3)->ResumeEvent.Add([&] { pauses += '.'; });
    P(1).isFrozen = true;
    loop.RunFor(35);
    // One letter for each event in its order: five short pauses, twenty long ones, then a single
    // resume.
    EXPECT_EQ(pauses, std::string(5, 's') + std::string(20, 'L') + '.');
    ExpectToGoOn({2, 3});
    EXPECT_TRUE(P(3)->IsAuthority(2));
    // His row keeps what was last known of him: a latency and a step.
    EXPECT_THAT(P(3)->StatBarText(), testing::ContainsRegex("\np1! [ 0-9]+/[ 0-9]+/[ 0-9]+ +[0-9]+s +0*[1-9][0-9]* "));

    // Once thawed, the old host must find out that the match went on without him.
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
    // The limit is tight so that the departure itself must end the pause, and not the time after
    // which a frozen player is given up.
    EXPECT_TRUE(loop.RunUntil([&] { return !isPaused; }, 1));
    ExpectToGoOn({1, 2});
}

struct LeavingWhileLoading : RelayedMatch, testing::WithParamInterface<int> {};

TEST_P(LeavingWhileLoading, TheOthersPlayTheSameMatch) {
    // The quick one loads before the leaver goes and player 3 after it, while the leaver never
    // loads at all. Both matches must still agree step for step.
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
