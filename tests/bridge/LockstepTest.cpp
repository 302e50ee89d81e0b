#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "SharedMatch.h"
#include "bridge/InstaTowerPower.h"
#include "bridge/lockstep/Action.h"
#include "coop/Damage.h"
#include "coop/ObjectSerialiser.h"
#include "models/powers/PowerModels.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/CapturedLog.h"
#include "util/Environment.h"
#include "util/TemporaryFolder.h"

namespace bridge {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Lockstep : public testing::Test {
protected:
    void Begin(const std::vector<int>& lags, const player::NetworkVariables& variables = {}) {
        match.emplace(lags).Begin(variables);
    }
    NetworkedVistaToSimulation& P(int player) { return (*match)[player]; }
    void Run(float seconds) { match->Run(seconds); }
    template <class Condition>
    void RunUntil(Condition isMet) {
        for (int frames = 0; frames < 60 * 120 && !isMet(); ++frames) match->Frame();
        ASSERT_TRUE(isMet());
    }

    void Order(int player, Text form, Vector2 at, Completion done = {}) {
        P(player).CreateTowerAt(at.x, at.y, *P(player).Model().GetTowerWithName(form), false, std::move(done));
    }
    Completion Answer() {
        return [this](bool success) { answers.push_back(success); };
    }
    // As a peer that does not keep the rules would send it.
    void Forge(int sender, Action action) {
        action.step = P(sender).Self().stepSignoff + 100;
        action.actionId = nextForgedId_++;
        match->network.Of(sender).Broadcast({static_cast<int>(Codes::action), action.Encode()});
    }
    void Defeat() {
        match->TakeAllLivesSoon();
        Run(4);
    }
    void Corrupt(int player) { Inside(P(player)).SetCash(P(player).GetCash() + 1000, player); }

    void ExpectAllWell(std::vector<int> players) {
        for (const int player : players) EXPECT_EQ(match->network.Of(player).bootReason, std::nullopt) << player;
        EXPECT_THAT(match->disagreements, IsEmpty());
        const int before = match->comparisons;
        Run(2);
        EXPECT_GT(match->comparisons, before) << "the match stands still";
    }

    CapturedLog log;
    std::optional<SharedMatch> match;
    std::vector<bool> answers;

private:
    int nextForgedId_ = 1000;
};

// ---- steps and actions ----------------------------------------------------------------------------------------------

TEST_F(Lockstep, NoStepRunsWithoutTheAuthorityOrBeyondASignOff) {
    match.emplace(std::vector{40, 40}).Load(2);
    Order(2, "Dart", {0, 40}, Answer());  // waits until he has joined
    Run(2);
    EXPECT_EQ(P(2).GetTime(), 0);
    EXPECT_EQ(P(2).GetInputId(), -1);
    EXPECT_FALSE(P(2).HasTowerInventory(*P(2).Model().GetTower("Dart")));

    match->Load(1);
    Run(4);
    EXPECT_THAT(answers, ElementsAre(true));
    EXPECT_EQ(P(1).InputDelayInSteps(), 30);
    match->Freeze(2, true);
    Run(3);
    EXPECT_EQ(P(1).GetTime(), P(2).Self().stepSignoff);
    EXPECT_GT(match->network.Of(1).stepsWaitedFor[2], 300);
}

TEST_F(Lockstep, EveryPeerDealsTheOddCoinsAlike) {
    match.emplace(std::vector{40, 2000, 40}).cash = 650;
    match->Begin();
    Run(10);
    for (const int peer : {1, 2, 3})
        EXPECT_THAT((std::vector{P(peer).GetCash(1), P(peer).GetCash(2), P(peer).GetCash(3)}),
                    ElementsAre(217, 217, 216));
    EXPECT_EQ(P(2).InputDelay(), 1.5f);
}

TEST_F(Lockstep, ActionsOfOneStepRunByPlayerNumberWhateverCameFirst) {
    Begin({300, 20, 20});
    const int step = P(2).Self().stepSignoff + 200;
    for (const int player : {3, 2}) {
        const Action action{CreateTowerAtAction{0, 40, player, false, "Dart", 0}, 0, player, step};
        match->network.Of(player).Broadcast({static_cast<int>(Codes::action), action.Encode()});
        Run(0.5f);
    }
    Run(5);
    ASSERT_EQ(P(1).GetActiveTowerCount(), 1);
    EXPECT_EQ(P(1).GetAllTowers()[0]->owner(), 2);
}

TEST_F(Lockstep, OnlyItsOwnerCommandsATower) {
    Begin({40, 100});
    Order(1, "Bank", {0, 40}, Answer());
    Order(1, "Dart", {20, 40});
    EXPECT_EQ(P(1).GetActiveTowerCount(), 0);
    P(1).StartRound();
    Run(10);
    const TowerHandle bank = P(2).GetAllTowers()[0], dart = P(2).GetAllTowers()[1];
    ASSERT_TRUE(bank->Abilities()[0].IsReady());
    bank->Abilities()[0].Activate();
    bank->PerformCustomUIAction();
    dart->Upgrade(0, Answer());
    dart->SetNextTargetType(false);
    P(2).SellAllTowers();
    Run(2);
    EXPECT_THAT(answers, ElementsAre(true, false));
    EXPECT_EQ(P(1).GetActiveTowerCount(), 2);
    EXPECT_EQ(dart->TargetType(), TargetType::first);
    EXPECT_EQ(bank->GetIMFLoanAmount(), -1);
    EXPECT_THAT(P(2).GetAllAbilities(false), IsEmpty());
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, AnInstaTowerIsMadeAnewFromItsNameOnEveryPeer) {
    Begin({40, 100});
    const double cash = P(2).GetCash();
    TowerModel& form = *P(2).Model().GetTowerFromId("Dart-200");
    P(2).CreateTowerAt(0, 40, form, true);
    P(2).ActivatePower(0, 40, *MakeInstaTowerPower("ITG_Dart", P(2).Model(), form));
    Run(2);
    const TowerHandle tower = P(1).GetAllTowers().at(0);
    EXPECT_EQ(tower->owner(), 2);
    EXPECT_EQ(tower->Def()->tiers[0], 2);
    EXPECT_EQ(P(2).GetCash(), cash);
    EXPECT_THAT(P(1).GetAnalyticsSessionInfoById(2).powersActivated, testing::SizeIs(1));
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, WhatWouldChangeOnePeerAloneIsRefused) {
    Begin({40, 40});
    Order(1, "Bank", {0, 40});
    Run(2);
    P(1).GetAllTowers()[0]->Abilities()[0].ResetCooldown();
    P(1).SetHealth(5);
    P(1).SetCash(5, 1);
    P(1).DestroyTower(P(1).GetAllTowers()[0]->id());
    P(1).ToggleInstantCooldown();
    P(1).ExeRestart(nullptr);
    EXPECT_EQ(log.CountOf("is refused in co-op"), 6);
    Run(1);
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, AnOperationThatIsNoActionStopsItsProgrammer) {
    Begin({40, 40});
    EXPECT_DEBUG_DEATH(P(1).VistaToSimulation::StartRound(), "must override the operation");
}

TEST_F(Lockstep, GiftsAreToldOnlyWhenTheyCame) {
    Begin({40, 40});
    std::vector<double> given, received;
    P(1).OnCashGiven.Add([&](double amount) { given.push_back(amount); });
    P(2).OnCashReceived.Add([&](int, double amount) { received.push_back(amount); });
    for (const double amount : {50'001.0, 300.0, -300.0, double(NAN)}) P(1).SendCash(1, 2, amount);
    P(1).AddCash(100, CashSource::Normal);
    Run(2);
    EXPECT_THAT(given, ElementsAre(300));
    EXPECT_THAT(received, ElementsAre(300));
    EXPECT_EQ(P(1).GetCash(2), 50'350);
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, ADraggedCursorIsSentFiveTimesASecond) {
    Begin({40, 40});
    match->Freeze(2, true);
    for (int frame = 0; frame < 120; ++frame) {
        P(1).SetCursor(static_cast<float>(frame), 0, true, frame == 119);
        match->Frame();
    }
    Run(0.1f);
    const auto count = std::ranges::count(match->network.Of(2).ParsedMessages, 23, &coop::KavuMessage::code);
    EXPECT_THAT(count, testing::AllOf(testing::Ge(10), testing::Le(11)));
}

TEST_F(Lockstep, APeerCannotSpeakForOthersOrForTheAuthority) {
    Begin({40, 40, 40});
    bool isWon = false;
    P(1).OnVictory.Add([&](bool) { isWon = true; });
    Forge(3, {SendCashAction{1, 3, 100}, 0, 3});
    Forge(3, {SendCashAction{1, 3, 100}, 0, 1});
    Forge(3, {SendCashAction{3, 1, -100}, 0, 3});
    Forge(3, {CreateTowerAtAction{0, 40, 1, false, "Dart", 0}, 0, 3});
    Forge(3, {CreateTowerAtAction{0, 40, 3, false, "Castle", 0}, 0, 3});
    Forge(3, {WinAction{true}, 0, 3});
    Forge(3, {LoadSaveAction{3, "{}"}, 0, 3});
    Forge(3, {RestartAction{}, 0, 3});              // nobody has lost
    Forge(1, {PeerJoinAction{2, "Ferrin"}, 0, 1});  // he is in
    Forge(1, {PeerJoinAction{9, "Ferrin"}, 0, 1});  // there is no such player
    Forge(1, {SendCashAction{2, 1, 100}, 0, 2});    // nor may he speak for others
    match->network.Of(3).Broadcast({24, Save{Save::kOutOfSync}.Encode()});
    Forge(1, {LoadSaveAction{1, "[[[["}, 0, 1});
    coop::Session& liar = match->network.Of(3);
    liar.Broadcast({22, Signoff{2, 0, 1'000'000, 1}.Encode()});
    liar.Broadcast({27, coop::Serialise(DeclareTimeScale{3, -1})});
    for (int code = 20; code < 30; ++code) liar.Broadcast({code, {1, 2, 3}});
    Run(5);

    EXPECT_FALSE(isWon);
    EXPECT_EQ(P(1).GetActiveTowerCount(), 0);
    EXPECT_EQ(P(2).GetCash(1), 33'334);
    EXPECT_EQ(P(2).GetGeneration(), 0);
    EXPECT_LT(P(1).Peers().Find(2)->stepSignoff, 1000);
    EXPECT_EQ(log.CountOf("The resync is refused"), 1);
    ExpectAllWell({1, 2, 3});
}

// ---- coming and going -----------------------------------------------------------------------------------------------

TEST_F(Lockstep, ALateJoinerRunsEachActionOnceAndAtItsStep) {
    match.emplace(std::vector{40, 100}).Load(1);
    Order(1, "Dart", {0, 20});
    Run(3);
    P(1).GetAllTowers()[0]->Upgrade(0);
    P(1).StartRound();
    RunUntil([&] { return P(1).GetCurrentRound() == 1; });
    P(1).autoPlay = true;  // too late for the second round
    Run(2);
    Defeat();
    P(1).Restart();
    Run(2);
    Order(1, "Dart", {0, 20});
    Run(2);

    match->Load(2);
    RunUntil([&] { return P(2).IsPlayerInGame(); });
    EXPECT_EQ(P(2).GetGeneration(), 1);
    EXPECT_EQ(P(2).GetActiveTowerCount(), 1);
    EXPECT_GT(match->comparisons, 60);
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, WhenTheAuthorityLeavesTheNextOneTakesOver) {
    Begin({40, 100, 300});
    Order(1, "Dart", {0, 40});
    Run(2);
    match->TakeAllLivesSoon();
    RunUntil([&] { return P(1).GetTime() == match->lastLifeGoesAt - 1; });
    match->network.Of(1).Dispose();  // the others see the defeat coming, but he never sends it
    Run(4);
    EXPECT_EQ(P(3).GetAllTowers()[0]->owner(), 2);
    EXPECT_EQ(P(3).GetCash(2) + P(3).GetCash(3), 99'900);
    EXPECT_TRUE(P(3).matchLost);
    P(3).Restart();
    Run(3);
    EXPECT_EQ(P(2).GetCash(3), 50'000);
    EXPECT_TRUE(P(2).GetSim().GetPlacementAreaInventory(1).empty());
    EXPECT_EQ(P(2).GetSim().GetPlacementAreaInventory(3).size(), 3u);  // his own, the spare one and the leaver's
    ExpectAllWell({2, 3});
}

TEST_F(Lockstep, ALateActionOfOneWhoIsBeingRemovedThrowsNobodyOut) {
    for (const float stall : {1.3f, 4.0f}) {  // it comes before his leaving has run, or after
        SCOPED_TRACE(stall);
        Begin({40, 40, 40});
        P(1).StartRound();
        Run(1);
        match->network.Stall(3, 2, stall);
        Order(3, "Dart", {0, 20});
        Run(0.8f);
        for (const int player : {1, 2}) P(player).Boot(3);
        RunUntil([&] { return P(1).GetGeneration() == 1 && P(2).GetGeneration() == 1; });
        EXPECT_EQ(match->network.Of(3).bootReason, "NVTS - peer leave");
        EXPECT_EQ(P(2).GetActiveTowerCount(), 1);
        match->disagreements.clear();
        Run(2);
        ExpectAllWell({1, 2});
    }
}

TEST_F(Lockstep, OfTwoWhoIsVotedOutWithoutGroundsPlaysOnAlone) {
    Begin({40, 40});
    P(1).Boot(2);
    Run(3);
    const int step = P(2).GetTime();
    Run(1);
    EXPECT_GT(P(2).GetTime(), step + 50);
    EXPECT_EQ(P(2).GetCash(2), 100'000);
}

// ---- beginning anew -------------------------------------------------------------------------------------------------

TEST_F(Lockstep, ARestartLeavesNothingOfTheOldMatch) {
    Begin({40, 40, 300});
    Order(2, "Dart", {0, 40});
    Run(40);
    const util::Guid playedBefore = P(2).UniqueID;
    Defeat();
    P(2).Restart();
    P(3).Restart();
    Run(0.3f);
    Order(3, "Dart", {20, 40}, Answer());  // still for the old one
    match->Freeze(3, true);
    for (int frame = 0; frame < 120; ++frame) {
        P(1).SetCursor(static_cast<float>(frame), 0, true, false);
        if (frame == 60) match->Freeze(3, false);
        match->Frame();
    }
    Run(50);
    EXPECT_THAT(answers, ElementsAre(false));
    EXPECT_EQ(P(1).GetGeneration(), 1);
    EXPECT_EQ(P(1).GetActiveTowerCount(), 0);
    EXPECT_FALSE(P(3).matchLost);
    EXPECT_NE(P(2).UniqueID, playedBefore);  // or its gifts would count as given
    EXPECT_EQ(log.CountOf("out of sync"), 0);
    ExpectAllWell({1, 2, 3});
}

TEST_F(Lockstep, PeersThatDifferWriteWhatTheyHoldAndTakeTheAuthoritysMatch) {
    const util::TemporaryFolder logs;
    MatchSetup setup = TestSetup();
    setup.logFolder = logs.Path();
    match.emplace(std::vector{40, 100, 300});
    for (const int player : {1, 2, 3}) match->Load(player, {}, setup);
    Order(3, "Dart", {0, 20});
    P(2).autoPlay = true;
    Run(30);
    Corrupt(3);
    P(1).StartRound();
    RunUntil([&] { return P(1).GetTime() > 2300; });
    EXPECT_EQ(log.CountOf("hash 1980 "), 3);
    EXPECT_EQ(log.CountOf("hash "), 3);
    EXPECT_TRUE(P(1).IsOutOfSync() && P(2).IsOutOfSync() && P(3).IsOutOfSync());

    const auto dump = [&](int player) {
        std::vector<std::string> lines;
        std::ifstream file(setup.logFolder + "/desync-2080-player" + std::to_string(player) + ".txt");
        for (std::string line; std::getline(file, line);) lines.push_back(line);
        return lines;
    };
    const std::vector<std::string> sound = dump(1), odd = dump(3);
    ASSERT_NE(sound, odd);
    EXPECT_THAT(*std::ranges::mismatch(sound, odd).in1, HasSubstr("cash"));

    RunUntil([&] { return P(3).GetGeneration() == 1; });
    match->disagreements.clear();
    Run(5);
    EXPECT_EQ(P(3).GetAllTowers().at(0)->owner(), 3);
    EXPECT_EQ(P(3).GetAnalyticsSessionInfo().GetTowersPlacedByPlayerId(), 1);
    EXPECT_EQ(P(3).GetSpawnedRound(), 1);  // automatic play goes on
    EXPECT_FALSE(P(3).IsOutOfSync());
    ExpectAllWell({1, 2, 3});
}

TEST_F(Lockstep, AnAuthorityWhoAloneDiffersTakesTheMatchOfTheOthers) {
    Begin({40, 100, 300});
    const double cash = P(1).GetCash();
    Corrupt(1);
    RunUntil([&] { return P(3).IsOutOfSync(); });
    Defeat();
    P(1).Continue();
    Run(4);
    EXPECT_EQ(P(1).GetGeneration(), 1);
    EXPECT_EQ(P(1).GetCash(), cash);
    match->disagreements.clear();
    ExpectAllWell({1, 2, 3});
}

TEST_F(Lockstep, WhoDiffersAgainAndAgainIsMendedEachTime) {
    Begin({40, 40, 40});
    for (int resyncs = 1; resyncs <= 4; ++resyncs) {
        Corrupt(3);
        RunUntil([&] { return P(1).IsOutOfSync(); });
        Defeat();
        P(1).Continue();
        Run(4);
        ASSERT_EQ(P(3).GetGeneration(), resyncs);
    }
    match->disagreements.clear();
    ExpectAllWell({1, 2, 3});
}

TEST_F(Lockstep, ContinuingAlsoMendsThemAndCountsOnce) {
    Begin({40, 100});
    Corrupt(2);
    RunUntil([&] { return P(1).IsOutOfSync(); });
    Defeat();
    int continues = 0;
    P(2).OnContinue.Add([&](int) { ++continues; });
    P(1).Continue();
    P(2).Continue();
    Run(4);
    EXPECT_EQ(continues, 1);
    EXPECT_EQ(P(2).GetGeneration(), 1);
    EXPECT_EQ(P(2).GetHealth(), 150);
    match->disagreements.clear();
    ExpectAllWell({1, 2});
}

TEST_F(Lockstep, WithoutResyncADifferenceEndsTheMatch) {
    Begin({40, 100}, {.allowResync = false});
    Corrupt(2);
    Run(35);
    EXPECT_EQ(match->network.Of(1).bootReason, "NVTS - resync");
    EXPECT_EQ(match->network.Of(2).bootReason, "NVTS - resync");
}

// ---- endings --------------------------------------------------------------------------------------------------------

// Of a match of one round, which each peer wins as the game does it.
class Endings : public Lockstep {
protected:
    void BeginLastRound(int players, int oddOne = 0) {
        Begin(std::vector(players, 40));
        for (int player = 1; player <= players; ++player) {
            NetworkedVistaToSimulation& peer = P(player);
            Inside(peer).map->spawner->endRound = 0;
            peer.OnRoundSave.Add([&peer](int, int) {
                if (!peer.matchLost && !std::exchange(peer.matchWon, true)) peer.Win(false);
            });
            peer.OnVictory.Add([this, &peer](bool) { victories.push_back(peer.GetTime()); });
            peer.OnLoose.Add([this, &peer] { defeats.push_back(peer.GetTime()); });
        }
        if (oddOne != 0) {
            Corrupt(oddOne);
            RunUntil([&] { return P(1).IsOutOfSync() && P(players).IsOutOfSync(); });
        }
        P(1).StartRound();
        Run(2);
    }
    void ExpectOnAll(int players, const std::vector<int>& endings) {
        Run(25);  // longer than anybody waits for an ending
        EXPECT_THAT(endings, testing::SizeIs(players));
        EXPECT_EQ(std::set(endings.begin(), endings.end()).size(), 1u);
        EXPECT_EQ(victories.size() + defeats.size(), endings.size());
        EXPECT_EQ(log.CountOf("wants player"), 0);
    }

    std::vector<int> victories, defeats;  // their steps
};

TEST_F(Endings, AnOddHostWhoIsStillInTheLastRoundWinsWithTheOthers) {
    BeginLastRound(3, 1);
    Inside(P(1)).gameLost = true;  // which holds his round up
    RunUntil([&] { return P(2).matchWon; });
    ExpectOnAll(3, victories);
}

TEST_F(Endings, AnOddHostIsNotDefeatedAlone) {
    BeginLastRound(3, 1);
    Inside(P(1)).SetHealth(0);
    RunUntil([&] { return P(2).matchWon; });
    ExpectOnAll(3, victories);
}

TEST_F(Endings, AVictoryThatAResyncTakesBackIsNotWaitedFor) {
    BeginLastRound(2, 2);
    Inside(P(1)).gameLost = true;
    RunUntil([&] { return P(2).matchWon; });
    Inside(P(1)).SetHealth(0);
    Run(2);
    P(1).Continue();
    ExpectOnAll(2, defeats);
    EXPECT_EQ(P(2).GetGeneration(), 1);
}

TEST_F(Endings, OfTwoTheHostsCountsBeforeAHashHasShownThatTheyDiffer) {
    BeginLastRound(2);
    Inside(P(1)).SetHealth(0);
    ExpectOnAll(2, defeats);
}

// ---- speed ----------------------------------------------------------------------------------------------------------

TEST_F(Lockstep, APauseHoldsEverybodyAtTheFurthestStep) {
    Begin({40, 40, 40});
    P(1).Pause(3);
    Run(3);
    const int step = P(1).GetTime();
    Run(1);
    EXPECT_THAT((std::vector{P(1).GetTime(), P(2).GetTime(), P(3).GetTime()}), testing::Each(step));
    EXPECT_THAT(match->network.Of(2).pausedFor, ElementsAre(3));
    P(1).Resume(3);
    ExpectAllWell({1, 2, 3});
    EXPECT_THAT(match->network.Of(2).pausedFor, IsEmpty());
}

TEST_F(Lockstep, ASlowMachineSlowsAllDownUntilItRecovers) {
    Begin({40, 40});
    match->LimitTicks(2, 0.6f);
    Run(30);
    EXPECT_LT(P(1).Peers().Find(2)->declaredTimeScale, 0.95f);
    match->LimitTicks(2, 3);
    Run(90);
    const int before = P(1).GetTime();
    Run(10);
    EXPECT_NEAR(P(1).GetTime() - before, 600, 15);
    ExpectAllWell({1, 2});
}

// With frames of 1/60 s but for one of 1/50, as a real clock has them.
TEST(FrameTicks, AnUnevenFrameCostsNoTick) {
    const auto run = [](float timeScale, std::initializer_list<float> frames) {
        std::vector<int> ticks;
        float stepTarget = 0;
        for (const float seconds : frames) ticks.push_back(TakeTicks(stepTarget, timeScale, seconds));
        return ticks;
    };
    constexpr float even = 1.0f / 60, late = 0.0201f, early = 2 * even - late;
    EXPECT_THAT(run(3, {even, late, early, late, early}), ElementsAre(3, 3, 3, 3, 3));
    EXPECT_THAT(run(3, {1.0f / 30, 1.0f / 30, 0.01f, 0}), ElementsAre(3, 3, 2, 0));  // one waited
    EXPECT_THAT(run(3, {0.034f, 0.01f}), ElementsAre(3, 1));                         // and after this none
    EXPECT_THAT(run(1, {1, 0, even / 2, even / 2, even / 2}), ElementsAre(3, 0, 0, 1, 0));
    float stepTarget = 1;
    EXPECT_EQ(TakeTicks(stepTarget, 0, even), 0) << "a match that stands still";
}

TEST_F(Lockstep, RoundsThatPlayersStartRunFastToTheLast) {
    Begin({40, 40});
    for (const int player : {1, 2}) Inside(P(player)).SetHealth(1e6f);
    P(1).SetFastForward(true);
    for (int round = 1; round <= 10; ++round) {
        P(1).StartRound();
        RunUntil([&] { return P(1).AreRoundsActive(); });
        Run(1);
        const int before = P(1).GetTime();
        int frames = 0;
        for (; P(1).AreRoundsActive(); ++frames) match->Frame();
        EXPECT_GT(P(1).GetTime() - before, frames * 2.7) << "in round " << round;

        const int then = P(1).GetTime();
        Run(3);
        EXPECT_NEAR(P(1).GetTime() - then, 180, 9) << "after round " << round;
    }
    ExpectAllWell({1, 2});
}

TEST(Steering, StartsAndStopsAtDifferentLeads) {
    const player::NetworkVariables variables;
    MatchSpeed speed;
    Steering steering(variables, speed);
    const std::pair<double, const char*> leads[] = {{0.15, "inactive"}, {0.2, "1.200"}, {0.11, "1.110"},
                                                    {0.09, "inactive"}, {20, "10.000"}, {-2, "0.250"}};
    for (const auto& [seconds, target] : leads) {
        steering.SetSimulationSpeed(
            {.seconds = 0.1f, .step = 1000, .othersStep = 1000 + seconds * 60, .lowestDeclared = 1});
        EXPECT_THAT(steering.SimSpeedInfoMessage(), testing::EndsWith(target)) << seconds;
    }
}

TEST(Steering, DeclaresWhatItCanKeepUp) {
    const player::NetworkVariables variables;
    MatchSpeed speed;
    Steering steering(variables, speed);
    double now = 0;
    float declared = 1;
    const auto afterWindow = [&](double ticksPerSecond) {
        std::optional<float> scale;
        while (!scale) scale = steering.Measure(now += 1 / ticksPerSecond, declared);
        declared = steering.Declarable(*scale);
        steering.SetSimulationSpeed({.now = now, .lowestDeclared = declared});
        return declared;
    };
    EXPECT_FLOAT_EQ(afterWindow(45), 0.8f);
    EXPECT_FLOAT_EQ(afterWindow(48), 0.88f);
    EXPECT_FLOAT_EQ(afterWindow(53), 1);  // 0.968
    EXPECT_FLOAT_EQ(steering.Declarable(0.2f), 0.25f);
    speed.timeScaleWithoutNetwork = 3;
    EXPECT_FLOAT_EQ(steering.Declarable(0.01f), 0.25f / 3);

    // The ticks of the time between two rounds do not count against the next one.
    const double fastSince = now;
    while (now < fastSince + 6) {
        if (const std::optional<float> scale = steering.Measure(now += 1 / 180.0, 1)) EXPECT_GE(*scale, 1);
    }
}

// ---- the wire -------------------------------------------------------------------------------------------------------

TEST(Messages, TheFrequentOnesHaveFixedBytes) {
    EXPECT_THAT((Signoff{3, 0x102, 0x304, 1}.Encode()), ElementsAre(3, 2, 1, 0, 0, 4, 3, 0, 0, 0, 0, 0x80, 0x3f));
    EXPECT_THAT((Save{0x102, 2}.Encode()), ElementsAre(2, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x40));
    const coop::Bytes cursor{1, 0, 0, 0x80, 0x3f, 0, 0, 0, 0x40, 1, 0, 200, 7, 0, 0, 0, 200, 9, 1, 0, 0, 8, 0, 0, 0};
    EXPECT_EQ((Action{SetCursorAction{1, 2, true, false, 200}, 7, 200, 0x109, 8}.Encode()), cursor);
    EXPECT_EQ(Action::Decode(cursor).Encode(), cursor);
    EXPECT_TRUE((Save{0, 10}.IsEqualTo({0, 10.5})));
    EXPECT_FALSE((Save{0, 10}.IsEqualTo({0, 9})));
}

TEST(Messages, EveryKindOfActionTravelsAndNoPieceOfOneDoes) {
    std::vector<Action> actions;
    [&]<class... Kinds>(std::variant<Kinds...>) { (actions.push_back({Kinds{}}), ...); }(ActionKind());
    ASSERT_EQ(actions.size(), 32u);
    for (Action& action : actions) {
        if (auto* gift = std::get_if<SendCashAction>(&action.kind)) gift->amount = 1;
        const coop::Bytes bytes = action.Encode();
        EXPECT_EQ(bytes[0], action.As<SetCursorAction>() ? 1 : 0);
        EXPECT_EQ(Action::Decode(bytes).Name(), action.Name());
        for (std::size_t size = 0; size < bytes.size(); ++size)
            EXPECT_THROW(Action::Decode(coop::ByteSpan(bytes).first(size)), coop::WireError) << action.Name();
    }
}

TEST(Messages, NamesInAnActionMakeNoTexts) {
    coop::Bytes bytes = Action{SendEmoteAction{1, "Thanks", "Thankt"}, 0, 1}.Encode();
    bytes.back() = '?';
    const Action came = Action::Decode(bytes);
    EXPECT_EQ(came.As<SendEmoteAction>()->emoteId, "Thanks");
    EXPECT_EQ(came.As<SendEmoteAction>()->heroId, nullptr);
}

// He is soon voted out, or holds the match up; so there is a new one after a while. He crashes nobody.
TEST_F(Lockstep, DamagedMessagesAreDroppedOrAreWhatAPlayerMayDo) {
    constexpr int kInOneMatch = 1000, kRogue = 2;
    const auto code = [](Codes of) { return static_cast<int>(of); };
    const coop::KavuMessage rare[] = {
        {code(Codes::join), coop::Serialise(Join{kRogue, "Ferrin"})},
        {code(Codes::greet), coop::Serialise(Peer{.id = kRogue, .stepSignoff = 9999})},
        {code(Codes::save), Save{1980, 5}.Encode()},
        {code(Codes::state), coop::Serialise(Generation{})},
        {code(Codes::pause), coop::Serialise(DeclarePause{kRogue, 1, false})},
        {code(Codes::timeScale), coop::Serialise(DeclareTimeScale{kRogue, 1})},
    };
    std::minstd_rand random;
    RandomPlayer hand(3);
    int dropped = 0;
    for (int left = coop::CountOfDamagedInputs(5000); left > 0;) {
        const CapturedLog ofThisMatch;
        Begin({0, 0});
        std::deque<coop::KavuMessage>& inbox = match->network.Of(1).ParsedMessages;
        for (int sent = 0, id = 1'000'000; sent < kInOneMatch && left > 0 && P(1).Peers().Count() == 2;) {
            // His own match goes on, so that what he sends is of real towers and for the right step.
            for (int i = 0; i < 10; ++i) hand.Act(P(kRogue));
            match->network.Advance(SharedMatch::kFrame);
            if (random() % 8 == 0) inbox.push_back(rare[random() % std::size(rare)]);
            for (coop::KavuMessage& message : inbox) {
                message.peerFrom = kRogue;
                message.messageId = ++id;
                if (message.code == code(Codes::step) && random() % 8 != 0) continue;
                message.content = coop::Damaged(message.content, random);
                ++sent, --left;
            }
            match->Frame();
        }
        ASSERT_FALSE(P(1).IsBooted());
        dropped += ofThisMatch.CountOf("is dropped");
    }
    EXPECT_GT(dropped, 100);
}

// ---- all of it at once ----------------------------------------------------------------------------------------------

// LOCKSTEP_STEPS=100000 makes it the long run; LOCKSTEP_SEED another one.
TEST_F(Lockstep, FourPeersActAtRandom) {
    const int total = NumberFromEnvironment("LOCKSTEP_STEPS", 16'000);
    RandomPlayer hand(NumberFromEnvironment("LOCKSTEP_SEED", 1));
    match.emplace(std::vector{40, 120, 200, 300});
    for (const int player : {1, 2, 3}) match->Load(player);

    int steps = 0;
    const auto playUntil = [&](auto isMet) {
        for (int idle = 0; !isMet(); ++idle) {
            ASSERT_LT(idle, 60 * 120) << "the match stands still after " << steps << " steps";
            const int before = P(2).GetTime(), player = 1 + hand.Below(4), other = 1 + hand.Below(4);
            if (match->IsPlaying(player) && hand.Below(4) == 0) hand.Act(P(player));
            switch (match->IsPlaying(player) ? hand.Below(1500) : -1) {
                case 0: P(player).SetFastForward(hand.Below(2)); break;
                case 1: P(player).autoPlay = hand.Below(2); break;
                case 2: P(player).SendCash(player, other, 75); break;
                case 3: P(player).RequestCash(), P(player).SendEmote(player, "Wave", "Ferrin"); break;
                case 4: match->network.Stall(player, other, 1.5); break;
                case 5:
                    if (!P(player).matchLost) P(player).Continue();
                    break;
            }
            match->Frame();
            if (P(2).GetTime() > before) steps += P(2).GetTime() - before, idle = 0;
        }
    };
    const auto playTo = [&](int percent) { playUntil([&] { return steps >= total / 100 * percent; }); };

    playTo(5);  // the others stand still while he catches up
    match->Load(4);
    playTo(25);
    ASSERT_TRUE(P(4).IsPlayerInGame());
    match->TakeAllLivesSoon();
    playUntil([&] {
        if (P(3).matchLost && !P(3).HasOwnActionsPending()) P(3).Restart();
        return P(2).GetGeneration() == 1;
    });
    playTo(45);
    match->network.Of(1).Dispose();
    playTo(55);
    EXPECT_THAT(match->disagreements, IsEmpty());
    EXPECT_EQ(log.CountOf("out of sync"), 0);

    Corrupt(4);
    playUntil([&] { return P(2).GetGeneration() == 2; });
    playTo(100);
    ASSERT_FALSE(match->disagreements.empty());
    for (const auto& [generation, step] : match->disagreements) ASSERT_EQ(generation, 1) << step;
    for (const int player : {1, 2, 3, 4}) EXPECT_EQ(match->network.Of(player).bootReason, std::nullopt) << player;
    EXPECT_EQ(P(4).GetGeneration(), 2);
    EXPECT_GT(match->comparisons, total / 20 * 2);
    EXPECT_GT(P(2).GetActiveTowerCount(), 20);
}

}  // namespace
}  // namespace bridge
