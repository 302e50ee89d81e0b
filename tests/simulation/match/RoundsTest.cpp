/*
 * Plays matches of very short rounds and checks at which tick rounds start, when the match counts
 * as won and what a defeat stops. The fixture's Begin builds the game data, starts the match and
 * fetches the spawner, so options on match.game are set before it and the spawner is used after
 * it. One test plays the same script twice and compares the state tick by tick. The free play
 * tests check the multipliers for late rounds, and that unit definitions changed for such a round
 * return to their old values for an early one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/game/Difficulty.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/rounds/RoundModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/ProgressiveDifficultyManager.h"
#include "simulation/objects/MatchState.h"
#include "simulation/units/Spawner.h"

namespace simulation {
namespace {

using testing::ElementsAre;

// Rounds of one fast unit each, which costs a life: `times` says when it comes. The last of them ends the match.
class Rounds : public testing::Test {
protected:
    // Units, rounds and difficulty go into the game data before the match begins, and the
    // difficulty is chosen by its id afterwards. endRound equals the number of times given, so
    // {300, 10, 10} is won with round 3.
    void Begin(std::initializer_list<float> times, int raceSendRoundDelay = 0) {
        match.SetUnits({Unit("Red", [](QuorbModel& m) { m.SetSpeed(3000); })});
        std::vector<std::vector<Ref<QuorbGroupModel>>> rounds;
        for (const float time : times) rounds.push_back({Group("Red", 1, time, time)});
        match.SetRounds(rounds);
        match.game->difficultyModels = {Make<models::DifficultyModel>("Easy", [&](models::DifficultyModel& m) {
            m.id = "Easy";
            m.startRound = 1;
            m.endRound = static_cast<int>(times.size());
        })};
        match.raceSendRoundDelay = raceSendRoundDelay;
        match.Begin();
        spawner = &match.Rounds();
        match.sim.InitialiseDifficulty("Easy");
    }
    // Returns the limit if the flag is still unset by then, so a caller that ignores the result
    // has to check the flag itself. A flag that is already set gives 0.
    int TicksUntil(bool Simulation::* flag, int limit = 2000) {
        int ticks = 0;
        for (; ticks < limit && !(match.sim.*flag); ++ticks) match.Run();
        return ticks;
    }

    SmallMatch match;
    Spawner* spawner = nullptr;
};

TEST_F(Rounds, WinTheMatchWhenNoneIsLeft) {
    // The last one is over long before the first.
    Begin({300, 10, 10});
    Simulation& sim = match.sim;
    EXPECT_EQ(sim.GetRaceTime(), 0);
    // Five idle ticks set the match clock apart from the round and race clocks, which start with
    // the first round.
    match.Run(5);
    for (int i = 0; i < 3; ++i) sim.StartRound();
    match.Run(200);
    // Rounds count from 0 here. After 200 ticks the second and third are done and the first still
    // waits for its unit at 300, so the end of the last round alone must not win the match.
    EXPECT_THAT(std::vector<int>(spawner->roundsCreated.begin(), spawner->roundsCreated.end()), ElementsAre(0));
    EXPECT_FALSE(sim.gameWon);
    EXPECT_EQ(sim.roundTime.elapsed, 200);
    TicksUntil(&Simulation::gameWon);
    EXPECT_GT(sim.time.elapsed, 305);
    EXPECT_TRUE(sim.analyticsTrackerSimManager->AnalyticsTracker().sessionInfo.wonGameRoundTrigger);
    const float raceTime = sim.GetRaceTime();
    // Race time is in seconds at 60 ticks each and leaves out the five ticks before the first
    // start. Once the match is won it stands still, as the 60 further ticks show.
    EXPECT_FLOAT_EQ(raceTime, static_cast<float>(sim.time.elapsed - 5) / 60);
    match.Run(60);
    EXPECT_EQ(sim.GetRaceTime(), raceTime);
}

TEST_F(Rounds, StandStillAfterADefeatAndWinNothing) {
    Begin({10});
    Simulation& sim = match.sim;
    match.Run();
    sim.StartRound();
    sim.OnDefeat();
    match.Run(200);
    EXPECT_TRUE(sim.AreRoundsActive());
    // Emptied by hand so that no open round stands in the way of a win. What is left to decide is
    // gameLost alone. The lost case has to come first, because the other one sets gameWon and
    // nothing here takes it back.
    spawner->roundsCreated.Clear();
    for (const bool isLost : {true, false}) {
        sim.gameLost = isLost;
        sim.OnRoundEnd(sim.GetEndRound());
        EXPECT_EQ(sim.gameWon, !isLost);
    }
}

TEST_F(Rounds, StartByThemselvesWhereThePlayerMayNot) {
    match.game->lockedAutoPlay = true;
    Begin({20, 20, 20, 20, 20, 20});
    std::vector<int> starts;
    spawner->OnRoundStart.Add([this, &starts] { starts.push_back(match.sim.time.elapsed); });
    // The second call comes while the first round is running and must start nothing: round two is
    // still expected at tick 80, not at 0.
    match.sim.StartRound();
    match.sim.StartRound();
    match.Run(300);
    // The unit comes 20 ticks after its round began, the next round 60 ticks later.
    EXPECT_THAT(starts, ElementsAre(0, 80, 160, 240));
    spawner->ResetRound();  // as after a defeat: the one that was due waits for the player
    match.Run(100);
    // At tick 300 the fifth round was due at 320, which is 240 + 20 + 60. The reset drops it, so
    // nothing starts until this call at tick 400, and from there the rhythm of 80 goes on.
    match.sim.StartRound();
    match.Run(100);
    EXPECT_THAT(starts, ElementsAre(0, 80, 160, 240, 400, 480));
}

TEST_F(Rounds, OfARaceWaitForEachOther) {
    Begin({10, 10, 10, 10}, 100);
    std::vector<int> starts;
    int announced = 0;
    spawner->OnRoundStart.Add([this, &starts] { starts.push_back(match.sim.time.elapsed); });
    match.sim.OnStartRaceRound.Add([&announced] { ++announced; });
    match.Run(1);
    // Of the seven calls one starts a round at once, three wait in line and three are dropped, as
    // there are four rounds in all. The ones in line follow 100 ticks apart, the delay given to
    // Begin.
    for (int i = 0; i < 7; ++i) match.sim.StartRaceRound(true);  // three more than there are
    EXPECT_EQ(match.sim.GetRaceSendRoundCount(), 3);
    match.Run(400);
    EXPECT_THAT(starts, ElementsAre(1, 101, 201, 301));
    EXPECT_EQ(announced, 3);  // the first came from the player's own button
}

TEST_F(Rounds, LeaveTheSameTraceOnEveryPeer) {
    // Plays one fixed script on a fresh match and returns its state as text, while the trace
    // collects one hash per tick. The hashes tell at which tick two runs part, the text tells in
    // what.
    const auto play = [](std::vector<std::uint64_t>& trace) {
        SmallMatch match([](SmallMatch& m) {
            m.game->quorbs = {Unit("Red", [](QuorbModel& q) {
                q.behaviors = {
                    Make<DistributeCashModel>("cash", [](DistributeCashModel& c) { c.cash = c.multiplier = 1; })};
            })};
            m.game->UpdateQuorbNames();
        });
        std::string dump;
        for (int i = 0; i < 120; ++i) {
            // The unit due at tick 70 is emitted before the damage of that tick, so it is hit as
            // well.
            if (i % 10 == 0) match.sim.map->spawner->Emit(*match.game->quorbs[0], 0, i);
            if (i == 70)
                for (Quorb& unit : match.sim.factory.Get<Quorb>()) unit.Damage(1);
            match.Run();
            MatchState state(&dump);
            match.sim.State(state);
            trace.push_back(state.Hash());
        }
        return dump;
    };
    std::vector<std::uint64_t> one, other;
    const std::string dump = play(one);
    // This call also fills the second trace, so it must come before the traces are compared.
    EXPECT_EQ(dump, play(other));
    EXPECT_EQ(one, other);
    // Two empty texts would be equal too, so this makes sure that the state was really written.
    EXPECT_NE(dump.find("lives = "), std::string::npos);
}

// ---- free play ------------------------------------------------------------------------------------------------------

TEST(FreePlay, GrowsHarderRoundByRound) {
    struct Case {
        int round;
        float speed, health;
    };
    // Points on both sides of where the growth changes. Speed gains 0.02 from round 80 to 81 and
    // 0.48 over the 24 rounds from 101 to 125, the same pace, but 0.58 over the 20 rounds in
    // between, where that pace alone would give 0.4.
    for (const Case& c : {Case{80, 1, 1},
                          {81, 1.02f, 1.02f},
                          {101, 1.6f, 1.45f},
                          {125, 2.08f, 2.8f},
                          {500, 10.96f, 182.5f},
                          {703, 15, 284}}) {
        EXPECT_NEAR(ProgressiveDifficultyManager::GetSpeedMultiplier(c.round), c.speed, 1e-4) << c.round;
        EXPECT_NEAR(ProgressiveDifficultyManager::GetHealthMultiplier(c.round), c.health, 1e-3) << c.round;
    }
    // Nothing up to 148, then 0.1 for the fifty rounds from 149 to 198. Round 349 lies four times
    // fifty after 149 and has 0.5, which is still the value at 999.
    for (const auto& [round, resistance] : {std::pair{148, 0.0f}, {149, 0.1f}, {198, 0.1f}, {349, 0.5f}, {999, 0.5f}}) {
        EXPECT_EQ(ProgressiveDifficultyManager::GetStunResistance(round), resistance) << round;
    }
}

TEST(FreePlay, ChangesUnitsAndPutsThemBack) {
    SmallMatch match([](SmallMatch& m) {
        const auto children = [](Array<Text> ids) {
            return Make<SpawnChildrenModel>("children", [&](SpawnChildrenModel& s) { s.children = ids; });
        };
        m.game->quorbs = {
            Unit("Red"),
            Unit("Ceramic",
                 [&](QuorbModel& q) {
                     q.tags = {"Ceramic"};
                     q.maxHealth = 10;
                     const auto out = children({"Red", "Red"});
                     const auto cash = Make<DistributeCashModel>("cash", [](DistributeCashModel& c) { c.cash = 2; });
                     q.behaviors = {out, cash};
                     q.AddChildDependant(out.Get());
                     q.AddChildDependant(cash.Get());
                 }),
            Unit("Big",
                 [&](QuorbModel& q) {
                     q.isRozu = true;
                     q.tags = {"Rozus"};
                     q.maxHealth = 200;
                     const auto out = children({"Ceramic", "Ceramic"});
                     q.behaviors = {out};
                     q.AddChildDependant(out.Get());
                 }),
        };
        m.game->UpdateQuorbNames();
    });
    const GameModel& game = *match.game;
    const auto leaks = [&](const char* id) { return game.GetQuorb(id).GetTotalLeakDamage(game); };
    // A Red leaks 1, a Ceramic 1 + 2 = 3 and a Big 1 + 2 * 3 = 7.
    EXPECT_EQ(leaks("Big"), 1 + 2 * 3);
    auto& manager = *match.sim.progressiveDifficultyManager;
    // The second pass starts from definitions that were changed and put back, so anything left
    // over from the first would show in its numbers.
    for (int again = 0; again < 2; ++again) {
        // Goes up in two steps and then repeats 149, which must not apply the changes or add the
        // resistance a second time.
        for (const int round : {100, 149, 149}) manager.CheckRound(round);
        const QuorbModel& ceramic = game.GetQuorb("Ceramic");
        EXPECT_EQ(ceramic.maxHealth, 60);
        EXPECT_TRUE(ceramic.HasTag("Super"));
        EXPECT_EQ(ceramic.GetDescendant<SpawnChildrenModel>()->children.Length(), 1);
        EXPECT_EQ(ceramic.GetDescendant<DistributeCashModel>()->additionalCash, 2 * 86);
        EXPECT_EQ(ceramic.behaviors.Length(), 3);  // a resistance, once
        // CheckRound counts from 0 and the multipliers from 1, so 149 is measured against round
        // 150.
        EXPECT_EQ(game.GetQuorb("Big").maxHealth, 200 * ProgressiveDifficultyManager::GetHealthMultiplier(150));
        // With one child left, adding up the children would give 2. The leak damage has to stay at
        // 3, and so at 7 for the Big that holds two of these.
        EXPECT_EQ(leaks("Ceramic"), 3);
        EXPECT_EQ(leaks("Big"), 7);
        EXPECT_EQ(game.GetQuorb("Red").speed, 60 * ProgressiveDifficultyManager::GetSpeedMultiplier(150));

        manager.CheckRound(50);
        EXPECT_EQ(game.GetQuorb("Ceramic").maxHealth, 10);
        EXPECT_FALSE(game.GetQuorb("Ceramic").HasTag("Super"));
        EXPECT_EQ(game.GetQuorb("Red").speed, 60);
        EXPECT_EQ(leaks("Big"), 7);
    }
}

}  // namespace
}  // namespace simulation
