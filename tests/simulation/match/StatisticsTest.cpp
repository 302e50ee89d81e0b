/*
 * Drives small matches through placing, selling, earning and winning, and checks the counters that
 * the analytics tracker keeps. The session info holds running totals, while GetProfileInfoChange
 * reports what was added since it was last called, so each call moves the starting point of the
 * next. Other tests check how towers of a restored match, power towers and the various kinds of
 * cash are counted.
 */
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"

namespace simulation {
namespace {

TEST(Statistics, ReportWhatIsNew) {
    SmallMatch match([](SmallMatch& m) {
        m.game->cash = 1000;
        m.Sell({TowerOf("Dart", [](TowerModel& t) { t.towerSet = "Primary", t.cost = 100; }),
                TowerOf("Mage", [](TowerModel& t) { t.towerSet = "Magic", t.cost = 100; })});
    });
    AnalyticsTrackerSim& tracker = match.sim.analyticsTrackerSimManager->AnalyticsTracker();
    Tower& first = match.Place(*match.game->towers[0], {0, 50});
    EXPECT_TRUE(match.sim.allForOne);
    match.Place(*match.game->towers[0], {20, 50});
    EXPECT_FALSE(match.sim.allForOne);
    match.sim.TakeDamage(3);
    tracker.sessionInfo.quorbsPopped = 7;
    tracker.sessionInfo.ceramicsPopped = 2;
    tracker.sessionInfo.wonGameRoundTrigger = true;

    const RivazozuzOzuDuzo change = tracker.GetProfileInfoChange();
    EXPECT_EQ(change.totalTowersPlaced, 2);
    EXPECT_EQ(change.quorbsPopped, 7);
    // Both towers belong to Primary, so the win is credited to that set.
    EXPECT_EQ(*change.vezadoTypeWins.Find("Primary"), 1);
    EXPECT_EQ(tracker.GetProfileInfoChange().vezadoTypeWins.Count(), 0);  // it counts once
    EXPECT_EQ(tracker.sessionInfo.livesLost, 3);
    EXPECT_EQ(tracker.sessionInfo.totalCashSpent, 200);

    match.sim.SellTower(first, -1);
    match.Place(*match.game->towers[1], {40, 50});
    // The session still holds 7 and 2 pops, but none are new, so the difference is 0. Only the
    // sale and the Mage came after the last call.
    const RivazozuzOzuDuzo second = tracker.GetProfileInfoChange();
    EXPECT_EQ(second.totalTowersPlaced, 1);
    EXPECT_EQ(second.totalTowersSold, 1);
    EXPECT_EQ(second.quorbsPopped + second.ceramicsPopped, 0);
    EXPECT_EQ(second.vezadoTypeWins.Count(), 0);

    // The text gives totals of the whole session: Primary stays at 2 although one of the two Darts
    // has been sold.
    const std::string text = tracker.GetDataAsString();
    for (const char* part : {"\"ceramicsPopped\":2", "\"Primary\":2", "\"towersSold\":[{"})
        EXPECT_NE(text.find(part), std::string::npos) << text;
}

TEST(Statistics, AWinIsJudgedByTheTowersOfASavedMatchToo) {
    SmallMatch match([](SmallMatch&) {});
    AnalyticsTrackerSim& tracker = match.sim.analyticsTrackerSimManager->AnalyticsTracker();
    // Each call adds a tower to those already standing, so the order of calls matters: Magic alone
    // earns a win, Magic with Primary earns none. The trigger is set again because the earlier
    // report has already counted it.
    const auto winsAfterRestoring = [&](Text towerSet) {
        match.sim.towerManager->CreateTower(*TowerOf("Any", [=](TowerModel& t) { t.towerSet = towerSet; }), {0, 50, 0},
                                            -1, true, false);
        tracker.sessionInfo.wonGameRoundTrigger = true;
        return tracker.GetProfileInfoChange().vezadoTypeWins.Count();
    };
    EXPECT_EQ(winsAfterRestoring("Magic"), 1);
    EXPECT_TRUE(match.sim.allForOne);
    EXPECT_EQ(winsAfterRestoring("Primary"), 0);
    EXPECT_FALSE(match.sim.allForOne);
}

TEST(Statistics, CountWhatIsEarnedApartFromWhatIsGiven) {
    const struct {
        CashType type;
        bool isSandbox;
        float gained;
        double earned;
    } cases[] = {{CashType::Normal, false, 10, 10},
                 {CashType::EndOfRound, false, 10, 0},
                 {CashType::Normal, true, 10, 0},
                 {CashType::CoopCash, false, 0, 0}};
    // A fresh match for each case keeps the totals from running together. The pointer difference
    // in the messages is the index of the case.
    for (const auto& c : cases) {
        SmallMatch match([](SmallMatch&) {});
        match.sim.SetSandbox(c.isSandbox);
        match.sim.AddCash(10, c.type, -1, CashSource::Normal);
        const AnalyticsGameSessionInfo& info = match.sim.analyticsTrackerSimManager->AnalyticsTracker().sessionInfo;
        EXPECT_EQ(info.totalCashGained, c.gained) << &c - cases;
        EXPECT_EQ(info.cashEarned, c.earned) << &c - cases;
    }
}

TEST(Statistics, CountTheTowersThatThePlayerBuiltHimself) {
    SmallMatch match([](SmallMatch&) {});
    const AnalyticsGameSessionInfo& info = match.sim.analyticsTrackerSimManager->AnalyticsTracker().sessionInfo;
    const Ref<TowerModel> dart = TowerOf("Dart");
    match.Place(*TowerOf("Pontoon", [](TowerModel& m) { m.isPowerTower = true; }), {0, 0});
    Tower& restored = match.sim.towerManager->CreateTower(*dart, {0, 0, 0}, -1, true, false);
    EXPECT_EQ(info.GetTowersPlacedByPlayerId(), 0);
    // Before the last placement 48 Darts, the restored tower and the Pontoon stand, 50 in all, and
    // the flag is still off. The 49th Dart turns it on, so the restored tower counts towards the
    // 50 and the power tower does not.
    for (int standing = 2; standing <= 50; ++standing) {
        EXPECT_FALSE(info.tetrimino);
        match.Place(*dart, {0, 0});
    }
    EXPECT_TRUE(info.tetrimino);

    // Upgrading and selling count for the player even on a tower that he did not place. After the
    // sale 49 Darts and the Pontoon are left, which makes the 50 entries below.
    match.sim.towerManager->UpgradeTower(-1, restored, *dart, 0, {});
    match.sim.SellTower(restored, -1);
    match.sim.UpdateEndOfGameAnalytics();
    EXPECT_EQ(info.GetUpgradesByPlayerId(), 1);
    EXPECT_EQ(info.GetTowersSoldByPlayerId(), 1);
    EXPECT_EQ(info.GetTotalPopByPlayerId(), 50);  // an entry for each that stands
}

}  // namespace
}  // namespace simulation
