/*
 * Checks races from the score arithmetic up to the prize popup. The first tests call the scoring
 * functions directly. Most of the rest use a fixture that runs the game against a host of its own:
 * short scripts click through the screens, the game sends its times over the connection, and the
 * tests read the outcome back from the profile, the leaderboard and the host's event table. Host
 * and game have separate clocks, so time is moved on the host and then fetched by the game. The
 * last two tests walk the race and challenge data itself, looking for unfair time limits and for
 * gaps in the calendar.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include "app/RunningGame.h"
#include "app/live/ChallengeView.h"
#include "app/live/RaceEventScreen.h"
#include "app/live/RaceScores.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AchievementCatalogue.h"
#include "app/progression/AchievementManager.h"
#include "host/Database.h"
#include "maps/MapSet.h"
#include "models/game/GameModel.h"
#include "models/rounds/RoundModels.h"
#include "player/settings/SkuSettings.h"
#include "services/accounts/AccountController.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

using player::RaceBadgeType;
using enum RaceBadgeType;
using testing::ElementsAre;
using testing::IsEmpty;

// Ranks count from zero, so 0 is the winner and 2 of 3 is third place. The first places have tiers
// of their own, however few took part; after them the share decides, with its limits included: 10
// of 1000 is still DoubleGold and 11 is not, 750 is still Bronze and 751 gets nothing. A rank of
// -1 or a total of 0 gives no tier.
TEST(RaceScores, TiersGoByPlaceThenByShare) {
    const struct {
        int rank, total;
        std::optional<RaceBadgeType> tier;
    } cases[] = {{-1, -1, {}},           {0, 1, BlackDiamond},   {2, 3, BlueDiamond},
                 {10, 1000, DoubleGold}, {11, 1000, GoldSilver}, {150, 1000, DoubleSilver},
                 {750, 1000, Bronze},    {751, 1000, {}},        {5, 0, {}}};
    for (const auto& [rank, total, tier] : cases) EXPECT_EQ(races::TierOfRank(rank, total), tier) << rank;
}

TEST(RaceScores, AreWrittenAsOtherPlayersReadThem) {
    // A score is 999,999,999 less the time in whole milliseconds, so that faster runs score
    // higher. 0.5009 s is cut to 500 ms, which leaves 999,999,499.
    EXPECT_EQ(races::ScoreOfTime(0.5009f), 999'999'499);
    // 4,600,000 ms are 4600 s, or 1 h 16 min 40 s; the hours appear in the text only when there
    // are some, as "00:21.50" further down shows.
    EXPECT_EQ(races::TimeTextOfScore(999'999'999 - 4'600'000), "01:16:40.00");
    races::MedalData medals;
    EXPECT_EQ(races::MetadataOf("Player1", 12, medals), "Player1,12,0,0,0,0,0,0,0,0");
    // Eight medal counts follow the name and the number, in index order, so index 7 is the last
    // field.
    medals[7] = 4;
    EXPECT_EQ(races::MetadataOf("Ann", 30, medals), "Ann,30,0,0,0,0,0,0,0,4");
}

TEST(RaceScores, AnyMetadataGivesARow) {
    const auto badges = [](const char* text) { return races::Racer::FromMetadata(text).badges; };
    using Count = races::BadgeCount;
    // The counts 3, 2 and 1 fill the row, and the fourth one that is not zero, the 5 at the end,
    // is left out.
    EXPECT_THAT(badges("Ann,9,0,3,0,0,2,0,1,5"),
                ElementsAre(Count{RedDiamond, 3}, Count{GoldSilver, 2}, Count{Silver, 1}));
    // A negative count, a word and a number too large for an int each give no badge, and do not
    // keep the fields after them from being read.
    EXPECT_THAT(badges("Ann,9,-1,x,99999999999,1,1,1,0,0"), ElementsAre(Count{DoubleGold, 1}, Count{GoldSilver, 1}));
    // A comma within the name makes one field too many. Which count belongs to which badge is then
    // unclear, so the row shows none.
    EXPECT_THAT(badges("Ann,Bo,9,1,1,1,1,1,1,1,1"), IsEmpty());
    EXPECT_EQ(races::Racer::FromMetadata("").name, "");
    EXPECT_EQ(races::Racer::FromMetadata("Vera Müller,9").name, "Vera Müller");
}

constexpr std::int64_t kMinute = 60'000, kDay = 24 * 60 * kMinute;
constexpr std::int64_t kSaturdayOfTheVillageSprint = 1'898'078'400'000;  // 2030-02-23, noon

// Ann is logged in at a real host, and has 120 acorns.
struct Race : RunningGame {
    // The members are built before this body runs, so the host already has an address here. Game
    // and host start from the same date.
    Race() : RunningGame(kSaturdayOfTheVillageSprint) { online.settings.UseHost(server.Url()); }

    void SetUp() override {
        RunningGame::SetUp();
        online.network.isOffline = false;
        Profile().vezadoMoney = 120;
        for (const char* seen : {"RateGame", "ft_upgradesreminder", "ft_whitequorbs", "ft_camoquorbs", "ft_blackquorbs",
                                 "ft_regrowquorbs"})
            CurrentPlayer().SeenEvent(seen);
        loop.Await(CurrentPlayer().ZelkAccountController->LogPlayerIn(host::NewSession(api, "Ann@example.org")));
        // Skipping nothing still makes the game fetch the host's time, which has to happen before
        // the active race is looked up.
        LetPass(0);
        // Kept for the whole test, because later skips can end this race while its board and prize
        // are still asked for by ID. A race must be active at the start date.
        eventID = context.sku.GetActiveEvent(player::ServerEventType::Race)->id;
        EnterHomeScreen();
    }

    static host::HostOptions Options() {
        return {.webFolders = {ASSET_FOLDER "/../www"}, .startDate = kSaturdayOfTheVillageSprint};
    }
    // Moves the host's clock, then waits until the game has taken over the new time. Skipping on
    // the host alone would leave the game at the old hour.
    void LetPass(std::int64_t milliseconds) {
        server->clock.Skip(milliseconds);
        loop.Await(context.timer.RefreshServerDateTime());
    }
    void OpenRace() {
        Play("expect HomeScreen\nwait 1");
        RaceEventScreen::from = "MainMenu";
        MainMenu::instance->HomeUiScreen().CloseAndTransistionToRaceScreen();
        Play("expect RaceEventUI\nwait 0.5\ncheck");
    }
    // Every race begins with a word about its rules.
    void ReachTheStart() { Play("expect RaceBar\nwait 2\nclick \"OK\"\nwait 1"); }
    // She sends every round at once, and has lives enough to let them all pass.
    void RunTheRace(int idleSeconds = 0) {
        // Set before the first round goes out, since quorbs that get through would otherwise end
        // the run in defeat.
        Bridge().SetHealth(100'000);
        // The idle time falls after the first round is sent, while the race timer runs, so 10 idle
        // seconds make for a slower finish. With the 19 clicks that follow, 20 rounds are sent.
        Play(fmt::format("click sendRoundBtnW\nwait {}", 0.1 + idleSeconds));
        for (int round = 1; round < 20; ++round) Play("click sendRoundBtnW");
        Play("expect raceVictory within 200\nwait 1");
    }
    // Logs in by name and writes straight to the leaderboard, without a race being run. The name
    // "Ann" leads to the account that the game itself uses, so a test can give her a standing this
    // way.
    void SetScore(const std::string& name, int score, const std::string& metadata, Text race) {
        const auto account = host::LogIn(api, name + "@example.org");
        loop.Await(account->Scores_Set.Call(races::LeaderboardId(race), score, metadata, "NO_DECREASE",
                                            std::chrono::days(30)));
    }
    void Finish(const std::string& name, float seconds, Text race) {
        SetScore(name, races::ScoreOfTime(seconds), name + ",20,0,1,0,0,2,0,13,5", race);
    }
    // Returns 0 when she is not on the board. Times of real runs give scores close to a thousand
    // million, so the two cannot be confused.
    int OwnScore() {
        const auto standing =
            loop.Await(CurrentPlayer().ZelkAccount->Scores_GetRank.Call(races::LeaderboardId(eventID)));
        return standing && standing->rank >= 0 ? standing->score : 0;
    }
    // Counts the events of this name from all accounts. The short wait lets reports that are still
    // on their way arrive first.
    std::int64_t Reports(const std::string& name) {
        Play("wait 0.1");
        auto count = server->database.Query("SELECT COUNT(*) FROM events WHERE name = ?", {name});
        return count.Next() ? count.Number(0) : 0;
    }
    static int Badges(RaceBadgeType kind) { return static_cast<int>(Profile().raceMedalData[static_cast<int>(kind)]); }

    // The order of these three matters: the context is made from the host's settings, and the API
    // from the context. They are apart from the game's own context, so other players can log in
    // without replacing Ann.
    host::TestHost server{Options()};
    services::Context others{server.Settings()};
    services::Api api{others};
    Text eventID;
};

TEST_F(Race, IsEnteredWonRankedAndRewardedOnce) {
    Finish("Bruno", 21.5f, eventID);
    Finish("Cleo", 1800, eventID);
    OpenRace();
    Play(
        "expect no playBtnEntryCostObj\nclick playBtn\nexpect RaceBar\nwait 2\ncheck\nexpect raceTimerTxt \"00:00.00\"");
    // The first entry is free.
    EXPECT_EQ(Profile().vezadoMoney, 120);
    ReachTheStart();
    RunTheRace();
    Play("expect bestTimeObj\ncheck");
    const float time = Bridge().GetRaceTime();
    EXPECT_EQ(OwnScore(), races::ScoreOfTime(time));
    EXPECT_EQ(Profile().raceBestTimeForAchievements, time);
    EXPECT_EQ(AchievementManager::instance->GetAchievement(AchievementQuorbtona500).Measured(), 1);
    EXPECT_EQ(AchievementManager::instance->GetAchievement(AchievementRookieOfTheYear).Measured(), 1);

    // Bruno's 21.5 s and Cleo's 1800 s are chosen to lie on either side of her run, which puts her
    // second.
    Play(
        "click raceVictory/leaderboardBtn\nexpect Place1 \"Bruno\"\nexpect Place1 \"00:21.50\"\nexpect Place2 \"Ann\"\n"
        "expect playerGoldPanel \"2nd\"\nexpect no rewardsBtn\nwait 1\ncheck\nkey Escape\nexpect no EventLeaderboardUI");

    // A slower second go costs acorns, and leaves her time standing.
    Play("click retryForMMBtn\nclick paymentPopup/ok\nexpect no raceVictory\nexpect raceTimerTxt \"00:00.00\"");
    // The retry took 50 of the 120 acorns.
    EXPECT_EQ(Profile().vezadoMoney, 70);
    Play("wait 2");
    RunTheRace(10);
    Play("expect worseTimeObj\ncheck");
    EXPECT_GT(Bridge().GetRaceTime(), time);
    EXPECT_EQ(OwnScore(), races::ScoreOfTime(time));
    EXPECT_EQ(Profile().totalRacesEntered, 2);

    Play("click raceVictory/homeBtn");
    OpenRace();
    Play(
        "expect playBtnEntryCostObj \"50\"\nclick RaceEventUI/leaderboardBtn\nclick rewardsBtn\nexpect \"You are here\"\n"
        "wait 1\ncheck\nkey Escape\nexpect Place3 \"Cleo\"\nwait 1\nkey Escape\nexpect freeEntryObj\nwait 1");
    // The entry that cost 50 a moment ago is free again once these 31 minutes have passed.
    LetPass(31 * kMinute);
    Play("expect no playBtnEntryCostObj");

    // The screen goes with its race, whose prizes wait for half an hour more.
    LetPass((context.sku.GetEvent(eventID)->endDate - context.timer.CurrentOnlineTime()).TotalMilliseconds() + kMinute);
    Play("expect HomeScreen\nwait 1");
    EnterHomeScreen();
    Play("expect no \"The race has ended\"");
    LetPass(30 * kMinute);
    EnterHomeScreen();
    EnterHomeScreen();
    Play("expect \"The race has ended\"\ncheck");
    // The race stays on the list while the popup is open; confirming the popup is what takes it
    // off.
    EXPECT_TRUE(Profile().HasCompletedRace(eventID));
    Play("click titledOkPopup/ok\nwait 1\nkey Escape\nwait 1");
    EnterHomeScreen();
    Play("expect no \"The race has ended\"");
    // 400 acorns and one RedDiamond badge are the prize for second place, and coming home once
    // more must not add to them.
    EXPECT_EQ(Profile().vezadoMoney, 70 + 400);
    EXPECT_EQ(Badges(RedDiamond), 1);
    for (const char* report : {"startRace", "restartRaceForMM", "earntBadge", "earntTrophies"})
        EXPECT_EQ(Reports(report), 1) << report;
}

TEST_F(Race, TheTimeOfAFlaggedAccountIsKeptButNotSent) {
    // Written directly into the host's database for the account that is already logged in. Her
    // best time then stays in the profile, while the board remains empty.
    server->database.Run("INSERT INTO balances VALUES (?, 'TX_ACCDATA', 'OxLDR', 1)",
                         {CurrentPlayer().ZelkAccount->ID});
    OpenRace();
    Play("click playBtn");
    ReachTheStart();
    RunTheRace();
    EXPECT_EQ(Profile().raceEventBestTime, Bridge().GetRaceTime());
    EXPECT_EQ(Reports("hackerDetected"), 1);
    Play("click raceVictory/leaderboardBtn\nexpect noticeTxt \"" + GetText("RaceBoardEmpty") + "\"\nwait 1\ncheck");
    Play("expect no playerGoldPanel\nkey Escape\nclick raceVictory/homeBtn\nexpect HomeScreen");
}

TEST_F(Race, ThePrizesAskForTheRankThatTheBoardCouldNotGet) {
    Finish("Ann", 90, eventID);
    OpenRace();
    server.Stop();
    Play("click leaderboardBtn\nclick titledOkPopup/ok\nexpect noticeTxt \"" + GetText("RaceBoardUnreachable") +
         "\"\ncheck");
    server.Start();
    // The board is not opened again after the host returns, so her rank can only come from a new
    // request made for the prizes.
    Play("click rewardsBtn\nexpect \"You are here\"");
}

TEST_F(Race, TheWayBackFromTheHeroesFindsTheRaceOrItsEnd) {
    OpenRace();
    Play(
        "click changeHero\nexpect no RaceEventUI\nwait 1\nkey Escape\nexpect RaceEventUI/mapName \"Village Sprint\"\nwait 1");
    Play("click changeHero\nexpect no RaceEventUI\nwait 1");
    // Four days on, the race has ended while she is among the heroes, so the way back leads home
    // instead of to a race that is gone.
    LetPass(4 * kDay);
    Play("key Escape\nexpect HomeScreen\nwait 1\nexpect no RaceEventUI\nclick HomeScreen/Play\nexpect MapSelectScreen");
}

TEST_F(Race, CanBeTriedAgainAfterADefeatAndLeavesNothingToTheNextMatch) {
    OpenRace();
    Play("click playBtn");
    ReachTheStart();
    Play("key Shift+Space\nwait 1");
    EXPECT_TRUE(Bridge().HasGameStarted());
    // Brings about the defeat at once, without waiting for quorbs to get through.
    Bridge().SetHealth(0);
    Play("click retryForMMButton\nclick paymentPopup/ok\nexpect raceTimerTxt \"00:00.00\"");
    EXPECT_EQ(Profile().vezadoMoney, 70);
    Play("wait 1\nkey Escape\nclick homeButton\nclick titledOkCancelPopup/ok\nexpect HomeScreen\nwait 1");
    // Giving up after a defeat must not leave a race that waits for a prize.
    EXPECT_FALSE(Profile().HasCompletedRace(eventID));

    Play("click HomeScreen/Play\nclick TownCentre\nclick Easy\nclick Standard\nexpect Shop\nwait 2\nexpect no RaceBar");
    // An ordinary match on Easy must get its own last round, not the one that the race's rules had
    // set.
    EXPECT_EQ(Bridge().GetEndRound(), 39);
}

TEST_F(Race, AHostThatGoesAwayCostsNeitherAcornsNorTheTime) {
    // Uses up the free entry beforehand. The next one costs 50 acorns, so a charge for a start
    // that fails would show.
    Profile().EnteredRace(eventID, context.timer.CurrentOnlineTime());
    OpenRace();
    server.Stop();
    Play("click playBtn\nexpect \"This needs a connection to the server.\"\nclick titledOkPopup/ok");
    EXPECT_EQ(Profile().vezadoMoney, 120);
    Play("click leaderboardBtn\nclick titledOkPopup/ok\nexpect notice\nwait 1\nkey Escape");

    server.Start();
    Play("click playBtn");
    ReachTheStart();
    EXPECT_EQ(Profile().vezadoMoney, 70);
    server.Stop();
    RunTheRace();
    // Escape does not close this popup, and trying again while the host is still away brings it
    // back, so the time cannot be lost by accident.
    Play("expect \"Time not sent\"\nkey Escape\nclick \"Try again\"\nwait 1\nexpect \"Time not sent\"");
    server.Start();
    Play("click \"Try again\"\nwait 1\nexpect no \"Time not sent\"");
    EXPECT_EQ(OwnScore(), races::ScoreOfTime(Bridge().GetRaceTime()));
}

TEST_F(Race, ATimeThatTheHostDidNotTakeIsSentFromTheMenu) {
    OpenRace();
    Play("click playBtn");
    ReachTheStart();
    server.Stop();
    RunTheRace();
    // Read now, while the match is still there to ask.
    const int score = races::ScoreOfTime(Bridge().GetRaceTime());
    Play(
        "expect \"Time not sent\"\nclick titledOkCancelPopup/cancel\nwait 1\nclick raceVictory/homeBtn\nexpect HomeScreen");
    server.Start();
    // Declining to try again sent nothing, and neither did the host's return; the score goes out
    // on the next visit to the home screen.
    EXPECT_EQ(OwnScore(), 0);
    EnterHomeScreen();
    Play("wait 1");
    EXPECT_EQ(OwnScore(), score);
}

TEST_F(Race, OddScoresOfOthersLeaveTheBoardWhole) {
    // Nothing is deducted, so this is a time of zero. It holds first place but gets no row, which
    // is why the board begins with Place2.
    SetScore("Zero", races::MAX_SCORE_TO_DEDUCT_FROM, "Zero,1,0,0,0,0,0,0,0,0", eventID);
    SetScore("Mute", races::ScoreOfTime(30), "", eventID);
    SetScore("Tags", races::ScoreOfTime(31), "<b>Tags,1,many,0,0,0,0,0,0,2", eventID);
    // Times from 40 to 139 s. Racers 0 to 50 beat Ann's 90.5 s, and with the three odd scores that
    // makes 54 ahead of her: place 55 of 104, while the list ends at place 100.
    for (int i = 0; i < 100; ++i) Finish(fmt::format("Racer{}", i), 40.f + i, eventID);
    Finish("Ann", 90.5f, eventID);
    OpenRace();
    Play(
        "click leaderboardBtn\nexpect Place2 \"Somebody\"\nexpect no Place1\nexpect Place3 \"<b>Tags\"\n"
        "expect playerGoldPanel \"55\"\nexpect playerGoldPanel \"Top 75%\"\nwait 1\ncheck\n"
        "wheel list/view 200\nwait 1\nexpect Place100\nexpect no Place101");
    EXPECT_FALSE(Frame::BlockedInput());
}

TEST_F(Race, APrizeWaitsUntilItIsGranted) {
    LetPass(7 * kDay);
    const Text nextID = context.sku.GetActiveEvent(player::ServerEventType::Race)->id;
    // She is alone on both boards, so each race owes her a first place and one BlackDiamond.
    for (const Text race : {eventID, nextID}) {
        Finish("Ann", 120, race);
        Profile().CompletedRace(race);
    }
    LetPass(4 * kDay);

    // A visit without a connection must neither grant a prize nor drop a race from the list.
    online.network.isOffline = true;
    EnterHomeScreen();
    online.network.isOffline = false;
    EXPECT_THAT(Profile().completedRaceEventIds, ElementsAre(eventID, nextID));

    // Another popup takes the place of the first race's; the second race's comes after it.
    EnterHomeScreen();
    Play("expect \"You came 1st with a time of 02:00.00.\"");
    PopupScreen::instance->ShowInternetPopup();
    Play(
        "wait 1\nclick titledOkPopup/ok\nexpect \"The race has ended\"\nclick titledOkPopup/ok\nwait 1\nkey Escape\nwait 1");
    // The first race lost its popup before she confirmed it, so it still waits; only the second
    // has been granted.
    EXPECT_THAT(Profile().completedRaceEventIds, ElementsAre(eventID));
    EXPECT_EQ(Badges(BlackDiamond), 1);

    EnterHomeScreen();
    Play("click titledOkPopup/ok\nwait 1");
    EXPECT_THAT(Profile().completedRaceEventIds, IsEmpty());
    EXPECT_EQ(Badges(BlackDiamond), 2);
}

TEST_F(Race, OnlyTheHostOnWhichSheRacedCanSayThatThereIsNoPrize) {
    // The preference under this key tells which account ran the race. A host that finds no score
    // is believed only if that account fits: her own ID or "guest" lets the race go, while one
    // from elsewhere keeps it waiting.
    const std::string key = "racer of " + std::string(eventID.View());
    LetPass(4 * kDay);
    const auto isKeptWithout = [&](const std::string& racer) {  // a score, on a host that knows her
        // Set afresh on each call, since a visit that finds no prize takes the race off the list.
        Profile().completedRaceEventIds = {eventID};
        context.preferences.SetString(key, racer);
        EnterHomeScreen();
        return Profile().HasCompletedRace(eventID);
    };
    EXPECT_TRUE(isKeptWithout("an account elsewhere"));
    EXPECT_TRUE(isKeptWithout(""));
    EXPECT_FALSE(isKeptWithout(CurrentPlayer().ZelkAccount->ID));
    EXPECT_FALSE(isKeptWithout("guest"));
}

// The fastest run there can be sends every round at once, and pops the last quorb as it comes out.
TEST_F(Race, NoHonestTimeIsTakenForACheat) {
    const player::Races& races = context.sku.Instance()->gameEvents.races;
    const auto& rounds = GameData().GetRoundSet().rounds;
    for (const auto& [id, race] : races.raceIDs) {
        const player::StartRules& rules = race.challenge->startRules;
        // Rounds count from 1 and are looked up at round - 1, so a start round of 0 has to be
        // raised.
        const int first = std::max(rules.round, 1);
        float fastest = 0;
        for (int round = first; round <= rules.endRound; ++round) {
            const float sentAt = static_cast<float>(round - first) * races.settings.roundSendDelay;
            // Emission times are in sixtieths of a second: one at 120 in the third round comes out
            // two send delays and 2 s after the start. The maximum runs over all rounds, because a
            // long early round can outlast the last one.
            for (const auto& emission : rounds[round - 1]->Emissions())
                fastest = std::max(fastest, sentAt + emission->time / 60);
        }
        // The limit may not exceed the fastest possible run, or an honest player would be flagged.
        // The check below keeps it above half of that, so that it still catches something.
        EXPECT_LE(race.detectionThreshold.minimumSeconds, fastest) << id.View();
        EXPECT_GT(race.detectionThreshold.minimumSeconds, fastest / 2) << id.View();
    }
}

// He has won nothing, so only the Beginner maps are open, and he has taken the first tower that each rank offered.
TEST_F(Race, APlayerOfRank20HasAChallengeEveryDayAndARaceEveryWeekForTenYears) {
    // With this on, every tower would count as owned and the check would prove nothing.
    CurrentPlayer().debugUnlockAllTowers = false;
    for (const auto& [set, count] : {std::pair{"Primary", 5}, {"Military", 5}, {"Magic", 5}, {"Support", 4}}) {
        for (int i = 0; i < count; ++i) {
            // Asked for again on each pass, since taking a tower can change what is offered next.
            // There are 19 picks in all, and an empty offer is passed over.
            const std::vector<Text> offered = CurrentPlayer().GetTowerList(set);
            if (!offered.empty()) CurrentPlayer().UnlockTower(offered.front());
        }
    }
    // Playable means that the map is open and that she owns at least three of the towers the
    // challenge allows.
    const auto canPlay = [](player::DailyChallengeModel& dcm) {
        const auto hasTower = [](const player::TowerData& entry) {
            return CurrentPlayer().HasUnlockedTower(entry.tower);
        };
        return CurrentPlayer().IsMapOpen(MapOfChallenge(dcm).id) &&
               std::ranges::count_if(dcm.GetAvailableTowers(GameData()), hasTower) >= 3;
    };

    const auto settings = context.sku.Instance();
    int daysWithoutRace = 0;
    // Days are counted from the start date. 366 days to the year leaves room for leap days, so ten
    // full years are covered.
    for (int day = -4 * 365; day < 10 * 366; ++day) {  // from the calendar's first weeks
        const auto offset = util::TimeSpan::FromDays(day);
        const auto daily = context.sku.GetDailyChallenge(player::ChallengeType::Regular, offset);
        ASSERT_TRUE(daily && canPlay(*daily)) << "day " << day;

        const auto event = context.sku.GetActiveEvent(player::ServerEventType::Race, offset);
        const player::Race* race = event ? settings->gameEvents.races.GetRaceForId(event->metadata.id) : nullptr;
        // A day with no race counts the same as one whose race cannot be played. A playable race
        // sets the count back to 0, so six days in a row may pass without one and the seventh
        // fails.
        daysWithoutRace = race && canPlay(*race->challenge) ? 0 : daysWithoutRace + 1;
        ASSERT_LT(daysWithoutRace, 7) << "day " << day;
    }
}

}  // namespace
}  // namespace app
