#include <gmock/gmock.h>

#include "app/RunningOnline.h"
#include "app/live/DailyChallengeScreen.h"
#include "app/menus/MainMenu.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/script/Screen.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"

namespace app {
namespace {

using player::ServerEventType;
using util::TimeSpan;

// With a calendar that holds only what the test puts into it.
struct LiveEvents : RunningOnline {
    void SetUp() override {
        RunningOnline::SetUp();
        host->clock.Skip(context.time.GetCurrentTime(true).ToUnixMilliseconds() - host->clock.Now());
        loop.Await(context.timer.RefreshServerDateTime());
        Profile().rank = 32;
        Profile().xp = 430000;
        Settings().events.clear();
        Settings().events.reserve(8);  // the screens point into it
    }

    player::SkuSettings& Settings() { return const_cast<player::SkuSettings&>(*context.sku.Instance()); }

    player::ServerEvent& Schedule(ServerEventType type, double secondsLeft, player::ServerEventMetaData metadata) {
        const util::DateTime now = context.time.GetCurrentTime(false);
        return Settings().events.emplace_back(
            player::ServerEvent{.id = "event" + std::to_string(Settings().events.size()),
                                .name = "Fair",
                                .metadata = std::move(metadata),
                                .startDate = now - TimeSpan::FromDays(1),
                                .endDate = now + TimeSpan::FromSeconds(secondsLeft),
                                .eventType = type});
    }

    static const Object& HubList() {
        return *engine::script::FindShown({.text = "GameEventsScreen/List/content"}).at(0);
    }

    static std::vector<std::string> HubFromTheTop() {
        std::vector<std::string> names;
        for (const Object* panel : HubList().Children()) {
            if (panel->IsActive()) names.emplace_back(panel->name);
        }
        return names;
    }

    static int InstaTowers() {
        int count = 0;
        for (const auto& [tower, forms] : Profile().instaTowers) {
            for (const auto& form : *forms) count += static_cast<int>(form->quantity);
        }
        return count;
    }
};

TEST_F(LiveEvents, TheHubIsOrderedAndFollowsTheEndsOfItsEvents) {
    Schedule(ServerEventType::Race, 20, {.id = "race1"});
    Schedule(ServerEventType::CoopChallenge, 40, {.id = "coop1"});
    (*Settings().gameEvents.coopChallenges.Find("coop1"))->replaces = "standard";
    Schedule(ServerEventType::NewsBanner, 60,
             {.banner = "Icons/Events/Easter/Banner",
              .bannerPriority = 900,
              .action = "OpenURL",
              .url = "https://example.org/"})
        .showTimer = true;
    EnterHomeScreen();
    Play("click Crier\nclick content/Banner\ncheck");
    EXPECT_THAT(device.openedAddresses, testing::ElementsAre("https://example.org/"));
    EXPECT_THAT(HubFromTheTop(), testing::ElementsAre("Race", "Banner", "Coop", "Advanced"));
    Play("expect no content/Race within 20");

    // The screen of one that ends leads back.
    Play("click content/Coop\nwait 1\nexpect coopQuickMatchBtn\nexpect GameEventsScreen within 30");
    EXPECT_THAT(HubFromTheTop(), testing::ElementsAre("Banner", "Daily", "Advanced"));
    Play("expect no content/Banner within 30");
}

TEST_F(LiveEvents, ABannerWhosePictureIsMissingStaysHidden) {
    host.PublishFile("/appdocs/11/assets/assets/damaged.png", "<html>");
    for (const char* picture : {"missing.png", "damaged.png"})
        Schedule(ServerEventType::NewsBanner, 60, {.banner = picture});
    EnterHomeScreen();
    Play("click Crier\nexpect content/Daily\nwait 1");
    EXPECT_THAT(HubFromTheTop(), testing::ElementsAre("Daily", "Advanced"));
}

// It stays hidden here, where no picture can be decoded.
TEST_F(LiveEvents, ARecommendedGameTakesItsPlaceByPriority) {
    host.PublishFile("/utility/xpromo", R"({"promotions": {"11": [{"appid": 5, "startTime": 1000}]}})");
    host.PublishFile(
        "/storage/static/appdocs/5/appdocs/cross_promotion",
        R"({"links": {"google": "https://example.org/"}, "assets": [{"tags": ["google", "appid-11"], "url": ")" +
            host.Url() + R"(/five.png"}]})");
    EnterHomeScreen();
    Play("click Crier\nexpect content/Daily\nwait 1");
    std::vector<std::string> names;
    for (const Object* panel : HubList().Children()) names.emplace_back(panel->name);
    EXPECT_THAT(names, testing::ElementsAre("Daily", "Promotion", "Advanced"));
}

TEST_F(LiveEvents, TheRacesIconGoesWithTheRace) {
    Schedule(ServerEventType::Race, 10, {.id = "race1"});
    EnterHomeScreen();
    Play("expect Events/Race\nexpect no Events/Race within 12");
}

TEST_F(LiveEvents, ACoopChallengeWithoutAHostSaysSoAndCanBeLeft) {
    Schedule(ServerEventType::CoopChallenge, 1000, {.id = "coop1"});
    EnterHomeScreen();
    Play("click Crier\nclick content/Coop\nwait 1");
    host.Stop();
    Play(
        "click coopQuickMatchBtn\nclick okPopup/ok\nexpect coopQuickMatchBtn\nwait 1\nkey Escape\nexpect GameEventsScreen");
}

TEST_F(LiveEvents, TheSearchForACoopChallengeCanBeCancelledAndBegunAgain) {
    Schedule(ServerEventType::CoopChallenge, 1000, {.id = "coop1"});
    EnterHomeScreen();
    Play("click Crier\nclick content/Coop\nwait 1");
    // No frame passes in between: the virtual clock would wait for the host's answer.
    auto& screen = *VistaHelpers::GetAllComponents<DailyChallengeScreen>().at(0);
    screen.CoopQuickMatchClicked();
    EXPECT_TRUE(VistaHelpers::FindObject(screen.GetObject(), "lookingForGame")->IsActive());
    screen.CancelSearch();
    Play("expect coopQuickMatchBtn\nwait 2\nexpect no okPopup\nexpect no CoopLobbyScreen");
    EXPECT_FALSE(UI::instance->lobby);
    Play("click coopQuickMatchBtn\nexpect CoopLobbyScreen within 60");
}

TEST_F(LiveEvents, AChallengeListsWhatItExcludesAndSaysWhyItIsLocked) {
    player::DailyChallengeModel& today = *context.sku.GetDailyChallenge(player::ChallengeType::Regular);
    today.ValidateTowerSet(GameData());
    for (player::TowerData& entry : today.towers) entry.max = entry.isHero || entry.tower == "IceVezado" ? 0 : -1;
    today.displayIncludedTowers = false;
    today.map = "Terraces";
    EnterHomeScreen();
    Play(R"(click Crier
expect content/Daily/mapLock
click content/Daily
expect Towers/IceVezado/excludedGO
expect no Towers/DartVezado
expect no Towers/Ferrin
expect lockReason
check
press playBtn refused
expect lockedMessagePanel
release
wait 2
expect DailyChallengeScreen)");

    CurrentPlayer().CompleteMap("SnailGate");  // which opens it, although nobody has looked at the maps since
    Play("key Escape\nexpect content/Daily\nexpect no content/Daily/mapLock");
}

TEST_F(LiveEvents, ACrateOfThreeIsOpenedAfterItsCollectionHasEnded) {
    const Text id = Schedule(ServerEventType::Collect, -1, {.skin = "easter"}).id;
    player::Collection& rules = Settings().gameEvents.collection;
    rules.crateRewards.instaVezado.wood.quantityChance = {};
    rules.crateRewards.instaVezado.wood.quantityChance[3] = 1;
    *Profile().collectionEventData[id] = {.eventId = id, .amountCollected = double(rules.crateCosts.wood), .seed = 5};
    UI::instance->StartRoutine(MainMenu::instance->EnterTheHomeScreen());  // where it comes up by itself
    Play("expect eventEndedText\ncheck\nclick collectButton");
    for (const std::string card : {"Card3", "Card1", "Card2"}) {
        Play("click px:40,600\nexpect no continueButton\nclick " + card +
             "\nwait 1\nclick Rewards/Next\nwait 1\ncheck");
        EXPECT_EQ(InstaTowers(), 0);
    }
    Play(
        "click continueButton\nexpect collectProgressText \"0\"\nexpect no playButton\nwait 1\nkey Escape\nexpect HomeScreen");
    EXPECT_EQ(InstaTowers(), 3);
}

TEST_F(LiveEvents, TheChestRollsARandomTowerThatIsGrantedAlready) {
    Settings().gameEvents.dailyRewards = {"RandomInstaVezado:2,1,IceVezado", "VezadoMoney:7"};
    EnterHomeScreen();
    Play("click Chest\nexpect passingTower\nexpect no continueButton");
    EXPECT_EQ(InstaTowers(), 1);
    Play("expect rewardInfo \"" + GetText("IceVezado") + "\"\ncheck\nclick continueButton");
    Play("expect Day0 \"Today\"\nexpect Day0/InstaVezado\nexpect Day1 \"7\"\ncheck");
    EXPECT_EQ(InstaTowers(), 1);
}

// As after a clock was set back.
TEST_F(LiveEvents, TheCalendarOfAChestThatWasNeverOpenedBeginsAtItsEnd) {
    Settings().gameEvents.dailyRewards = {"VezadoMoney:7", "VezadoMoney:8", "VezadoMoney:9"};
    Profile().nextDailyRewardDateTime = context.time.GetDailyTimeNow() + TimeSpan::FromDays(1);
    EnterHomeScreen();
    Play("click Chest\nexpect Day0 \"9\"\nexpect Day1 \"7\"");
}

TEST_F(LiveEvents, AVisitWhileTheClockWasAheadLocksTheChestUntilTomorrowAtMost) {
    const auto tomorrow = context.time.GetNextDailyResetTime(), earlier = tomorrow - TimeSpan::FromDays(3);
    const auto storedAfterVisit = [this](util::DateTime next) {
        Profile().nextDailyRewardDateTime = next;
        EnterHomeScreen();
        return Profile().nextDailyRewardDateTime;
    };
    EXPECT_EQ(storedAfterVisit(tomorrow + TimeSpan::FromDays(1457)), tomorrow);
    EXPECT_EQ(storedAfterVisit(earlier), earlier);
}

TEST_F(LiveEvents, TheBasketIsKeptWithTheMatchAndItsGuestsPopQuorbs) {
    Schedule(ServerEventType::Candy, 1000, {.skin = "easter"});
    CurrentPlayer().SeenEvent("ft_candyevent");
    Launch();
    Play("key Space\nwait 1");
    EXPECT_FALSE(Bridge().ActivateTrickOrTreaters());
    Bridge().CheatFillCandyBasket();
    Play(
        "expect activateButton \"Start a round first\" within 90\nwait 1\nkey Escape\nclick homeButton\nexpect HomeScreen\nwait 1");

    Launch("Standard", "TownCentre", true);
    const float lives = Bridge().GetHealth();
    const double cash = Bridge().GetCash();
    Play("key Space\nwait 3\nclick activateButton\nexpect EasterGuest\nwait 14");
    EXPECT_GT(Bridge().GetCash(), cash + 5);  // and there is no tower
    EXPECT_EQ(Bridge().GetHealth(), lives);
}

}  // namespace
}  // namespace app
