// Purchases, rank-ups and rewards: under double clicks, Escape, and an end of the program at any moment.
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <functional>

#include "app/RunningGame.h"
#include "app/menus/UiScreen.h"
#include "app/progression/Gifting.h"
#include "app/progression/LevelUpScreen.h"
#include "app/progression/LootPanels.h"
#include "app/progression/RewardsScreen.h"
#include "app/progression/UpgradePaths.h"
#include "app/progression/UpgradeScreen.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/towers/TowerModel.h"
#include "player/loot/LootSet.h"
#include "util/CapturedLog.h"
#include "widgets/TowerImages.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

using testing::AnyOf;
using testing::Each;
using testing::Eq;

struct Progression : RunningGame {
    void SetUp() override {
        RunningGame::SetUp();
        CurrentPlayer().debugUnlockAllTowers = CurrentPlayer().debugUnlockAllUpgrades = false;
        ReachRank(31);
        Profile().vezadoMoney = 10'000;
        EnterHomeScreen();
    }

    // As one who has taken all that came on the way.
    static void ReachRank(int rank) {
        Profile().rank = rank;
        Profile().xp = GameData().GetRankInfo(rank - 1).totalXpNeeded;
    }

    // As a person does it, wherever the second one lands.
    void DoubleClick(const std::string& target) {
        Play("move " + target);
        const engine::Vector2 pixel = stage->GetInput().PointerPosition();
        for (int click = 0; click < 2; ++click) {
            for (const auto kind : {engine::InputEvent::Kind::pointerDown, engine::InputEvent::Kind::pointerUp}) {
                stage->GetInput().Inject({kind, pixel});
                Play("wait 0.06");
            }
        }
    }

    // All that is paid and granted.
    static std::string Holdings() {
        const player::ProfileModel& profile = Profile();
        return fmt::format(
            "rank {} acorns {} points {} towers {} heroes {} skins {} upgrades {} xp {} knowledge {} "
            "spikes {} claims {}",
            profile.rank, profile.vezadoMoney, profile.knowledgePoints, profile.unlockedTowers.size(),
            profile.unlockedHeroes.size(), profile.unlockedTowerSkins.size(), profile.acquiredUpgrades.size(),
            CurrentPlayer().GetTowerXp("DartVezado"), profile.acquiredKnowledge.size(),
            CurrentPlayer().GetPowerUseCount("RoadSpikes"), profile.achievementsClaimed.size());
    }

    // A save is all that a kill leaves: each must hold the whole of the deal or nothing of it, and the last the whole.
    void ExpectAllOrNone(const std::function<void()>& deal) {
        const std::string before = Holdings();
        std::vector<std::string> saves;
        const auto watch = context.events.saved.Connect([&] { saves.push_back(Holdings()); });
        deal();
        Play("wait 1.5");
        ASSERT_NE(Holdings(), before);
        ASSERT_FALSE(saves.empty());
        EXPECT_THAT(saves, Each(AnyOf(Eq(before), Eq(Holdings()))));
        EXPECT_EQ(saves.back(), Holdings());
        EXPECT_FALSE(UiScreen::IsBusy());
    }
};

TEST_F(Progression, APowerAHeroAndHisCostumeArePaidOnce) {
    Play("click HomeScreen/Powers\nclick RoadSpikes");
    ExpectAllOrNone([&] { DoubleClick("Buy"); });
    EXPECT_EQ(CurrentPlayer().GetPowerUseCount("RoadSpikes"), 1);

    Profile().vezadoMoney = 1200;
    Play("key Escape\nclick HomeScreen/Heroes\nclick Heroes/Morvatha");
    ExpectAllOrNone([&] {
        DoubleClick("buyHeroButton");
        Play("wait 0.5\nexpect HeroSplash/heroName \"Morvatha\"\nkey Escape");
    });
    EXPECT_EQ(Profile().vezadoMoney, 0);  // exactly the price suffices
    Profile().vezadoMoney = 6000;
    Play("expect no HeroSplash\nexpect selectedText\nexpect vezadoMoney \"6,000\"\nclick MorvathaFestiveSkin");
    ExpectAllOrNone([&] {
        DoubleClick("btnBuy");
        Play("key Escape");
    });
    EXPECT_EQ(Profile().vezadoMoney, 0);

    // Both buttons that lead to the heroes wear the costume.
    const auto faceOf = [&](Text button) {
        const Object* found =
            stage->Search(engine::Reach::active, [&](Object& object) { return object.name == button; });
        return VistaHelpers::FindObject(*found, "icon")->Require<Image>().GetSprite();
    };
    const Sprite* costume = GetPrimaryHeroIcon();
    Play("expect MorvathaFestiveSkin/selectedIcon\nkey Escape\nexpect HomeScreen\nwait 1");
    EXPECT_EQ(faceOf("Heroes"), costume);
    Play("click HomeScreen/Play\nwait 1");
    EXPECT_EQ(faceOf("changeHero"), costume);
}

TEST_F(Progression, HoweverManyTowersASetHasTheScreenShowsThemAll) {
    for (const std::size_t count : {9, 12}) {
        for (std::size_t i = 0; i < count; ++i) {
            const models::TowerModel* tower = GameData().GetTowerFromId(GameData().towerSet[i]->towerId);
            const_cast<models::TowerModel*>(tower)->towerSet = "Primary";
        }
        Play("click HomeScreen/Towers\nwait 1\ncheck");
        for (std::size_t i = 0; i < count; ++i) Play(fmt::format("expect {}", GameData().towerSet[i]->towerId));
        // A hint over the last packet would take the click.
        Play(
            fmt::format("click {}\nexpect UpgradeScreen\nwait 1\nkey Escape", GameData().towerSet[count - 1]->towerId));
        Play("expect VezadoSelectScreen\nwait 1\nkey Escape\nexpect HomeScreen\nwait 1");
    }
}

TEST_F(Progression, AnUpgradeAPieceOfKnowledgeAndAClaimAreTakenOnce) {
    CurrentPlayer().AddXP("DartVezado", 1'000'000);
    Play("click HomeScreen/Towers\nclick DartVezado");
    ExpectAllOrNone([&] { DoubleClick("aquireButton"); });
    EXPECT_EQ(Profile().acquiredUpgrades.size(), 1u);
    Play("click unlockAllButton");
    ExpectAllOrNone([&] { DoubleClick("titledOkCancelPopup/ok"); });
    EXPECT_EQ(Profile().acquiredUpgrades.size(), 15u);
    Play("key Escape\nkey Escape\nexpect VezadoSelectScreen\nwait 1\nkey Escape");

    Profile().knowledgePoints = 2;
    Play("click HomeScreen/Knowledge\nclick Primary\nclick OiledPaws");
    ExpectAllOrNone([&] { DoubleClick("selectedPanelAddPointsBtn"); });
    Play("key Escape\nclick respecObject");
    ExpectAllOrNone([&] { DoubleClick("paymentPopup/ok"); });
    EXPECT_EQ(Profile().knowledgePoints, 2);
    EXPECT_EQ(Profile().vezadoMoney, 9000);

    // The first piece of knowledge still counts.
    CurrentPlayer().CompleteMap("Workshop");
    Play("key Escape\nclick HomeScreen/Achievements");
    ExpectAllOrNone([&] { DoubleClick("7/claimGroup"); });
    EXPECT_EQ(Profile().vezadoMoney, 9050);
    Play("key Escape\nexpect no Rewards\nexpect 7/claimedGroup");
    DoubleClick("claimAll");
    Play("expect genericRewardPanel/quantity \"125\"\nexpect no claimAll");
    EXPECT_THAT(Profile().achievementsClaimed, testing::UnorderedElementsAre(7, 9, 23));
}

TEST_F(Progression, ARankUpShowsEveryStepAndGrantsAllAtItsEnd) {
    ReachRank(8);
    Profile().unlockedTowers = {"DartVezado"};
    Play("wait 0.1");
    const auto savesWhenItHearsOfUnlocks = context.events.unlocksChanged.Connect([] { CurrentPlayer().Save(); });
    ExpectAllOrNone([&] {
        Profile().xp = GameData().GetRankInfo(8).totalXpNeeded;
        Play("expect levelUp/next \"9\"\nwait 0.5");
        DoubleClick("levelUp/Continue");
        Play("wait 3\nkey Escape\nkey Return\nclick towerUnlock/SpikeFactory");
        DoubleClick("towerUnlock/unlock");
        Play("key Escape\nexpect HeroUnlock/heroName \"Selvara\"\nwait 0.5\ncheck\nkey Escape");
    });
    EXPECT_EQ(Profile().rank, 9);
    EXPECT_TRUE(CurrentPlayer().HasUnlockedTower("SpikeFactory"));
    EXPECT_TRUE(CurrentPlayer().HasUnlockedHero("Selvara"));
    Play("expect no titledOkCancelPopup/sheet");  // no Escape has reached the home screen

    // Two ranks at once, each with a point and acorns.
    ReachRank(31);
    Profile().xp = GameData().GetRankInfo(32).totalXpNeeded;
    for (const char* rank : {"32", "33"}) {
        Play(fmt::format("expect levelUp/next \"{}\"", rank));
        for (const char* step : {"levelUp", "LevelUp/knowledge", "LevelUp/vezadoMoney"}) {
            Play(fmt::format("expect {}\nwait 0.6\ncheck", step));
            DoubleClick(fmt::format("{}/Continue", step));
        }
    }
    EXPECT_EQ(Profile().knowledgePoints, 2);
    EXPECT_EQ(Profile().vezadoMoney, 10'100);
}

TEST_F(Progression, ClosingTheWindowTakesNobodyTheTowerThatHeHasChosen) {
    ReachRank(8);
    Profile().unlockedTowers = {"DartVezado"};
    Profile().xp = GameData().GetRankInfo(8).totalXpNeeded;
    Play("click levelUp/Continue\nclick towerUnlock/SpikeFactory\nclick towerUnlock/unlock");
    stage->onQuit.Raise();
    EXPECT_EQ(Profile().rank, 9);
    EXPECT_TRUE(CurrentPlayer().HasUnlockedTower("SpikeFactory"));
    EXPECT_TRUE(CurrentPlayer().HasUnlockedHero("Selvara"));
}

TEST_F(Progression, ClosingTheWindowAsTheNextRankFallsDueBringsNothingOfTheFormer) {
    ReachRank(8);
    Profile().unlockedTowers = {"DartVezado"};
    Profile().xp = GameData().GetRankInfo(8).totalXpNeeded;
    Play("click levelUp/Continue\nclick towerUnlock/SpikeFactory\nclick towerUnlock/unlock");
    Play("expect HeroUnlock/heroName \"Selvara\"\nwait 0.5\nkey Escape\nexpect no HeroUnlock");
    Profile().xp = GameData().GetRankInfo(9).totalXpNeeded;
    LevelUpScreen::instance->PlayLevelUp({}, true);
    stage->onQuit.Raise();
    EXPECT_EQ(Profile().rank, 9);
}

TEST_F(Progression, AHeroWithoutASceneComesUnannounced) {
    ReachRank(23);
    models::RankInfoModel& entry = *GameData().rankInfo[23];
    entry.levelUnlocks = {"Hero:Nobody", "MM:100"};
    Profile().xp = entry.totalXpNeeded;
    Play("expect levelUp\nwait 0.5\nkey Return\nwait 0.5\nclick LevelUp/vezadoMoney/Continue\nwait 1");
    EXPECT_EQ(Profile().rank, 24);
    EXPECT_FALSE(LevelUpScreen::instance->playingLevelUp || UiScreen::IsBusy() || InGame::ClockStopped());
}

TEST_F(Progression, TowersOfRanksThatWereReachedComeOnce) {
    Profile().unlockedTowers = {"DartVezado", "IceVezado", "IceVezado"};  // as an older version may have left it
    Profile().Validate(GameData());
    ReachRank(7);  // five of Primary, one of Military
    for (int start = 0; start < 2; ++start) {
        RankRewardHelper::isChecked = false;
        Play("wait 0.1");
        EXPECT_EQ(Profile().unlockedTowers.size(), 1u + 5 + 1);
    }
}

TEST_F(Progression, TheUpgradeScreenRefusesWhatIsNoTowerAndItsArrowsAlwaysEnd) {
    UpgradeScreen& screen = *UpgradeScreen::instance;
    for (const char* id : {"Nobody", "Ferrin"}) EXPECT_FALSE(screen.Show(id)) << id;
    const auto& towers = GameData().towerSet;
    const auto shows = [](Text tower) { return fmt::format("\nexpect Header/heading \"{}\"", GetText(tower)); };
    const std::string first = shows(towers[0]->towerId), last = shows(towers[towers.Length() - 1]->towerId);
    Play(fmt::format("click HomeScreen/Towers\nclick {}\nclick prevArrow", towers[0]->towerId.View()) + last);
    // So do drags, which press none of the cards that they cross.
    Play("press px:900,500\nmove px:700,500\nmove px:500,500\nrelease" + first);
    Play("press px:500,500\nmove px:700,500\nmove px:900,500\nrelease" + last);
    screen.Lock();
    Play("click nextArrow" + last);
}

TEST_F(Progression, TheUpgradeScreenOffersWhatCanBeHadAndFollowsExperienceThatComesMeanwhile) {
    const auto upgrade = [](int path) { return StepsOfPath(GameData(), "DartVezado", path).at(0).upgrade.name; };
    const auto selected = [&](Text name) { return fmt::format("expect Selected/name \"{}\"", GetText(name)); };
    const auto stateOf = [](Text card) {
        return VistaHelpers::FindObject(UpgradeScreen::instance->GetObject(), card)
            ->FindBelow<Animator>()
            ->GetInteger("State");
    };
    Play("click HomeScreen/Towers\nclick DartVezado\n" + selected(upgrade(0)));
    const int tooDear = stateOf(upgrade(2));
    player::LootSet::Deserialize("TowerXP:DartVezado,50000").Apply(context, player::LootFrom::achievement);
    Play("expect xp/value \"XP: 50,000\"");
    EXPECT_NE(stateOf(upgrade(2)), tooDear);

    UpgradeScreen::instance->Show("DartVezado", upgrade(2));
    Play(selected(upgrade(2)));
    Play("press \"" + GetText(upgrade(1)) +
         "\"\nwait 0.3\nexpect no upgradePopup/text\nwait 0.4\nexpect upgradePopup/text");
    Play("release\nexpect no upgradePopup/text");
}

TEST_F(Progression, TheSwitchOfKnowledgeOutlastsAnOpenBookAndCountsWhenTheLibraryIsLeft) {
    Play("click HomeScreen/Knowledge\nclick disableToggle\nclick Primary\nexpect OiledPaws\nwait 1\nkey Escape");
    Play("expect disableToggle/text \"" + GetText("All Knowledge Off") + "\"\nwait 1");
    EXPECT_FALSE(Profile().knowledgeDisabled);
    Play("sounds\nkey Escape\nexpect HomeScreen\nwait 1");
    EXPECT_TRUE(Profile().knowledgeDisabled);
    EXPECT_THAT(person->Run("sounds").text, testing::HasSubstr("Sounds/Back"));

    Profile().knowledgeDisabled = false;  // as by a save from another device
    Play("click HomeScreen/Knowledge\nexpect disableToggle/text \"" + GetText("All Knowledge On") + "\"");
}

TEST_F(Progression, AHeroWhomNoRankBringsPromisesNone) {
    for (models::RankInfoModel* rank : GameData().rankInfo)
        if (rank->GetHero() == "Selvara") rank->levelUnlocks = {};
    Play("click HomeScreen/Heroes\nclick Heroes/Selvara\nexpect lockedText \"Not to be had\"\nwait 1\ncheck");
}

TEST_F(Progression, OverAMatchTheHeroShowsHisLevelAndTheClockStandsMeanwhile) {
    Launch();
    Bridge().SetCash(100'000, Bridge().GetInputId());
    Bridge().CreateTowerAt(-24, 30, *Bridge().Model().GetTowerFromId("Ferrin"), false);
    Bridge().GetAllTowers().at(0)->hero->PurchaseLevelUp();
    UiScreen::ShowIngameHeroSelect("Ferrin", nullptr);
    Play(
        "expect levelTitle \"Level 2\"\nexpect Level2/highlightEffect\nmove Level3\nexpect HeroInGameScreen/upgradePopup/text");
    EXPECT_EQ(TicksIn(10), 0);
    Play("click SwapInfo\nwait 0.5\ncheck\nkey Escape\nexpect no HeroInGameScreen\nexpect no PauseScreen");
    EXPECT_EQ(TicksIn(10), 10);
}

TEST_F(Progression, LootFillsRowsAndDescribesItself) {
    stage->GetDocuments().Library().Add("loot.xml", R"(<document><Canvas>
        <LootGridPanel columns="2"><Column name="lootVContainer"/><Row name="lootHContainerPrefab" active="false"/></LootGridPanel>
        <BasicLootInfo><Label name="description"/><Image name="icon"/></BasicLootInfo>
        <LootButton><Label name="quantity"/><Image name="icon"/></LootButton></Canvas></document>)");
    engine::Scene& scene = stage->GetDocuments().Build("loot.xml", "Loot");
    scene.Activate();
    const auto loot = player::LootSet::Deserialize("VezadoMoney:70#Power:RoadSpikes#Power:CashDrop");
    for (int time = 0; time < 2; ++time) scene.GetComponentInScene<LootGridPanel>()->Bind(loot);
    const auto& rows = scene.GetComponentInScene<LootGridPanel>()->GetObject().FindChild("lootVContainer")->Children();
    ASSERT_EQ(rows.size(), 2);
    EXPECT_EQ(rows[0]->Children().size(), 2);
    EXPECT_EQ(rows[1]->Children().size(), 1);

    scene.GetComponentInScene<BasicLootInfo>()->Bind(**loot.begin());
    EXPECT_THAT(scene.GetComponentInScene<BasicLootInfo>()->GetObject().FindBelow<Label>()->Text(),
                testing::HasSubstr("70"));

    LootButton& button = *scene.GetComponentInScene<LootButton>();
    for (const auto& [entry, quantity] : {std::pair("VezadoMoney:1500", "x1,500"), {"Power:CashDrop", ""}}) {
        button.Bind(*player::LootSet::Deserialize(entry).front());
        EXPECT_EQ(button.GetObject().FindBelow<Label>()->Text(), quantity);
    }
}

TEST_F(Progression, AGiftBringsWhatItNamesInFull) {
    const struct {
        const char *name, *value, *loot;
    } cases[] = {
        {"VezadoMoney", R"("quantity":70)", "VezadoMoney:70"},
        {"VezadoMoney", R"("quantity":-70)", ""},
        {"KnowledgePoints", R"("quantity":2)", "KnowledgePoints:2"},
        {"Trophies", R"("quantity":5)", "Trophy:5"},
        {"RaceBadge", R"("type":"GoldSilver","quantity":1)", "RaceBadge:GoldSilver,1"},
        {"RaceBadge", R"("quantity":1)", ""},
        {"Power", R"("power":"RoadSpikes","quantity":3)", "Power:RoadSpikes,3"},
        {"RandomPower", R"("type":"BEST","quantity":2)", "RandomPower:Best,2"},
        {"TowerXP", R"("tower":"Dart Vezado","xp":9)", "TowerXP:DartVezado,9"},
        {"TowerXP", R"("tower":" ","xp":9)", ""},
        {"InstaVezado", R"("tower":"Druid","tier":"29","quantity":2)", "InstaVezado:Druid,025,2"},
        {"RAW", R"("contents":"Trophy:1#VezadoMoney:2")", "Trophy:1#VezadoMoney:2"},
        {"RAW", "", ""},
        {"Socks", R"("quantity":2)", ""},
    };
    for (const auto& [name, value, loot] : cases) {
        GiftMessageModel gift;
        const util::CapturedLog log;
        EXPECT_TRUE(
            gift.Parse(context, fmt::format(R"({{"currencies":[{{"name":"{}","value":{{{}}}}}]}})", name, value)));
        if (!*value) EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
        EXPECT_EQ(gift.loot.Serialize(), player::LootSet::Deserialize(loot).Serialize()) << name << value;
        EXPECT_EQ(gift.loot.empty(), !*loot) << name << value;
    }
    EXPECT_FALSE(GiftMessageModel().Parse(
        context, R"({"currencies":[{"name":"RaceBadge","value":{"type":"Tin","quantity":1}}]})"));
}

TEST_F(Progression, DoubleCashThatComesDuringAMatchCountsAtOnceWhereItIsAllowed) {
    const auto grant = [&] {
        player::LootSet::Deserialize("DoubleCashMode").Apply(context, player::LootFrom::gifting);
    };
    grant();  // in the menus
    Profile().inGameSettings.doubleCash = false;

    Launch();
    ASSERT_FALSE(Bridge().DoublePopCash());
    context.choice.selectedMode = "Clicks";
    grant();
    EXPECT_FALSE(Bridge().DoublePopCash());

    context.choice.selectedMode = "Standard";
    grant();
    EXPECT_TRUE(Bridge().DoublePopCash());
    InGame::instance->Restart();
    Play("wait 0.5");
    EXPECT_TRUE(Bridge().DoublePopCash());
}

TEST_F(Progression, AGuestIsToldWhenTheAccountPageDoesNotOpen) {
    Play(
        "click HomeScreen/Settings\nclick backupButton\nexpect \"This needs a connection to the server.\"\nclick titledOkPopup/ok\nexpect no backupFailed");
}

TEST_F(Progression, RewardsQueueUpOnTheirOwnPanelsAndEscapeDropsTheRest) {
    using player::LootSet;
    int calls = 0;
    RewardsScreen::Show({}, [&] { calls += 100; });
    RewardsScreen::Show(LootSet::Deserialize("Power:RoadSpikes,3#InstaVezado:Druid,203,2#Trophy:5"), [&] {
        ++calls;
        RewardsScreen::Show(LootSet::Deserialize("KnowledgePoints:2"));
    });
    RewardsScreen::Show(LootSet::Deserialize("InstaRank:40#VezadoMoney:7"));
    Play("key Return\nkey Escape");                                              // too early
    EXPECT_THAT(person->Run("sounds").text, testing::HasSubstr("Sounds/Loot"));  // as it is received
    for (const char* panel : {"powerRewardPanel", "instaVezadoRewardPanel", "eventRewardPanel"})
        Play(fmt::format("expect {}\nwait 0.5\ncheck\nclick Rewards/Next", panel));
    EXPECT_THAT(person->Run("sounds").text, testing::Not(testing::HasSubstr("Sounds/Loot")));
    Play("expect instaRankRewardPanel\nwait 0.5\nkey Escape\nexpect genericRewardPanel/quantity \"+2\"");
    Play("wait 0.5\nkey Escape\nexpect no Rewards\nwait 0.5\nexpect no titledOkCancelPopup/sheet");
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(RewardsScreen::showingRewards());
}

// A rest of the pointer tells as much, but not after a press.
TEST_F(Progression, AnAbilityAndALevelOfAHeroAreExplainedWhileTheyAreHeld) {
    Play("click HomeScreen/Heroes\nwait 1");
    for (const char* detail : {"Ability1", "Level3"}) {
        Play(fmt::format("press {}\nwait 0.1\nrelease\nwait 0.5\nexpect no upgradePopup/text", detail));
        Play(fmt::format("press {}\nwait 0.3\nexpect upgradePopup/text\ncheck\nrelease", detail));
        Play("wait 0.5\nexpect no upgradePopup/text\nclick SwapInfo");
    }
}

TEST_F(Progression, APageOfKnowledgeScrollsForTheSelectedItemAndBack) {
    Play("click HomeScreen/Knowledge\nclick Primary\nwait 1\nmove HeavyBombs");
    const auto& page =
        *stage
             ->Search(engine::Reach::active,
                      [](Object& object) { return object.name == "view" && object.Get<engine::ScrollView>(); })
             ->Get<engine::ScrollView>();
    const float before = page.Offset();
    EXPECT_GT(before, 0);
    Play("click HeavyBombs\nexpect selectedPanelTitleTxt\nwait 0.5");
    EXPECT_GT(page.Offset(), before + 50);
    Play("click HeavyBombs\nexpect no selectedPanelTitleTxt\nwait 0.5");
    EXPECT_NEAR(page.Offset(), before, 1);

    // Not against the player's will, and not for what shows anyway.
    Play("click HeavyBombs\nwheel HeavyBombs -9\nwait 0.5");
    EXPECT_EQ(page.Offset(), 0);
    Play("click OiledPaws\nwait 0.5\nclick OiledPaws\nwait 0.5");
    EXPECT_EQ(page.Offset(), 0);
    Play("click HeavyBombs\nclick Next\nwait 1\nclick Previous\nwait 1");
    EXPECT_EQ(page.Offset(), 0);
}

TEST_F(Progression, ACollectionThatIsStillFillingMakesWayForTheNext) {
    for (int tier = 0; tier <= 5; ++tier) {
        for (int other = 0; other <= 2; ++other) CurrentPlayer().AddInstaTower("DartVezado", {tier, other, 0}, 1);
    }
    CurrentPlayer().AddInstaTower("Druid", {2, 0, 3}, 1);
    Play("click HomeScreen/Powers\nclick switchViewObject\nwait 0.5\nclick instaTypeContainer/DartVezado\nwait 0.5");
    const Object& shown =
        *stage->Search(engine::Reach::active, [](Object& object) { return object.name == "Collection"; })
             ->Search(engine::Reach::active, [](Object& object) { return object.name == "content"; });
    EXPECT_EQ(shown.Children().size(), 18u);
    Play("key Escape\nclick instaTypeContainer/DartVezado\nkey Escape\nclick instaTypeContainer/Druid\nwait 0.5");
    EXPECT_EQ(shown.Children().size(), 1u);
}

TEST_F(Progression, ThePresentSizeOfTheWindowIsNotTickedAgain) {
    const engine::Vector2 present = stage->GetDevice().ScreenSize();
    Play(fmt::format("click HomeScreen/Settings\nclick ScreenSize\nclick 800x600\nclick {}x{} refused", present.x,
                     present.y));
    const auto& other = *stage->Search(engine::Reach::active, [](Object& object) { return object.name == "800x600"; });
    EXPECT_TRUE(other.Require<engine::Toggle>().IsOn());
    Play("click sizes/Cancel\nclick ScreenSize");
    EXPECT_FALSE(other.Require<engine::Toggle>().IsOn());
}

TEST_F(Progression, RewardsThatCannotBeShownHoldNobodyUp) {
    stage->GetDocuments().Library().Add("scenes/progression/RewardsUI.xml", "<document><Nothing/></document>");
    int calls = 0;
    RewardsScreen::Show(player::LootSet::Deserialize("VezadoMoney:7"), [&] { ++calls; });
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(RewardsScreen::showingRewards());
    Play("click HomeScreen/Powers\nwait 1\nkey Escape\nexpect HomeScreen");
}

TEST_F(Progression, DoubleClicksAndEscapeDuringATransitionLeaveOneScreen) {
    const std::size_t screensAtHome = Frame::instance->MainMenuContainer().Children().size();
    for (const char* door : {"Play", "Towers", "Heroes", "Powers", "Knowledge", "Achievements", "Settings"}) {
        DoubleClick(fmt::format("HomeScreen/{}", door));
        Play("key Escape\nwait 1\nexpect no HomeScreen\ncheck");
        DoubleClick("Header/back");
        Play("wait 1\nexpect HomeScreen\ncheck");
        EXPECT_EQ(Frame::instance->MainMenuContainer().Children().size(), screensAtHome) << door;
    }
}

}  // namespace
}  // namespace app
