// What the main menu does by itself, and what needs an account.
#include <gmock/gmock.h>

#include "app/RunningOnline.h"
#include "app/boot/Game.h"
#include "app/menus/Friends.h"
#include "app/menus/MainMenu.h"
#include "app/progression/AchievementManager.h"
#include "json/Json.h"
#include "player/MapSaveDataModel.h"
#include "player/TestDevice.h"
#include "player/files/File.h"
#include "player/settings/SkuSettings.h"
#include "services/ScriptedHost.h"
#include "services/web/AccountPanel.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {
namespace {

using Home = RunningOnline;

TEST_F(Home, AsksAGuestToLogInWhenItsCountdownEnds) {
    EnterHomeScreen();
    MainMenu::showLoginPopupDelay = 1;
    Play("wait 0.8\nexpect no eventPopup/sheet\nwait 1\ncheck\nclick eventPopup/cancel");
    LogIn("ann@example.org");
    MainMenu::showLoginPopupDelay = 1;
    Play("wait 2\nexpect no eventPopup/sheet");
}

TEST_F(Home, MakesRoomAtTheFirstMomentOfALaunchAndIsThereAgainWhenThatFails) {
    EnterHomeScreen();
    Context().choice.SetMap("Nowhere");
    UI::instance->LoadGame();
    EXPECT_FALSE(MainMenu::instance->GetObject().IsActive());
    EXPECT_FALSE(stage->FindScene("MainMenuWorld"));
    Play("click titledOkPopup/ok\nexpect HomeScreen/Play");
}

TEST_F(Home, ASyncWaitsUntilThePlayerSaysThatHeGoesOnHere) {
    EnterHomeScreen();
    const Task<> answer = CurrentPlayer().PlaySessionConflictEvent.at(0)();
    Play("wait 1\ncheck");
    EXPECT_TRUE(answer.IsPending());
    Play("click okPopup/ok");
    EXPECT_FALSE(answer.IsPending());
}

TEST_F(Home, SaysForAWhileThatABackupHasFailed) {
    EnterHomeScreen();
    LogIn("ann@example.org");
    online.network.isOffline = true;
    Play(
        "click HomeScreen/Settings\nclick backupButton\nclick titledOkPopup/ok within 20\nexpect backupFailed\n"
        "expect no backupFailed within 20");
}

TEST_F(Home, LogsNobodyOutWithoutTheCloudAndLetsHimBeginNothingMeanwhile) {
    host.PublishSettings(R"({"versions": {"current": "1.0"}})");  // so that the title offers no update
    LogIn("ann@example.org");
    EnterHomeScreen();
    const util::Event<>& logOut = Game::instance->webViewUtil->LogOutEvent;
    online.network.isOffline = true;
    logOut.Raise();
    Play("click titledOkPopup/ok within 20\nexpect HomeScreen/Play");
    EXPECT_TRUE(CurrentPlayer().ZelkAccount);

    online.network.isOffline = false;
    logOut.Raise();
    logOut.Raise();
    EXPECT_THAT(person->Run("click HomeScreen/Play within 0.1").text, testing::HasSubstr("covered"));
    Play("expect IvePlayedBeforeButton within 20");
}

TEST_F(Home, AMatchGoesWithTheProfileThatTheCloudsReplaces) {
    host.PublishSettings(R"({"versions": {"current": "1.0"}})");  // so that the title offers no update
    LogIn("ann@example.org");
    CurrentPlayer().Save();
    loop.Await(CurrentPlayer().Sync());
    Launch();
    const Text map = Context().choice.MapDataSaveId();

    player::TestDevice laptop(host.Settings());
    player::KavuPlayer& onLaptop = laptop.Load(host::Token("ann@example.org"));
    auto& saved = onLaptop.Profile().savedMaps[map] = std::make_shared<player::MapSaveDataModel>();
    saved->savedMapsId = map;
    saved->round = 36;
    onLaptop.Save();
    loop.Await(onLaptop.BackUp());

    // As a round's end does.
    Game::OpenMatchFile(CurrentPlayer())
        .SetContentAndSave(std::make_shared<player::MapSaveDataModel>(Bridge().GetSaveData(1)));
    CurrentPlayer().Sync().IgnoreErrors();

    // From then on the player does nothing to it, and his former profile neither.
    CurrentPlayer().CompleteMap("Workshop");
    CurrentPlayer().Save();
    ASSERT_TRUE(AchievementManager::instance->ClaimAchievementReward(7));
    bool isCovered = false;
    const auto atReplacing = context.events.replaced.Connect([&] {
        isCovered = LoadingScreen::instance->transition->GetObject().IsActive();
        CurrentPlayer().Save();
    });
    Play("click useRemote within 20\nclick Title/Play within 30\nexpect HomeScreen within 20");
    EXPECT_TRUE(isCovered);
    EXPECT_TRUE(Profile().achievementsClaimed.empty());
    EXPECT_EQ(Profile().savedMaps[map]->round, 36);
}

TEST_F(Home, RaisesAStandingBelowZeroAndLeavesTheRestOfTheWallet) {
    LogIn("ann@example.org");
    services::ZelkAccount& ann = *CurrentPlayer().ZelkAccount;
    for (const auto& [before, after] : {std::pair(-5, 0), std::pair(3, 3)}) {
        const std::string wallet = R"({"TX_ACCDATA":{"seeds":4,"0x0A":)" + std::to_string(before) + "}}";
        loop.Await(ann.Bank_SetBalances.Call(ann.ID, json::Parse(wallet)));
        EnterHomeScreen();
        const auto wallets = loop.Await(CurrentPlayer().Zelk->Bank_GetBalances.Call(ann.ID, {"TX_ACCDATA"}));
        EXPECT_EQ(*wallets.Find("TX_ACCDATA")->currencies.Find("0x0A"), after);
        EXPECT_EQ(*wallets.Find("TX_ACCDATA")->currencies.Find("seeds"), 4);
    }
}

TEST_F(Home, AsksOnceForARatingAfterTheThirdWinIfThereIsAPageForIt) {
    Profile().completedGame = 3;
    EnterHomeScreen();
    Play("wait 1\nexpect no titledOkCancelPopup/sheet");
    std::const_pointer_cast<player::SkuSettings>(context.sku.Instance())->versions.update_url = "https://example.org/";
    EnterHomeScreen();
    Play("check\nclick titledOkCancelPopup/ok\nwait 0.5");
    EXPECT_THAT(device.openedAddresses, testing::ElementsAre("https://example.org/"));
    EXPECT_TRUE(CurrentPlayer().HasSeenEvent("RateGameAfterUpdate"));
    EnterHomeScreen();
    Play("expect no titledOkCancelPopup/sheet");
}

// As a port would bring it.
struct FriendlyNetwork : services::SocialClient {
    bool IsAvailable() const override { return true; }
    bool IsInitialized() const override { return true; }
    bool IsLoggedIn() const override { return true; }
    std::optional<AccessToken> CurrentAccessToken() const override { return AccessToken{"token", "77"}; }
};

// Our host keeps no boards of friends.
struct Friends : RunningGame {
    void SetUp() override {
        host.Refuse("ERR_ENDPOINT_NOT_SERVED");
        host.Answer(R"({"loaded":true,"scores":[{"userID":"bob","score":41,"metadata":"fb_bob"}]})",
                    services::endpoints::Social_GetLeaderboard::kPath);
        online.settings.UseHost(host.Url());
        online.settings.socialPictureUrl = host.Url();
        online.outside.social = std::make_shared<FriendlyNetwork>();
        RunningGame::SetUp();
        online.network.isOffline = false;
    }

    services::ScriptedHost host;
};

TEST_F(Friends, ThePanelsWantAnAccountFirstAndThenShowTheBestRounds) {
    EnterHomeScreen();
    Play("click HomeScreen/Play\nclick MillPond\nclick FriendsLogin\nclick titledOkCancelPopup/cancel");
    Play("expect no friendPanels");

    player::KavuPlayer& player = CurrentPlayer();
    player.LoadZelkAccount(player.Zelk->CreateZelkAccount({{}, "ann-id", "ann-session", "Ann"}));
    player.ZelkAccount->Info.ProvidersAvailable = {{"fb"}};
    Play("click FriendsLogin\nexpect no FriendsLogin\nexpect friendPanels/bestRound \"41\"\nwait 1\ncheck");
    Play("key Escape\nexpect MillPond/bestRound \"41\"\nwait 2\ncheck");
    SocialNetwork().OnLoggedIn.Raise(true);  // the buttons of the first visit are gone, and hear nothing
}

}  // namespace
}  // namespace app
