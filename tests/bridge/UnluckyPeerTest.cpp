// Everybody keeps the rules, and things go wrong. What guards against a cheat must not hit those who can play on.
#include "RelayedMatch.h"
#include "coop/ObjectSerialiser.h"
#include "simulation/match/Simulation.h"

namespace bridge {
namespace {

using Fault = coop::FaultyProxy::Fault;

struct UnluckyPeer : RelayedMatch {
    void SetUp() override { areAllHonest = false; }  // one who has missed a leaver's last action differs
    void Seat(int count) {
        for (int player = 1; player <= count; ++player) UseShippedSettings(NewPlayer());
    }
    void Freeze(int player) { P(player).isFrozen = true; }
    void Kill(int player) {
        Freeze(player);
        proxy.Set(player, Fault::Down);
    }
    void Quit(int player) { P(player)->Dispose(); }
    // All at the same step. The lives go in a frame, so the matches disagree until the next one.
    void LoseSoon() {
        const int last = peers[1]->GetTime() + 100;
        for (auto& [player, peer] : peers) {
            P(player).afterUpdate.Add([&peer, last] {
                if (peer->GetGeneration() == 0 && peer->GetTime() >= last) Inside(*peer).SetHealth(0), peer->Loose();
            });
        }
    }
};

// ---- going ----------------------------------------------------------------------------------------------------------

struct Mishap {
    const char* name;
    int players;
    std::vector<int> left;
    void (*happen)(UnluckyPeer&);
};

void PrintTo(const Mishap& mishap, std::ostream* out) { *out << mishap.name; }

// Player 2 misses the last steps of player 3, who can never send them again.
void WhileAnotherIsAway(UnluckyPeer& match, void (UnluckyPeer::*go)(int)) {
    match.proxy.Set(2, Fault::Down);
    match.loop.RunFor(3);
    (match.*go)(3);
    match.loop.RunFor(15);
    match.proxy.Set(2, Fault::None);
}

// clang-format off
const Mishap kMishaps[] = {
    {"TheHostOfTwoIsKilled", 2, {2}, [](UnluckyPeer& match) { match.Kill(1); }},
    {"TheHostOfTwoFreezes", 2, {2}, [](UnluckyPeer& match) { match.Freeze(1); }},
    {"TwoOfThreeFreeze", 3, {3}, [](UnluckyPeer& match) { match.Freeze(1), match.Freeze(2); }},
    {"TwoOfFourAreKilled", 4, {3, 4}, [](UnluckyPeer& match) { match.Kill(1), match.Kill(2); }},
    {"OneQuitsAndOneFreezes", 4, {2, 3}, [](UnluckyPeer& match) { match.Quit(1), match.Freeze(4); }},
    {"WhoHasPausedForAFrozenOneIsKilled", 4, {3, 4}, [](UnluckyPeer& match) {
        match.Freeze(2);
        match.loop.RunFor(10);
        match.Kill(1);
    }},
    {"OneOfFourFreezesInAPauseOfHis", 4, {1, 2, 4}, [](UnluckyPeer& match) {
        match.peers[3]->Pause(2);
        match.loop.RunFor(2);
        match.Freeze(3);
    }},
    {"AJurorDropsBeforeHisVote", 3, {1, 2}, [](UnluckyPeer& match) {
        match.Freeze(3);
        match.loop.RunFor(22);
        match.proxy.Set(2, Fault::Down);
        match.loop.RunFor(20);
        match.proxy.Set(2, Fault::None);
    }},
    {"OneQuitsWhileAnotherIsAway", 3, {1, 2}, [](UnluckyPeer& match) { WhileAnotherIsAway(match, &UnluckyPeer::Quit); }},
    {"OneIsKilledWhileAnotherIsAway", 4, {1, 2, 4}, [](UnluckyPeer& match) { WhileAnotherIsAway(match, &UnluckyPeer::Kill); }},
    {"OneOfFourFreezesWhileAnotherIsAway", 4, {1, 2, 4}, [](UnluckyPeer& match) { WhileAnotherIsAway(match, &UnluckyPeer::Freeze); }},
    {"OneFreezesWhileAnotherIsAway", 3, {1, 2}, [](UnluckyPeer& match) { WhileAnotherIsAway(match, &UnluckyPeer::Freeze); }},
};
// clang-format on

struct Mishaps : UnluckyPeer, testing::WithParamInterface<Mishap> {};

TEST_P(Mishaps, TheOthersPlayOn) {
    const Mishap& mishap = GetParam();
    Seat(mishap.players);
    Begin(mishap.players);
    loop.RunFor(0.3);  // whose sign-off runs out first depends on the moment; this one is the worst for who is away
    mishap.happen(*this);
    const Networked& first = *peers[mishap.left.front()];
    EXPECT_TRUE(loop.RunUntil([&] { return first.Peers().Count() <= std::ssize(mishap.left); }, 75));
    ExpectToGoOn(mishap.left);
    for (const int voter : mishap.left) {
        for (const int other : mishap.left)
            EXPECT_EQ(log.CountOf(fmt::format("Player {} wants player {} out", voter, other)), 0);
    }
}
INSTANTIATE_TEST_SUITE_P(Of, Mishaps, testing::ValuesIn(kMishaps), testing::PrintToStringParamName());

TEST_F(UnluckyPeer, WhoseLineFallsSilentIsPromisedNoMoreTimeThanTheOthersWait) {
    Seat(2);
    Begin(2);
    double end = 0;
    P(1)->ReconnectingEvent.Add([&](TimeSpan left) { end = async::RealTime() + left.TotalSeconds(); });
    proxy.Set(1, Fault::Delay);
    ASSERT_TRUE(loop.RunUntil([&] { return end > 0; }, 20));
    P(1)->Dispose();  // his attempts take real time
    ASSERT_TRUE(loop.RunUntil([&] { return peers[2]->Peers().Count() == 1; }, 40));
    EXPECT_LE(end, async::RealTime());
    EXPECT_GT(end, async::RealTime() - 8);
}

// The friend who has left may have run the host, and switches his machine off.
TEST_F(UnluckyPeer, WhoIsLeftAlonePlaysOnWithoutARelay) {
    Seat(2);
    Begin(2);
    Quit(2);
    loop.RunFor(3);
    proxy.Set(1, Fault::Down);
    loop.RunFor(60);
    EXPECT_THAT(P(1).events, testing::IsEmpty());
    ExpectToGoOn({1});
}

struct RestartDuringABreak : UnluckyPeer, testing::WithParamInterface<bool> {};

// Player 2 has signed off the step of the restart, and drops before he can reach it. If player 3 is killed meanwhile,
// player 2 never gets the steps that he still needs of him.
TEST_P(RestartDuringABreak, WhoComesBackFollowsTheOthers) {
    const bool isOneKilled = GetParam();
    Seat(3);
    Begin(3);
    LoseSoon();
    loop.RunFor(5);
    peers[1]->Restart();
    Freeze(3);
    loop.RunFor(0.8);
    proxy.Set(2, Fault::Swallow);
    P(3).isFrozen = false;
    ASSERT_TRUE(loop.RunUntil([&] { return peers[1]->GetGeneration() == 1 && peers[3]->GetGeneration() == 1; }, 5));
    ASSERT_EQ(peers[2]->GetGeneration(), 0);
    proxy.Set(2, Fault::Down);
    if (isOneKilled) Kill(3);
    loop.RunFor(20);
    proxy.Set(2, Fault::None);
    loop.RunFor(40);
    disagreements.clear();  // of the defeat
    ExpectToGoOn(isOneKilled ? std::vector{1, 2} : std::vector{1, 2, 3});
}
INSTANTIATE_TEST_SUITE_P(Of, RestartDuringABreak, testing::Bool());

TEST_F(UnluckyPeer, WhoBecomesTheHostWhileHeLoadsLetsHimselfInOnEveryPeer) {
    Seat(3);
    Start(3);
    Load(1);
    Load(3);
    loop.RunFor(2);
    Quit(1);
    loop.RunFor(6);
    Load(2);
    EXPECT_TRUE(loop.RunUntil([&] { return peers[2]->IsPlayerInGame(); }, 20));
    ExpectToGoOn({2, 3});
    EXPECT_TRUE(peers[3]->GetInputManagerExistsForPlayerNumber(2));
}

// The others have chosen to start again, and the step at which they do is one that the frozen host holds up.
TEST_F(UnluckyPeer, AHostWhoFreezesAtTheDefeatDoesNotKeepTheOthersFromRestarting) {
    Seat(3);
    Begin(3);
    LoseSoon();
    bool isDefeated = false;
    peers[3]->OnLoose.Add([&] { isDefeated = true; });
    P(3)->Broadcast({coop::ToInt(coop::Codes::freeplay), coop::Serialise(3)});  // there had been a victory
    ASSERT_TRUE(loop.RunUntil([&] { return isDefeated; }));
    EXPECT_TRUE(P(2)->HasChosenFreeplay(3));
    Freeze(1);
    loop.RunFor(2);
    peers[3]->Restart();
    ASSERT_TRUE(loop.RunUntil([&] { return peers[2]->GetGeneration() == 1; }, 40));
    disagreements.clear();  // of the defeat
    ExpectToGoOn({2, 3});
    EXPECT_FALSE(P(2)->HasChosenFreeplay(3));
}

// ---- staying --------------------------------------------------------------------------------------------------------

// Frames a second, and the speed that is asked for: three ticks are the most that a frame runs.
struct SlowMachine : UnluckyPeer, testing::WithParamInterface<std::pair<int, int>> {};

TEST_P(SlowMachine, SlowsTheOthersDownAndStays) {
    const auto [framesASecond, speed] = GetParam();
    Seat(3);
    Begin(3);
    frameLengths[2] = 60 / framesASecond;
    for (auto& [player, peer] : peers) peer->speed.timeScaleWithoutNetwork = static_cast<float>(speed);
    for (int frame = 0; frame < 60 * 60 * 4; ++frame, loop.RunFrame()) P(2).isFrozen = frame % frameLengths[2] != 0;
    P(2).isFrozen = false;
    frameLengths.clear();
    EXPECT_EQ(log.CountOf("wants player"), 0);
    ExpectToGoOn({1, 2, 3});
}
INSTANTIATE_TEST_SUITE_P(Of, SlowMachine, testing::Values(std::pair(10, 1), std::pair(20, 3)));

}  // namespace
}  // namespace bridge
