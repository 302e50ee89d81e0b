// From the first scene to the main menu, and what the game's root does for the others.
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "app/RunningOnline.h"
#include "app/boot/DataConflictScreen.h"
#include "app/boot/Game.h"
#include "app/boot/TitleScreen.h"
#include "app/boot/UncaughtExceptions.h"
#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "host/Database.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "player/cloud/DataConflict.h"
#include "player/settings/SkuSettings.h"
#include "services/ScriptedHost.h"
#include "util/CapturedLog.h"

namespace app {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct StartUp : RunningGame {
    void SetUp() override {}

    // The title has not looked at them yet when the game's root has come.
    void ReachTitleWith(const std::string& minimum, const std::string& current,
                        const std::string& page = "https://example.org/new") {
        while (!Game::instance) stage->RunFrame();
        std::const_pointer_cast<player::SkuSettings>(context.sku.Instance())->versions = {minimum, current, 3, page};
        Play("expect Play within 20\nwait 1");
    }
    void RestartAfterDays(int days) {
        loop.Skip(days * 24 * 3600);
        Game::instance->QueueRestartWholeGameFromScratch = true;
        stage->RunFrame();
    }

    util::CapturedLog log;
};

TEST_F(StartUp, AWindowThatIsTooSmallIsEnlarged) {
    for (const auto& [size, expected] :
         {std::pair<Vector2, Vector2>{{1024, 576}, {800, 600}}, {{801, 600}, {801, 600}}}) {
        device.size = size;
        Start();
        EXPECT_EQ(device.size, expected);
        TearDown();
    }
}

TEST_F(StartUp, AVersionBelowTheMinimumCannotBePlayed) {
    Start();
    ReachTitleWith("999.0", "999.0");
    Play("check\nkey Escape\nclick forceUpdatePopup/ok\nwait 1\nexpect forceUpdatePopup/ok\nexpect no popup/ok");
    EXPECT_THAT(device.openedAddresses, ElementsAre("https://example.org/new"));
    EXPECT_THAT(person->Run("controls").text, testing::Not(HasSubstr("Title/Play")));
}

TEST_F(StartUp, ANewerVersionIsOfferedOnceInItsIntervalWhereItCanBeFetched) {
    context.preferences.SetString("LastSeenUpdatePanel", "rubbish");
    Start();
    ReachTitleWith("0.1", "999.0", "");
    Play("expect no popup/ok within 0");
    RestartAfterDays(0);
    ReachTitleWith("0.1", "999.0");
    Play("check\nclick popup/cancel");
    EXPECT_EQ(log.CountOf("FAILED TO CHECK TIME LAST SEEN"), 1);

    RestartAfterDays(1);
    EXPECT_EQ(log.CountOf("Teardown scene: 'Global'"), 2);
    ReachTitleWith("0.1", "999.0");
    Play("expect no popup/ok within 0");
    RestartAfterDays(3);
    ReachTitleWith("0.1", "999.0");
    Play("expect popup/ok");
}

TEST_F(StartUp, AClickCutsTheTitlesEntranceShort) {
    Start();
    while (VistaHelpers::GetAllComponents<TitleScreen>().empty()) stage->RunFrame();
    const Animator& entrance = VistaHelpers::GetAllComponents<TitleScreen>()[0]->GetObject().Require<Animator>();
    Play("click px:20,20");
    EXPECT_NEAR(entrance.NormalizedTime(), 0.85f, 0.05f);
}

TEST_F(StartUp, ADeveloperClearsTheProfileOnTheTitle) {
    RunningGame::SetUp();
    CurrentPlayer().Save();
    RestartAfterDays(0);
    Play("expect Play within 20\nwait 1");
    VistaHelpers::FindObject(VistaHelpers::GetAllComponents<TitleScreen>()[0]->GetObject(), "DebugUI")->SetActive(true);
    Play("click ClearDataButton\nexpect ClearDataButton \"Clear Data\"\ncheck\nclick CloseButton");
    Play("click Play\nexpect TutorialScreen");
    EXPECT_FALSE(Profile().HasCompletedTutorial());
    EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
}

TEST_F(StartUp, APlayerWhoCannotBeLoadedEndsItWithTheNameOfThatStep) {
    Start();
    Play("expect Play within 20");
    const std::string players = context.paths.folders.data + "/zelk";
    std::filesystem::remove_all(players);
    std::ofstream(players) << "in the way";
    Play("click Play\nexpect \"Load player has failed\"\nexpect \"Step 1 of 10\"\nwait 5\ncheck");
    EXPECT_FALSE(UI::instance);
    EXPECT_EQ(log.CountOf("Load player: "), 1);
}

TEST_F(StartUp, AHostThatIsIllIsNotMissed) {
    services::ScriptedHost ill;
    ill.Respond({503, "<html>Service unavailable</html>", "text/html"});
    online.settings.UseHost(ill.Url());
    Start();
    online.network.isOffline = false;
    PassTitle();
    EnterHomeScreen();
    EXPECT_FALSE(ill.TakeRequests().empty());
    EXPECT_FALSE(context.timer.online);
    EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
}

TEST_F(StartUp, TheFirstExceptionThatReachesAFrameEndsTheGameAndIsShown) {
    Start();
    EXPECT_TRUE(EndAfterException("the first"));
    EXPECT_FALSE(EndAfterException("the second"));
    EXPECT_EQ(stage->ExitStatus(), 1);
    EXPECT_EQ(log.CountOf("TX APP QUIT. Log:the first\nStack:"), 1);
    ExplainEnd(device, "the first", "/tmp/vezado.log");
    EXPECT_THAT(device.messages, ElementsAre("the first\n\nThe log is in /tmp/vezado.log"));
}

TEST_F(StartUp, AStepThatThrowsIsNamedInThatVeryFrame) {
    Start();
    const ResourceLoader withoutGameData(home.PathOf("nothing"), home.PathOf("data"), home.PathOf("cache"));
    std::string thrown;
    stage->StopListening(loop.onException);  // which fails a test
    stage->Listen(loop.onException, [&](std::string_view what) { thrown = what; });
    for (int frame = 0; frame < 2000 && thrown.empty(); ++frame) stage->RunFrame();
    EXPECT_THAT(thrown, HasSubstr("is missing"));
    const std::string shown = VistaHelpers::GetAllComponents<InitialLoadingScreen>()[0]->SubText->ShownText();
    EXPECT_THAT(shown, HasSubstr("has failed"));
}

TEST(StartUpDeathTest, WhatAnotherThreadThrowsIsLoggedBeforeTheEnd) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto fail = [] {
        std::set_terminate(UnhandledExceptionHandler);
        std::thread([] { throw std::runtime_error("lost"); }).join();
    };
    EXPECT_DEATH(fail(), "UnhandledExceptionHandler caught: lost.*StackTrace: .*Runtime terminating: True");
}

TEST(StartUpDeathTest, ANullPointerIsLoggedBeforeTheEnd) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto fail = [] {
        ExplainCrashes(false);
        int* volatile nothing = nullptr;
        *nothing = 1;
    };
    EXPECT_DEATH(fail(), "Crash: mostly by .* that found nothing|null pointer|Sanitizer");
}

using GameRoot = RunningGame;

TEST_F(GameRoot, TheConflictScreenTellsAgeAndRankOfBothProfiles) {
    const models::RankInfoModel &first = GameData().GetRankInfo(0), &second = GameData().GetRankInfo(1);
    const struct {
        double secondsAgo, rank, xp;
        std::string age, progress;
    } cases[] = {
        {59, 0, 0, "59 s", fmt::format("0/{}", first.xpNeededThisLevel)},
        {-500, 1, first.totalXpNeeded + 40, "0 s", fmt::format("40/{}", second.xpNeededThisLevel)},
        {90, 9999, 0, "1 min", "Highest rank"},
        {3599.5, 9999, 0, "59 min", "Highest rank"},
        {25 * 3600, 9999, 0, "1 d", "Highest rank"},
    };
    for (const auto& one : cases) {
        const auto profile = std::make_shared<player::ProfileModel>();
        profile->timeStamp = player::UtcNow() - util::TimeSpan::FromSeconds(one.secondsAgo);
        profile->rank = one.rank;
        profile->xp = one.xp;
        player::DataConflictException conflict;
        conflict.LocalData = profile;
        conflict.ResolveWithLocal = [] { return Task<>::Resolved(); };
        const Task<> choice = DataConflictScreen::LoadDataConflictScene()->ResolveConflict(conflict);
        Play(fmt::format("expect local/Time \"Saved {} ago\"\nexpect local/Xp \"{}\"", one.age, one.progress));
        Play("expect remote/Time \"Nothing is saved here\"\nexpect no remote/figures\nclick useRemote refused");
        EXPECT_TRUE(choice.IsPending());
        Play("click useLocal\nexpect no DataConflict\nwait 0.5");
        EXPECT_TRUE(choice.IsResolved());
    }
}

TEST_F(GameRoot, ARewardIsAFifthTheSecondTimeAndInCoop) {
    const float full = GameData().GetVezadoMoneyReward("Hard", "Expert");
    const auto reward = [](Text mode, bool outsideGame, bool coop) {
        return Game::GetVezadoMoneyReward("TownCentre", "Hard", "Expert", mode, GameData(), outsideGame, coop);
    };
    CurrentPlayer().CompleteMode("TownCentre", "Hard", "Derorevivi", true);
    EXPECT_EQ(reward("Clicks", false, false), full);
    EXPECT_EQ(reward("Clicks", true, false), full * 1.5f);
    EXPECT_EQ(reward("Standard", true, true), full / 5);
    EXPECT_EQ(reward("Derorevivi", true, false), full / 5 * 1.5f);
}

TEST_F(GameRoot, TearsDownOneObjectOrOneScene) {
    const Weak<Object> named = Object::Create("Leftover"), other = Object::Create("Other");
    for (const char* name : {"Leftover", "Nobody"}) Game::DestroyNamedObject(name);
    EXPECT_FALSE(named);
    EXPECT_TRUE(other);

    engine::Scene& gallery = stage->PrepareScene("Gallery");
    for (const char* name : {"Gallery", "Nowhere"}) Game::AggressiveTeardownScene(name);
    EXPECT_TRUE(gallery.Roots().empty());
    EXPECT_TRUE(UI::instance);
}

using WithHost = RunningOnline;

TEST_F(WithHost, TheSyncIndicatorIsForAccountsAndShowsHowOverdueTheSyncIs) {
    stage->GetDocuments().Library().Add("sync.xml", R"(<document><Canvas><SyncIndicator>
        <Image name="SyncCooldown"/><Image name="SyncOverdue"/></SyncIndicator></Canvas></document>)");
    engine::Scene& scene = stage->GetDocuments().Build("sync.xml", "Sync");
    scene.Activate();
    const auto images = VistaHelpers::GetAllComponents<Image>("Sync");
    stage->RunFrame();
    EXPECT_FALSE(images[0]->GetObject().IsActive());

    LogIn("ann@example.org");
    Play("wait 1");
    CurrentPlayer().LastSyncTime =
        player::UtcNow() - util::TimeSpan::FromSeconds(1.5 * CurrentPlayer().Options.AutoSyncPeriodSeconds);
    stage->RunFrame();
    EXPECT_TRUE(images[0]->GetObject().IsActive());
    EXPECT_EQ(images[0]->fill, 1);
    EXPECT_NEAR(images[1]->fill, 0.5f, 0.01f);
}

TEST_F(WithHost, AnAttributionIsReportedOnceInAProfilesLifeUnlessItIsLimited) {
    const auto reported = [this] {
        Play("wait 0.1");
        std::vector<std::string> forms;
        for (auto rows = host->database.Query("SELECT form FROM events WHERE name = 'iadAttribution'", {});
             rows.Next();)
            forms.push_back(rows.Text(0));
        return forms;
    };
    const char* answer = R"({"iadattribution": true, "iadkeyword": "melons", "iadadgroupid": 7, "iadcampaignid": 9})";
    Game::RecieveAttribution("Limited");
    Game::RecieveAttribution(answer);
    EXPECT_THAT(reported(), testing::IsEmpty());

    Profile().sentAttribution = false;
    for (int time = 0; time < 2; ++time) Game::RecieveAttribution(answer);
    EXPECT_THAT(reported(), ElementsAre(HasSubstr("keyword=melons&adgroup_id=7&campaign_id=9&attribution=true")));
}

}  // namespace
}  // namespace app
