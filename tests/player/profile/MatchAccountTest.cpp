/*
 * Follows what a player pays into a match and what comes back on leaving it. BeginMatch opens an
 * account in the profile, spending and consuming are noted there, and SettleExpense answers a
 * single expense. LeaveMatch then closes it, handing back what the given saved state doesn't
 * cover. Several tests write and reread the profile in between, since the account has to survive a
 * kill.
 */
#include "player/MapSaveDataModel.h"
#include "player/PlayerTest.h"

namespace player {
namespace {

struct Account : PlayerTest {
    // Leaves 500 money, 3 spikes and 2 towers. These are handed out before BeginMatch, so they
    // aren't expenses of the match.
    void SetUp() override {
        PlayerTest::SetUp();
        player.GainVezadoMoney(500, "test");
        player.AddPower("RoadSpikes", 3);
        player.AddInstaTower("DartVezado", {0, 2, 0}, 2);
        player.BeginMatch(id, false);
    }
    // One call brings the holdings from 500, 3, 2 to 400, 2, 1, and a second to 300, 1, 0.
    void Spend() {
        player.SpendOnMatch(100, "test");
        player.ConsumePower("RoadSpikes", 1);
        player.ConsumeInstaTower("DartVezado", {0, 2, 0});
    }
    // A state saved at this moment: it carries the number of the last expense so far, so whatever
    // is spent later isn't in it.
    std::shared_ptr<MapSaveDataModel> SavedMatch() const {
        const auto saved = std::make_shared<MapSaveDataModel>();
        saved->uniqueID = id;
        saved->savedMapsId = "Meadow";
        saved->lastExpense = profile.matchAccount.lastExpense;
        return saved;
    }
    // What the next start finds after a kill.
    void Reload() { player.Data = std::make_shared<ProfileModel>(json::Read<ProfileModel>(json::Write(*player.Data))); }
    void ExpectHeld(int acorns, int powers, int towers) {
        EXPECT_EQ(player.GetVezadoMoney(), acorns);
        EXPECT_EQ(player.GetPowerUseCount("RoadSpikes"), powers);
        EXPECT_EQ(player.GetNumberOfInstaTowers(), towers);
    }

    // Shared by BeginMatch and SavedMatch, which ties a saved state to its match.
    const util::Guid id = util::Guid::New();
};

TEST_F(Account, WhatNoSavedStateHoldsComesBackOnce) {
    Spend();
    // Lies between the two spendings, so the first stays paid and the second comes back: 300 + 100
    // = 400.
    const auto saved = SavedMatch();
    Spend();
    ExpectHeld(300, 1, 0);
    Reload();
    // The second round stands for another start with the same state, which must not pay out again.
    for (int start = 0; start < 2; ++start) {
        player.LeaveMatch(saved);
        ExpectHeld(400, 2, 1);
    }
    EXPECT_EQ(player.Data->savedMaps["Meadow"], saved);
    // Still the 3 spikes from SetUp: one that is handed back doesn't count as newly gained.
    EXPECT_EQ(player.GetAnalyticsInfo().powerHistory["RoadSpikes"], 3);

    player.BeginMatch(id, false);  // resumed, and left in its first round
    Spend();
    player.LeaveMatch(nullptr);
    ExpectHeld(400, 2, 1);
}

TEST_F(Account, WhatTheMatchRefusesIsReturnedOnce) {
    Spend();
    // A refusal returns the item at once and closes that expense. Leaving then returns just the
    // 100 money; counting the items again would give 4 spikes and 3 towers.
    player.SettleExpense({.instaTower = "DartVezado", .tiers = {0, 2, 0}}, false);
    player.SettleExpense({.power = "RoadSpikes"}, false);
    ExpectHeld(400, 3, 2);
    player.LeaveMatch(nullptr);
    ExpectHeld(500, 3, 2);
}

TEST_F(Account, AMatchThatIsOverKeepsWhatItHasCostAndIsNotResumed) {
    const auto saved = SavedMatch();
    Spend();
    // Once ended, the match neither refunds the spending nor stores the state passed to
    // LeaveMatch, even after a reload.
    player.EndMatch();
    Reload();
    player.LeaveMatch(saved);
    ExpectHeld(400, 2, 1);
    EXPECT_TRUE(player.Data->savedMaps.IsEmpty());
}

TEST_F(Account, AStateFromBeforeTheWinGoesOnAsWon) {
    // Two separate states: the one stored in the profile is marked by WinMatch itself, the other
    // when it is handed to LeaveMatch after the reload.
    const auto saved = SavedMatch(), older = SavedMatch();
    player.Data->savedMaps["Meadow"] = older;
    player.WinMatch();
    EXPECT_TRUE(older->matchWon);
    Reload();
    player.LeaveMatch(saved);
    EXPECT_TRUE(saved->matchWon);
}

TEST_F(Account, ASharedMatchGivesBackWhatItHasNotAnswered) {
    // Has to be set before BeginMatch. The account then also refunds without an id or a saved
    // state, unlike the unsaved match tested below.
    context.choice.selectedCoopMode = true;
    player.BeginMatch({}, false);
    Spend();
    Spend();
    // Each answer settles one of two equal expenses, so one of each kind is still open and returns
    // on leaving.
    player.SettleExpense({.vezadoMoney = 100}, true);
    player.SettleExpense({.power = "RoadSpikes"}, true);
    player.SettleExpense({.instaTower = "DartVezado", .tiers = {0, 2, 0}}, true);
    Reload();
    player.LeaveMatch(nullptr);
    ExpectHeld(400, 2, 1);
}

TEST_F(Account, AMatchThatIsNeverSavedGivesNothingBack) {
    // An empty id replaces the match begun in SetUp. With no saved state to fall back on, the
    // spending is final.
    player.BeginMatch({}, false);
    Spend();
    player.LeaveMatch(nullptr);
    ExpectHeld(400, 2, 1);
}

}  // namespace
}  // namespace player
