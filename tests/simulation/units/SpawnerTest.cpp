/*
 * Runs small matches tick by tick and checks how units walk, leak and cost lives, and how rounds
 * send them, end, win the match and pay experience. Further tests cover the free-play budget and
 * the rounds made up from a seed. Play runs a whole match and hashes its state after each tick, so
 * that two runs can be compared for exact repetition. Most tests hand their setup to the
 * constructor of the match, whereas Play fills in the match itself and then calls Begin.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "models/rounds/RoundModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/objects/MatchState.h"
#include "simulation/units/QuorbManager.h"
#include "util/CapturedLog.h"

namespace simulation {
namespace {

// ---- on the track ---------------------------------------------------------------------------------------------------

TEST(Units, WalkFromOutOfSightToTheLeak) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.radius = 4; })});
        // The points lie at distances 0, 50, 200 and 230, which puts the spawn point at 50 and the
        // leak point at 200.
        m.map->paths = {Track("Path", {{-120, 0, 0}, {-70, 0, 0}, {80, 0, 0}, {110, 0, 0}}, [](PathModel& path) {
            path.spawnPoint = {-70, 0, 0};
            path.leakPoint = {80, 0, 0};
        })};
    });
    Quorb& late = match.Put("Unit", 10);
    Quorb& unit = match.Put("Unit", 202);
    match.Run();
    EXPECT_FLOAT_EQ(late.distanceTraveled, 45);  // never further back than 1.25 radii: 50 - 5
    EXPECT_FLOAT_EQ(late.Position().x, -75);
    EXPECT_FALSE(unit.IsDestroyed());  // 203 - 4 is not yet 200
    // The second tick takes the unit to 204, and 204 - 4 = 200 is just the leak point, so it is
    // gone now.
    match.Run();
    EXPECT_TRUE(unit.IsDestroyed());
}

TEST(Units, CostTheLivesOfAllThatIsInThem) {
    SmallMatch match([](SmallMatch& m) {
        // One Outer holds two Middle, and each of those two Inner, which makes seven units at a
        // life apiece.
        m.SetUnits({Layer("Outer", 3, 5, {"Middle", "Middle"}), Layer("Middle", 2, 1, {"Inner", "Inner"}),
                    Layer("Inner", 1, 1, {})});
    });
    match.sim.SetHealth(100);
    int leaked = 0;
    // The event comes once, for the unit that walked out. Those inside it cost lives but are not
    // reported one by one.
    const Connection connection = match.sim.quorbManager->OnQuorbLeaked.Connect([&](Quorb&) { ++leaked; });
    Quorb& unit = match.Put("Outer", 198);
    unit.Damage(3);
    match.Run(10);
    EXPECT_TRUE(unit.IsDestroyed());
    EXPECT_EQ(leaked, 1);
    EXPECT_EQ(match.sim.Health(), 100 - 7);  // 1 + 2 + 4, whatever the damage
}

TEST(Units, ShrinkAndHideWhereTheTrackSaysSo) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        m.map->paths = {Track("Path", {{-100, 0, 0}, {0, 0, 0}, {100, 0, 0}}, [](PathModel& path) {
            // Both ends of the first stretch are marked. The second stretch begins at a marked
            // point but ends at an unmarked one, and there the unit can be targeted again.
            path.points[0].quorbsInvulnerable = path.points[1].quorbsInvulnerable = true;
            path.points[0].quorbScale = 0.5f;
        })};
        m.game->globalQuorbScale = 2;
    });
    Quorb& unit = match.Put("Unit", 49);
    EXPECT_TRUE(unit.nonTargetable);  // from the start
    match.Run();
    EXPECT_TRUE(unit.nonTargetable);
    EXPECT_FLOAT_EQ(unit.Scale().x, 2 * 0.75f);  // half-way between 0.5 and 1
    // Together with the first tick this takes the unit from 49 to 110, past the second point at
    // 100, where the path's own scale is back at 1 and the global 2 remains.
    match.Run(60);
    EXPECT_FALSE(unit.nonTargetable);
    EXPECT_FLOAT_EQ(unit.Scale().x, 2);
}

// ---- rounds ---------------------------------------------------------------------------------------------------------

TEST(Spawning, SendTheirUnitsInTimeAndEndWithTheLast) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        // The three units are spread evenly from tick 10 to tick 30, so they come at 10, 20 and
        // 30.
        m.SetRounds({{Group("Unit", 3, 10, 30)}, {Group("Unit", 1)}});
    });
    Spawner& spawner = match.Rounds();
    spawner.SetRound(0);
    std::string events;
    const Connection emitted =
        spawner.OnRoundEmissionsEnd.Connect([&](int round) { events += "sent" + std::to_string(round) + " "; });
    const Connection ended = spawner.OnLateRoundEnd.Connect([&](int round, int completed) {
        events += "over" + std::to_string(round) + "," + std::to_string(completed) + " ";
    });
    // This counts the units that exist, which equals the number sent as long as none has left the
    // track.
    const auto sent = [&] { return match.sim.factory.GetCount<Quorb>(); };
    spawner.StartRound();
    EXPECT_TRUE(spawner.AreRoundsActive());
    match.Run(9);
    EXPECT_EQ(sent(), 0);
    match.Run();
    EXPECT_EQ(sent(), 1);
    EXPECT_TRUE(spawner.IsCurrentSpawnRoundEmitting());
    // The third unit comes at tick 30, and emission ends in that same tick. The round itself is
    // not over, because its units are still walking.
    match.Run(20);
    EXPECT_EQ(sent(), 3);
    EXPECT_FALSE(spawner.IsCurrentSpawnRoundEmitting());
    EXPECT_EQ(events, "sent0 ");
    // By now the units have gone, so the round ends, once, and the current round moves on without
    // the next one being started.
    match.Run(300);
    EXPECT_EQ(events, "sent0 over0,0 ");
    EXPECT_EQ(spawner.CurrentRound(), 1);
    EXPECT_FALSE(spawner.AreRoundsActive());
}

TEST(Spawning, EndInAnyOrderAndWinTheMatchOnce) {
    SmallMatch match([](SmallMatch& m) {
        // The slow unit holds round 0 open until it is killed, while the fast ones leave the track
        // within the ten ticks below.
        m.SetUnits({Unit("Slow", [](QuorbModel& unit) { unit.SetSpeed(0); }),
                    Unit("Fast", [](QuorbModel& unit) { unit.SetSpeed(6000); })});
        m.SetRounds({{Group("Slow", 1)}, {Group("Fast", 1)}, {Group("Fast", 1)}});
    });
    match.sim.SetHealth(100);
    Spawner& spawner = match.Rounds();
    spawner.SetRound(0);
    // Rounds 1 and 2 finish before round 0. Finishing the end round is not enough to win; the
    // earlier round has to be over as well.
    spawner.endRound = 1;
    spawner.StartRound();
    match.Run(5);
    spawner.StartRound();
    spawner.StartRound();
    match.Run(10);
    EXPECT_EQ(spawner.roundsCreated.Count(), 1);  // the first one runs on
    EXPECT_EQ(spawner.CurrentRound(), 0);
    EXPECT_FALSE(match.sim.gameWon);
    for (Quorb& quorb : match.sim.factory.GetUncast<Quorb>()) quorb.Damage(1);
    match.Run();
    EXPECT_TRUE(match.sim.gameWon);
    // The counter goes from 0 straight to 3, since rounds 1 and 2 had already ended when round 0
    // did.
    EXPECT_EQ(spawner.CurrentRound(), 3);
}

TEST(Spawning, DoNotWaitForWhatNeverComes) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        // The first round names a unit that does not exist and the second has no groups at all.
        // Both must still report the end of their emissions and their own end, or a match would
        // hang there.
        m.SetRounds({{Group("Unknown", 2)}, {}});
    });
    Spawner& spawner = match.Rounds();
    spawner.SetRound(0);
    int emitted = 0, ended = 0;
    const Connection sent = spawner.OnRoundEmissionsEnd.Connect([&](int) { ++emitted; });
    const Connection over = spawner.OnRoundEnd.Connect([&] { ++ended; });
    const CapturedLog log;
    for (int round = 1; round <= 2; ++round) {
        spawner.StartRound();
        match.Run(2);
        EXPECT_EQ(emitted, round);
        EXPECT_EQ(ended, round);
    }
    // The message appears once, although the group asks for two units.
    EXPECT_EQ(log.CountOf("Quorb Not Found! Unknown"), 1);
}

TEST(Spawning, BringExperience) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        // A hundred and one empty rounds, so index 100 exists. With no units to wait for, each
        // round tried below ends within its one tick.
        m.SetRounds(std::vector<std::vector<Ref<QuorbGroupModel>>>(101));
        m.game->selectedDifficultyRating = 1;
    });
    match.sim.canEarnXP = true;
    Spawner& spawner = match.Rounds();
    // The end round lies beyond those played, so none of them wins the match.
    spawner.endRound = 200;
    float before = 0;
    // The amounts fit steps of 20 a round up to index 19, then 40, then 90 from index 50 on. By
    // that count index 100 gives 1710 + 50 * 90 = 6210, and a tenth of it is 621.
    for (const auto& [round, xp] :
         {std::pair{0, 40.0f}, {19, 420.0f}, {20, 460.0f}, {50, 1710.0f}, {100, 621.0f}}) {  // a tenth from 100 on
        spawner.SetRound(round);
        spawner.StartRound();
        match.Run();
        // The account is a running total, so the gain of a round is the difference from the
        // reading before.
        const float now = match.sim.GetInputManager(-1).xp.account;
        EXPECT_FLOAT_EQ(now - before, xp) << round;
        before = now;
    }
}

// The budget does not grow steadily: it drops by more than half from round 50 to 51, while from
// 101 to 102 it gains 5000.
TEST(FreePlay, HasABudget) {
    EXPECT_NEAR(FreeplayRoundManager::Budget(1), 50.5, 0.05);
    EXPECT_GT(FreeplayRoundManager::Budget(50), 2 * FreeplayRoundManager::Budget(51));
    EXPECT_EQ(FreeplayRoundManager::Budget(101), 180000);
    EXPECT_EQ(FreeplayRoundManager::Budget(102), 185000);
}

TEST(FreePlay, MakesUpTheSameRoundsFromOneSeed) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Small"), Unit("Big", [](QuorbModel& unit) { unit.leakDamage = 1000; })});
        m.game->freeplayGroups = Array<FreeplayQuorbGroupModel>(12);
        for (int i = 0; i < 12; ++i) {
            m.game->freeplayGroups.Set(i, Make<FreeplayQuorbGroupModel>("", [&](FreeplayQuorbGroupModel& group) {
                                              // Group i has i + 1 units. Groups 0, 4 and 8 are
                                              // made of big units, whose leak damage of 1000 puts
                                              // them beyond the budget of round 9. Group 5 is
                                              // bounded to rounds 1 to 2.
                                              group.group = Group(i % 4 ? "Small" : "Big", i + 1, 0, 60);
                                              group.bounds = {{1, i == 5 ? 2 : 100}};
                                          }).Get());
        }
    });
    const auto round = [&](int seed, int index) {
        // A new manager for each call, so equal texts come from the seed and the index and not
        // from state left by an earlier call.
        FreeplayRoundManager manager(match.sim);
        manager.SetSeed(seed);
        std::string text;
        float last = 0;
        for (const QuorbEmissionModel* emission : manager.GetRoundEmissions(index)) {
            EXPECT_GE(emission->time, last);  // one group after the other
            last = emission->time;
            text += std::to_string(static_cast<int>(emission->time)) + emission->quorb.CString() + " ";
        }
        return text;
    };
    EXPECT_EQ(round(3, 9), round(3, 9));
    EXPECT_NE(round(3, 9), round(4, 9));
    EXPECT_NE(round(2147483647, 9), "");                    // the sanitizer stops where it overflows
    EXPECT_EQ(round(3, 9).find("Big"), std::string::npos);  // too dear
    const std::string all = round(3, 9);
    // Each emission adds one space to the text, so counting spaces counts units: 57 from the eight
    // groups that remain.
    EXPECT_EQ(std::count(all.begin(), all.end(), ' '),
              2 + 3 + 4 + 7 + 8 + 10 + 11 + 12);  // the group of 6 may not come any more
}

// ---- a whole match --------------------------------------------------------------------------------------------------

// Two rounds on two tracks. In every tenth tick a hit goes to the unit that is first, and what passes costs lives.
std::vector<std::uint64_t> Play(int seed, std::string* dump = nullptr) {
    SmallMatch match;
    match.SetUnits({Layer("Large", 4, 20, {"Outer", "Outer"}), Layer("Outer", 3, 3, {"Middle", "Middle"}),
                    Layer("Middle", 2, 1, {"Inner"}), Layer("Inner", 1, 1, {})});
    match.game->GetQuorb("Large").isRozu = match.game->GetQuorb("Large").rotateToFollowPath = true;
    match.SetRounds({{Group("Outer", 20, 0, 200), Group("Large", 2, 50, 150)}, {Group("Middle", 30, 0, 100)}});
    match.map->paths = {Track("Left", {{-150, 0, 0}, {0, 40, 0}, {150, 0, 0}}),
                        Track("Right", {{150, 50, 0}, {0, -60, 0}, {-150, 50, 0}})};
    // The seed, like the units, rounds and paths, is set before Begin, so the match starts from
    // it.
    match.seed = seed;
    match.Begin();
    match.sim.SetHealth(100);
    match.Rounds().SetRound(0);

    std::vector<std::uint64_t> fingerprints;
    for (int tick = 0; tick < 900; ++tick) {
        // The second round starts at tick 250 whether or not the first is over; the first sends
        // its last unit at 200.
        if (tick == 0 || tick == 250) match.Rounds().StartRound();
        if (tick % 10 == 0) {
            TargetQuery query{.range = 1000, .targetType = TargetType::first};
            if (Quorb* first = match.sim.quorbManager->GetTarget(query))
                first->Damage({.totalAmount = 2.5f, .types = {"Normal"}});
        }
        match.Run();
        // The state is written into a fresh object after the tick, so each hash stands for that
        // tick alone and the first difference can be located.
        MatchState state(dump);
        match.sim.State(state);
        fingerprints.push_back(state.Hash());
    }
    // Matches in which nothing happens would repeat as well. Lost lives, earned cash and two
    // finished rounds show that this one exercised the simulation.
    EXPECT_LT(match.sim.Health(), 100);
    EXPECT_GT(match.sim.GetCash(-1), 30);
    EXPECT_EQ(match.Rounds().CurrentRound(), 2);
    return fingerprints;
}

// The match with seed 6 runs between the two with seed 5, so anything it left behind outside its
// own match would show up as a difference.
TEST(Match, RunsAlikeFromOneSeedAlsoAfterAnother) {
    const std::vector<std::uint64_t> first = Play(5);
    EXPECT_NE(Play(6), first);
    const std::vector<std::uint64_t> again = Play(5);
    // Comparing tick by tick names the first tick that differs, which is where to start looking.
    for (std::size_t tick = 0; tick < first.size(); ++tick) ASSERT_EQ(first[tick], again[tick]) << tick;
}

TEST(Sending, ASecondListForARoundRestartsItsClockAndMayBeAskedAboutAnyTime) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.tags = {"Small"}; })});
        // The round's own unit is due at a million ticks, so the units that do appear come from
        // the lists sent below.
        m.SetRounds({{Group("Unit", 1, 1e6f, 1e6f)}});
    });
    std::vector<int> ticks;
    match.sim.quorbManager->OnQuorbSpawned.Add([&](Quorb&) {
        ticks.push_back(match.sim.time.elapsed);
        // The question is asked from inside a spawn, while the spawner is working through its
        // emissions, and must not disturb them.
        match.Rounds().GetIncomingTags();
    });
    const auto send = [&] {
        match.Rounds().AddEmissions({Make<QuorbEmissionModel>("", [](auto& m) { m.quorb = "Unit", m.time = 20; })}, 0,
                                    0);
    };
    match.sim.SetSandbox(true);
    send();
    match.Run(10);
    send();
    std::string dump;
    MatchState state(&dump);
    match.sim.State(state);
    // The second list was sent at tick 10, and the saved clock now counts from there.
    EXPECT_NE(dump.find("since = 10\n"), dump.npos);
    match.Run(30);
    // The first unit keeps its time of 0 + 20 although the clock was restarted; the second comes
    // at 10 + 20.
    EXPECT_EQ(ticks, (std::vector{20, 30}));
}

}  // namespace
}  // namespace simulation
