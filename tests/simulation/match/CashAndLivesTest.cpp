/*
 * Tests the purse and the lives of a match: how cash is shared, staged, lent, given away and
 * earned by rounds, and how lives and shield rise and fall. Cash is kept per player, and -1 names
 * the only player of a match that sets up no others. Some calls work at once and some only at the
 * next tick, so it matters where a test calls Run. The counters on OnCashChanged and
 * OnHealthChanged check that many changes in a tick are told as one.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "models/game/SimulationBehaviorModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/rules/GameModeRules.h"

namespace simulation {
namespace {

// No cash, and room for a shield.
void Poor(SmallMatch& match) {
    match.game->cash = 0;
    match.game->maxShield = 25;
}

Ref<ImfLoanCollectionModel> Loan(float amount, float rate) {
    return Make<ImfLoanCollectionModel>("loan", [&](ImfLoanCollectionModel& m) {
        m.amount = amount;
        m.collectionRate = rate;
    });
}

TEST(Cash, IsSharedAtTheStartAndWhenAPlayerLeaves) {
    SmallMatch match([](SmallMatch& m) {
        m.game->cash = 650.9f;
        m.players = Players(3);
    });
    // The fraction is dropped and 650 is dealt in whole units: 3 * 216 = 648, and the 2 left over
    // go to the first two players.
    EXPECT_EQ(match.sim.GetCash(0), 217);
    EXPECT_EQ(match.sim.GetCash(1), 217);
    EXPECT_EQ(match.sim.GetCash(2), 216);
    match.sim.RemovePlayer(2);
    // The 216 of the player who left are split between the two who stay.
    EXPECT_EQ(match.sim.GetCash(0), 217 + 108);
    EXPECT_FALSE(match.sim.IsCashManagerSetupForPlayer(2));
}

TEST(Cash, OfPopsArrivesOnceATick) {
    SmallMatch match(Poor);
    // One tick runs before the counter is connected, so that changes from the start of the match
    // aren't counted.
    match.Run();
    int changes = 0;
    const auto connection = match.sim.OnCashChanged.Connect([&changes] { ++changes; });
    match.Run();
    EXPECT_EQ(changes, 0);
    for (const double cash : {1.0, 2.0}) match.sim.DistributeStageCash(cash);
    match.sim.StageCash(0.5, -1);
    match.sim.AddCash(10, CashType::Normal, -1, CashSource::TowerSold);
    // AddCash pays at once, while the staged 1 + 2 + 0.5 wait for the next tick and then come as
    // one change.
    EXPECT_EQ(match.sim.GetCash(-1), 10);
    match.Run();
    EXPECT_EQ(match.sim.GetCash(-1), 13.5);
    EXPECT_EQ(changes, 1);
}

TEST(Cash, PaysTheOldestLoanOfItsPlayerBack) {
    SmallMatch match([](SmallMatch& m) {
        Poor(m);
        m.players = Players(2);
    });
    Simulation& sim = match.sim;
    const auto lend = [&](int player) {
        auto* loan = static_cast<ImfLoanCollection*>(sim.AddBehavior(*Loan(500, 0.5f)));
        loan->inputId = player;
        return Handle<ImfLoanCollection>(loan);
    };
    // The loan of the other player is the oldest of them all, so a search that ignored inputId
    // would charge the wrong one.
    const auto others = lend(1), first = lend(0), second = lend(0);
    EXPECT_FALSE(sim.HasBehavior(*first.Get()));
    match.Run();  // from now on they count
    EXPECT_TRUE(sim.HasBehavior(*first.Get()));

    sim.AddCash(400, CashType::Normal, 0, CashSource::Normal);
    // The loan takes half of the 400 and still has 300 to come. NonTransformed cash, as in the
    // next payment, passes it by whole.
    EXPECT_EQ(sim.GetCash(0), 200);
    sim.AddCash(100, CashType::NonTransformed, 0, CashSource::Normal);
    EXPECT_EQ(sim.GetCash(0), 300);
    sim.AddCash(800, CashType::Normal, 0, CashSource::Normal);  // 300 are still owed
    // Half of 800 would be 400, but only 300 are owed, so 500 arrive on top of the 300 there. The
    // second loan takes nothing from the same payment.
    EXPECT_EQ(sim.GetCash(0), 800);
    EXPECT_FALSE(first);
    // For a loan that has taken nothing yet this is the full 500, so it isn't a sum of what was
    // paid so far.
    EXPECT_EQ(second->GetCollectedAmount(), 500);
    EXPECT_EQ(others->GetCollectedAmount(), 500);
}

TEST(Cash, CanOnlyBeGivenAsAGift) {
    SmallMatch match([](SmallMatch& m) {
        m.game->cash = 200;
        m.players = Players(2);
    });
    // Each player has 100, so 100.5 is too much. Every comparison with NaN is false, so it needs a
    // check that doesn't rely on "too much" or "too little" being true.
    for (const double amount : {100.5, 0.0, -50.0, std::nan(""), HUGE_VAL, -HUGE_VAL})
        EXPECT_FALSE(match.sim.SendCash(0, 1, amount)) << amount;
    EXPECT_FALSE(match.sim.SendCash(0, 3, 10));  // nobody there
    EXPECT_EQ(match.sim.GetCash(0), 100);
    EXPECT_TRUE(match.sim.SendCash(0, 1, 100));
    EXPECT_EQ(match.sim.GetCash(0), 0);
    EXPECT_EQ(match.sim.GetCash(1), 200);
    const AnalyticsGameSessionInfo& giver = match.sim.analyticsTrackerSimManager->AnalyticsTrackerById(0).sessionInfo;
    EXPECT_EQ(giver.coopCashSent, 100);
    // A gift is counted as sent and must not show up as spent.
    EXPECT_EQ(giver.totalCashSpent, 0);
}

TEST(Cash, ComesAsTheRulesOfTheModeSay) {
    SmallMatch match([](SmallMatch& m) {
        Poor(m);
        m.game->behaviors = {Make<BonusCashPerRoundModel>(
                                 "bonus", [](BonusCashPerRoundModel& b) { b.baseCash = 100, b.roundMultiple = 1; }),
                             Make<ShieldPerRoundModel>("shield", [](ShieldPerRoundModel& s) { s.shieldPerRound = 5; })};
    });
    match.Run();
    match.sim.OnRoundStart(0);
    EXPECT_EQ(match.sim.Shield(), 5);
    match.sim.OnRoundEnd(0);
    // Rounds count from 0, so the first pays 100 + 1 * 1 = 101. Round 39 pays 100 + 40 = 140,
    // which doubleCash makes 280.
    EXPECT_EQ(match.sim.GetCash(-1), 101);
    match.sim.doubleCash = true;
    match.sim.OnRoundEnd(39);
    EXPECT_EQ(match.sim.GetCash(-1), 101 + 280);
}

TEST(Lives, AreGainedSlowlyAboveTheSoftCap) {
    struct Case {
        float before, set, after;
        int immunity = 0;
    };
    // Lives up to 1000 count in full, and a gain of 100 above that gives 5: from 990 to 1100 the
    // first 10 are whole, which makes 1005. A gain of 1 is still 1, and 5000 is the end. Losses
    // are never reduced, but immunity stops them.
    for (const Case& c : {Case{990, 1100, 1005},
                          {1200, 1300, 1205},
                          {1200, 900, 900},
                          {1000, 1001, 1001},
                          {100, 50, 50},
                          {100, 50, 100, 1},
                          {4990, 9000, 5000}}) {
        SmallMatch match;
        match.Begin();
        // This sets the start value directly, even above 1000, where SetHealth would cut the gain
        // down.
        match.sim.SandboxModifyHealth(c.before);
        match.sim.immunity = c.immunity;
        match.sim.SetHealth(c.set);
        EXPECT_EQ(match.sim.Health(), c.after) << c.before << " to " << c.set;
    }
}

TEST(Lives, AreLostBehindTheShield) {
    SmallMatch match(Poor);
    Simulation& sim = match.sim;
    int changes = 0;
    const auto connection = sim.OnHealthChanged.Connect([&changes] { ++changes; });
    sim.SandboxModifyHealth(100);
    sim.SetShield(10);
    sim.TakeDamage(10);
    EXPECT_EQ(sim.Shield(), 0);
    EXPECT_TRUE(sim.noLivesLost);
    match.Run();
    EXPECT_EQ(changes, 0);

    sim.SetShield(10);
    // The shield takes 10 and the lives the other 5. The hit of 0 after it must change nothing,
    // and the three ticks report a single change.
    sim.TakeDamage(15);
    sim.TakeDamage(0);
    EXPECT_EQ(sim.Shield(), 0);
    EXPECT_EQ(sim.Health(), 95);
    EXPECT_FALSE(sim.noLivesLost);
    match.Run(3);
    EXPECT_EQ(changes, 1);

    sim.SetShield(20);
    sim.immunity = 1;
    // Immunity keeps the shield from falling, but it may still rise, up to the maxShield of 25.
    sim.SetShield(5);
    EXPECT_EQ(sim.Shield(), 20);
    sim.SetShield(40);
    EXPECT_EQ(sim.Shield(), 25);
}

TEST(Lives, ComeBackInTheSandbox) {
    SmallMatch match(Poor);
    match.sim.SetSandbox(true);
    // The lives come back to this value and not to the 3 set next, so SetHealth must leave it
    // alone.
    match.sim.lastSetHealth = 7;
    match.sim.SetHealth(3);
    match.Run();
    match.sim.TakeDamage(3);
    match.Run(300);  // it is noticed at the end of a tick, then five seconds go by
    EXPECT_EQ(match.sim.Health(), 0);
    match.Run();
    EXPECT_EQ(match.sim.Health(), 7);
}

}  // namespace
}  // namespace simulation
