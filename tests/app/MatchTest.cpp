/*
 * Plays the game through scripted pointer and key steps and checks what the simulation, the
 * screens and the profile hold afterwards. A case usually calls Launch, sends steps through Play,
 * and then reads the outcome from Bridge, Pointer or Profile; TicksIn tells how many simulation
 * steps a number of frames brought, which shows whether the clock is stopped, normal or fast.
 * Choice starts from a launched match with plenty of cash and no cooldowns. CoopMatch runs a
 * second simulation in the same process, joined by a loopback network that moves on only when the
 * UI updates. Whatever goes through InGame::instance or Bridge needs a launched match first.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "app/RunningGame.h"
#include "app/boot/Game.h"
#include "app/game/InGameTutorial.h"
#include "app/game/InputManager.h"
#include "app/game/MatchRecipe.h"
#include "app/game/PauseScreen.h"
#include "app/lobby/EmotesManager.h"
#include "app/progression/AchievementCatalogue.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/RewardsScreen.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Messages.h"
#include "coop/Loopback.h"
#include "engine/Input.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/AudioSource.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/maps/MapModels.h"
#include "models/towers/TowerModel.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"
#include "player/files/File.h"
#include "player/loot/LootSet.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/Constants.h"
#include "util/Scope.h"
#include "util/SeededRandom.h"
#include "widgets/CashText.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

struct Match : RunningGame {
    static InputManager& Pointer() { return *InGame::instance->im; }

    // Places by dragging from the shop. It hands back the first tower in the list, so the result
    // is the new one only on an empty map, and at() throws if the placement was refused.
    TowerHandle PlaceDart() {
        Play("press Shop/DartVezado\nmove map:-24,30\nwait 0.1\nrelease\nwait 0.5");
        return Bridge().GetAllTowers().at(0);
    }
    // The first Space starts the round and the second turns on fast forward. The limit of 6000
    // frames turns a round that does not end into a failure instead of a hang. A failed ASSERT
    // leaves only this helper, so the calling test still goes on.
    void PlayRound() {
        const int round = Bridge().GetCurrentRound();
        Play("key Space\nkey Space");
        for (int frames = 0; frames < 6000 && Bridge().GetCurrentRound() == round; ++frames) stage->RunFrame();
        ASSERT_EQ(Bridge().GetCurrentRound(), round + 1);
    }
    // The event is only queued by Inject; the wait runs the frames in which the game takes notice
    // of it.
    void LoseFocus() {
        stage->GetInput().Inject({.kind = engine::InputEvent::Kind::focusLost});
        Play("wait 0.5");
    }
    // Escape has to reach the pause screen, so no popup may be open and no tower selected or in
    // hand, or it would be spent on that.
    void GoHome() { Play("key Escape\nclick homeButton\nexpect HomeScreen\nwait 1"); }
    // The name carries the profile's guid, so the result changes when the guid does.
    std::string FileOfMatch() { return context.paths.folders.data + "/MapSaveData-" + Profile().guid.ToString(); }
};

TEST_F(Match, RunsFastOnlyDuringARoundAndNotAtAllInAPause) {
    Launch();
    EXPECT_EQ(TicksIn(10), 10);
    // Normal speed gives one tick a frame; the second Space makes it three, so 10 frames bring 30
    // ticks. The pause must give back that speed without another key.
    Play("key Space\nkey Space");
    EXPECT_EQ(TicksIn(10), 30);
    Play("key Escape\nexpect PauseScreen");
    EXPECT_EQ(TicksIn(30), 0);
    Play("key Escape\nexpect no PauseScreen");
    EXPECT_EQ(TicksIn(10), 30);
    // Ends the round without playing it out. A frame runs before the count so that the drop to
    // normal speed has already happened.
    Bridge().ResetRound();
    stage->RunFrame();
    EXPECT_EQ(TicksIn(10), 10);
}

TEST_F(Match, EventPopupsComeOneByOneAndOnceAndTakeTheKeys) {
    Launch();
    // Three requests, but two of them have the same name, so only two popups may come.
    for (const char* name : {"ft_leadquorbs", "ft_leadquorbs", "ft_vizi"})
        InGame::instance->ShowEventPopup({name, EventPicture::lead});
    Play("expect \"Lead quorbs\"");
    PopupScreen::instance->BackgroundClicked();  // as who has pressed fast forward
    EXPECT_EQ(TicksIn(60), 0);
    // The key closes the first popup, and the clock runs for a moment before the next one. Both
    // keys must be used up by the popups: a Space that got through would start the game, and an
    // Escape that got through would open the pause screen.
    Play("key Space");
    EXPECT_EQ(TicksIn(10), 10);
    Play("expect \"Vizi is coming\"\nkey Escape\nwait 2\nexpect no eventPopup/sheet");
    EXPECT_FALSE(Bridge().HasGameStarted());
    EXPECT_FALSE(PauseScreen::instance->IsOpen());
    EXPECT_FALSE(InGame::ClockStopped());
}

TEST_F(Match, APopupThatGoesLeavesTheClockAsTheScreenBelowWantsIt) {
    Launch();
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    Play("wait 1");
    // One popup is asked for before the pause screen opens and another while it is open. Closing a
    // popup must leave the clock at 0 ticks as long as the pause screen wants it stopped; after
    // the continue button 30 frames bring 30 ticks again.
    PauseScreen::instance->Open();
    EXPECT_EQ(TicksIn(30), 0);

    InGame::instance->ShowEventPopup({"ft_vizi", EventPicture::vizi});
    Play("click eventPopup/ok");
    EXPECT_EQ(TicksIn(30), 0);
    Play("click PauseScreen/continueButton");
    EXPECT_EQ(TicksIn(30), 30);
}

TEST_F(Match, APopupUnderAGiftWaitsUntilItIsSeen) {
    Launch();
    player::LootSet gift;
    gift.AddRandomInstaVezado("", 3, 1);
    // The rewards screen is up before the popup is asked for. The popup has to be there still once
    // the gift is closed, or the later click on its button would have nothing to hit, and the
    // clock may run only after both are gone.
    RewardsScreen::Show(gift.Convert(context));
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    Play("wait 2");
    EXPECT_EQ(TicksIn(30), 0);
    Play("key Return\nwait 1\nexpect no Rewards\nclick eventPopup/ok\nwait 1");
    EXPECT_EQ(TicksIn(30), 30);
}

TEST_F(Match, AnEventPopupWaitsForAQuestionToBeAnswered) {
    Launch();
    // The restart button asks for confirmation. While that question is open the event popup is
    // held back for at least two seconds, and it appears once the question is cancelled.
    Play("key Escape\nclick restartButton");
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    Play("wait 2\nexpect no eventPopup/sheet\nclick titledOkCancelPopup/cancel\nexpect eventPopup/sheet");
}

// Both have a sound, and the popup brings who plays it.
TEST_F(Match, AnEmoteComesWhileAPopupIsOpen) {
    Launch();
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    Play("wait 1\nexpect eventPopup/sheet");
    Object& player = engine::VistaHelpers::GetAllComponents<EmotePlayerUi>(engine::Reach::all).at(0)->GetObject();
    // One inactive parent would be enough to keep the emote from showing, so the object and all
    // its ancestors are switched on, up to the root, where Parent gives null.
    for (Object* hidden = &player; hidden; hidden = hidden->Parent()) hidden->SetActive(true);
    player.Require<EmotePlayerUi>().ShowEmote(assets.FindSprite("Icons/Emotes/Happy"), nullptr);
    Play("wait 0.5\nexpect playersEmoteUi/currentEmote");
}

TEST_F(Match, PausesWhenTheWindowIsLeftOnceARoundHasBegun) {
    Launch();
    // Before the first round there is nothing to lose, so leaving the window must not pause; after
    // one Space the same event must.
    LoseFocus();
    EXPECT_FALSE(PauseScreen::instance->IsOpen());
    Play("key Space");
    LoseFocus();
    EXPECT_TRUE(PauseScreen::instance->IsOpen());
    EXPECT_EQ(TicksIn(10), 0);
}

TEST_F(Match, EscapeLetsGoOfATowerBeforeItPauses) {
    Launch();
    PlaceDart();
    // The two ways of having a tower at the pointer: a click selects the one that stands, Q takes
    // a new one in hand. In both cases the first Escape only lets go, and the pause screen comes
    // with the next Escape after the loop.
    for (const char* taking : {"click map:-24,30", "key Q"}) {
        Play(taking);
        Play("wait 0.5\nkey Escape\nwait 0.5");
        EXPECT_TRUE(Pointer().NotInAnyMode() && !Pointer().Selected()) << taking;
        EXPECT_FALSE(PauseScreen::instance->IsOpen()) << taking;
    }
    Play("key Escape\nexpect PauseScreen");
}

TEST_F(Match, AMouseButtonCanBeAHotkey) {
    // Bound before Launch, so that the match starts with this hotkey. The right click then does
    // what Space does elsewhere and begins the first round.
    Profile().hotkeysData->gameplay[player::HotkeysData::playFastForward] = {324, 0};
    Launch();
    Play("click map:0,0 right");
    EXPECT_TRUE(Bridge().HasGameStarted());
}

TEST_F(Match, TheHintIsForTheComingRoundAndGoesWithoutDisturbingAPopup) {
    Profile().inGameSettings.gameHints = true;
    Launch();
    // The bridge counts rounds from 0, so after one round it stands at 1, which the player knows
    // as round 2; hence "Hint 2".
    PlayRound();
    Play("expect \"" + GetText("Hint 2") + "\"");
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    // Six seconds outlast the hint. Its going must close only itself and leave the event popup
    // active.
    Play("wait 6\nexpect no messagePopup/sheet");
    EXPECT_TRUE(PopupScreen::instance->IsPopupActive());
}

TEST_F(Match, ARefusedPreviewStaysAndIsNudgedFromAfar) {
    Launch();
    Play("press Shop/DartVezado\nmove map:-50,30\nwait 0.1\nrelease refused\nwait 0.1");  // on the road
    ASSERT_TRUE(Bridge().GetAllTowers().empty());
    // The refused dart still waits at its spot, and a drag that begins elsewhere moves it by a
    // part of the pointer's way. 75 units at 0.33 are 24.75, so from -50 it ends near -25.25, off
    // the road, where the release places it.
    Play("press map:0,0\nmove map:75,0\nwait 0.1\nrelease");
    ASSERT_EQ(Bridge().GetAllTowers().size(), 1u);
    EXPECT_NEAR(Bridge().GetAllTowers()[0]->GetSimPosition().x, -50 + 75 * 0.33f, 0.3f);
    EXPECT_TRUE(Pointer().NotInAnyMode());
}

TEST_F(Match, AClickInTheShopTakesUpATowerOnlyUnderClickAndDrop) {
    Launch();
    // With drag and drop, the setting at the start, a click on the shop takes nothing up and only
    // brings a message without a cancel button. After the toggle in the pause screen the same two
    // clicks place a tower.
    Play("click Shop/DartVezado\nclick map:-24,30\nwait 1");
    EXPECT_TRUE(Bridge().GetAllTowers().empty());
    Play("expect HelperMessage/message\nexpect no HelperMessage/cancelButton/knob\ncheck");
    Play("key Escape\nclick dragAndDropToggle\nclick PauseScreen/continueButton\nexpect no PauseScreen");
    Play("click Shop/DartVezado\nclick map:-24,30");
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);
}

TEST_F(Match, APressThatComesWithTheJumpOffTheMapTakesUpItsTower) {
    Launch();
    Play("move Shop/DartVezado");
    // The pointer is put on the shop button once just to learn its pixel, which the injected
    // events below need.
    const Vector2 packet = InputManager::GetCursorPosition();
    Play("move map:0,0\nwait 0.1");
    // Move and press go in with no frame between them, so the game sees the pointer leave the map
    // and press the button at the same moment. The press must count for the button the pointer has
    // jumped to.
    stage->GetInput().Inject({.kind = engine::InputEvent::Kind::pointerMove, .position = packet});
    stage->GetInput().Inject({.kind = engine::InputEvent::Kind::pointerDown, .position = packet});
    Play("wait 0.1\nmove map:-24,30\nwait 0.1");
    EXPECT_FALSE(Pointer().NotInAnyMode());
}

TEST_F(Match, OnATouchScreenADroppedTowerWaitsForItsButton) {
    // Set before Launch so that the match is built for a touch screen, and kept in a named local
    // so that it holds until the test ends.
    const util::ScopedValue touchScreen(util::Platform::isStandalone, false);
    Profile().inGameSettings.dropAndLock = true;
    Launch();
    // Here the release only leaves the tower waiting; it does not stand until the confirm button
    // is clicked.
    Play("press Shop/DartVezado\nmove map:-24,30\nwait 0.1\nrelease\nwait 0.5\ncheck");
    EXPECT_TRUE(Bridge().GetAllTowers().empty());
    Play("click ConfirmPlacement/knob\nexpect no ConfirmPlacement/knob");
    ASSERT_EQ(Bridge().GetAllTowers().size(), 1u);
    EXPECT_NEAR(Bridge().GetAllTowers()[0]->GetSimPosition().x, -24, 0.3f);
}

TEST_F(Match, PlacesOnTheMapAndOnTheScreenAgree) {
    Launch();
    const InGame& ig = *InGame::instance;
    const engine::Rect map = ig.scene->WorldRect();
    // Turns a pixel into a share of the map's rectangle, so the expected numbers hold at whatever
    // size the screen has.
    const auto shareOf = [&](Vector2 pixel) {
        return Vector2{(pixel.x - map.x) / map.width, (pixel.y - map.y) / map.height};
    };
    // The same point gives the corner (1, 1) when the last argument is false, but (0.8, 0.9) by
    // default, which keeps it in from the upper and right edges.
    EXPECT_LT(shareOf(ig.GetUIFromWorld({150, 116})).Distance({0.8f, 0.9f}), 0.001f);
    EXPECT_LT(shareOf(ig.GetUIFromWorld({150, 116}, false)).Distance({1, 1}), 0.001f);
    const Vector2 pixel = ig.GetUIFromWorld({-60, 30});
    // The way back starts from a pixel relative to the map's corner, hence the subtraction. The
    // two directions disagree in the sign of y: 30 goes in and -30 comes out, so whoever chains
    // them has to negate it.
    EXPECT_LT(ig.GetWorldFromUI(UI::instance->ScreenPosToCanvas(pixel - map.Min())).Distance({-60, -30}), 0.1f);
}

TEST_F(Match, TheClickThatAnswersAPopupPlacesNothing) {
    Launch();
    // Q takes a dart in hand before the popup comes. The click that closes the popup must not drop
    // it, yet the dart has to stay in hand, as the later click on the map still places it.
    Play("move map:-24,30\nkey Q");
    InGame::instance->ShowEventPopup({"ft_leadquorbs", EventPicture::lead});
    Play("wait 1\nclick px:200,900\nwait 1");
    EXPECT_TRUE(Bridge().GetAllTowers().empty());
    Play("click map:-24,30");
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);
}

TEST_F(Match, TheClickThatAnswersARankUpPlacesNothing) {
    Launch();
    Play("move map:-24,30\nkey Q");
    Profile().xp = 1e12;
    // The result is asserted because without a rank-up on screen the click below would prove
    // nothing.
    ASSERT_TRUE(UI::instance->CheckRankUp({}, false));
    Play("wait 2\nclick px:677,679\nwait 0.5");
    EXPECT_TRUE(Bridge().GetAllTowers().empty());
}

// The rank-up would take the wall and the way back from an upgrade screen that opens with it.
TEST_F(Match, NoScreenOpensInTheMomentBeforeARankUp) {
    Launch();
    CurrentPlayer().debugUnlockAllUpgrades = false;
    const TowerHandle dart = PlaceDart();
    Play("click map:-24,30\nwait 0.5");
    Profile().xp = 1e12;
    ASSERT_TRUE(UI::instance->CheckRankUp({}, true));
    // Three ways of opening a screen are tried within about 0.4 seconds of the check: Comma with
    // the dart selected, the upgrade tree, and the pause. A clock that still runs shows that none
    // of them opened.
    Play("wait 0.3\nkey Comma\nwait 0.05");
    EXPECT_FALSE(InGame::ClockStopped());
    InGame::instance->ShowUpgradeTree(*dart->Def());  // as by a long press in the shop
    UI::instance->AttemptToPauseGame();               // as when the window loses the focus
    Play("wait 0.05");
    EXPECT_FALSE(InGame::ClockStopped());
}

TEST_F(Match, AClickTogglesTheSelectionAndAHoldKeepsIt) {
    Launch();
    const TowerHandle dart = PlaceDart();
    // Ten units below the spot where the dart was placed, a click still hits it.
    Play("click map:-24,20");  // its face
    EXPECT_EQ(Pointer().SelectedTower(), dart);

    std::vector<bool> hidden;
    // Declared after the vector its callback writes to, so that the connection is destroyed first.
    const auto connection = Pointer().OnHideShowPlacementBlockingUI.Connect([&](bool hide) { hidden.push_back(hide); });
    // Held for 0.6 seconds, the press hides the interface that is in the way and the release
    // brings it back, hence true and then false. Such a hold must not count as a click, which
    // would deselect the tower.
    Play("press map:-24,30\nwait 0.6\nrelease");
    EXPECT_THAT(hidden, testing::ElementsAre(true, false));
    EXPECT_EQ(Pointer().SelectedTower(), dart);

    Play("click map:-24,30");
    EXPECT_FALSE(Pointer().Selected());
    Play("click map:-24,30");
    // Selling the selected tower has to clear the selection too, or it would go on pointing at a
    // tower that is gone.
    InGame::instance->SellTower(dart);
    EXPECT_FALSE(Pointer().Selected());
}

// A match in which abilities can be used at once. The two events are marked as seen before Launch,
// so that their popups do not stop the clock or take the clicks meant for the map.
struct Choice : Match {
    void SetUp() override {
        Match::SetUp();
        for (const char* event : {"ft_activatedabilities", "ft_ultimatepower"}) CurrentPlayer().SeenEvent(event);
        Launch();
        Bridge().SetCash(1'000'000, Bridge().GetInputId());
        Bridge().ToggleInstantCooldown();
        Play("wait 0.1");
    }
    // By its hotkey, and with four upgrades of the path that has its ability, if one is given.
    TowerHandle Place(const std::string& key, const std::string& at, int abilityPath = -1) {
        // The pointer goes to the spot first, so that the tower appears there when its key is
        // pressed. The spot must be free: back() would otherwise give an older tower.
        Play("move map:" + at + "\nkey " + key + "\nclick map:" + at + "\nwait 0.5");
        const TowerHandle tower = Bridge().GetAllTowers().back();
        // Upgrades the tower directly, not through the panel, so nothing has to be selected. With
        // the default path of -1 the loop does not run.
        for (int tier = 0; abilityPath >= 0 && tier < 4; ++tier) tower->Upgrade(abilityPath);
        Play("wait 1");
        return tower;
    }
};

TEST_F(Choice, AMortarAsksForItsTargetAsSoonAsItStands) {
    const TowerHandle mortar = Place("N", "-24,30");
    // The first click after the placement is taken as the target and not as a click beside the
    // tower, so the mortar stays selected.
    Play("expect HelperMessage/message\ncheck\nclick map:60,-10\nexpect no HelperMessage/message");
    EXPECT_NEAR(mortar->GetMortarTargetPosition().value().x, 60, 0.3f);
    EXPECT_NEAR(mortar->GetMortarTargetPosition().value().y, -10, 0.3f);
    EXPECT_EQ(Pointer().SelectedTower(), mortar);
}

TEST_F(Choice, APatrolTakesTwoPoints) {
    const TowerHandle heli = Place("B", "-24,35");
    // The target types are stepped through until the patrol comes up, with a limit of five turns
    // so that a missing type cannot loop forever.
    for (int turn = 0; turn < 5 && heli->TargetType().id != "PatrolPoints"; ++turn) heli->SetNextTargetType(false);
    Pointer().PrimeCustomInput(InGame::GetCustomInput(heli));
    // The first point leaves the pointer in its mode, waiting for the second; only the second ends
    // it and becomes the last patrol point.
    Play("click map:60,-10");
    EXPECT_FALSE(Pointer().NotInAnyMode());
    Play("click map:-80,40");
    EXPECT_TRUE(Pointer().NotInAnyMode());
    ASSERT_EQ(heli->GetPatrolPoints().value().size(), 2u);
    EXPECT_NEAR(heli->GetPatrolPoints()->back().x, -80, 0.3f);
}

TEST_F(Choice, OfATowerWaitsForOneThatMayBeChosenAndEndsWithWhoAsked) {
    const TowerHandle dart = Place("Q", "-24,30"), engineer = Place("L", "100,-5", 1);
    // The first click hits no tower, so the choice goes on; the second hits the dart. The engineer
    // must not be affected itself, which is why the list has to hold the dart alone.
    Play("key 1\nclick map:-100,60\nexpect HelperMessage/message\ncheck\nclick map:-24,30");
    EXPECT_THAT(Bridge().GetTowerIdsMutatedBy("Overclock"), testing::ElementsAre(dart->id()));

    Play("wait 1\nkey 1\nexpect HelperMessage/message");
    // The tower that asked is sold in the middle of the choice, which has to end the mode and take
    // the message away.
    Bridge().SellTower(engineer->id());
    Play("expect no HelperMessage/message");
    EXPECT_TRUE(Pointer().NotInAnyMode());
}

TEST_F(Choice, AHelperIsLinkedOnlyToATowerWithAnAbilityAndUnlinkedAgain) {
    Place("Q", "-24,30");
    const TowerHandle gifted = Place("Q", "100,-5", 2);
    Bridge().ToggleInstantCooldown();  // off again
    CurrentPlayer().AddPower("TechBot", 1);
    const TowerHandle helper = Place("Shift+6", "30,10");
    // Selects the helper and presses its ability button. It is used twice: once to cancel, and
    // once to be refused by the plain dart before the upgraded one is accepted.
    const std::string ask = "click map:30,10\nclick TowerPanel/abilityButtons/button\n";
    Play(ask + "click cancelButton/knob\nexpect no HelperMessage/message");
    Play(ask + "click map:-24,30\nexpect \"" + GetText("Tower must have an ability") + "\"\ncheck\nclick map:100,-5");
    EXPECT_EQ(helper->GetTechBotLinkId(), gifted->id());
    // Toggling the target undoes the link; -1 stands for no link.
    Play("click targetToggleButton\nwait 0.1");
    EXPECT_EQ(helper->GetTechBotLinkId(), -1);
}

TEST_F(Choice, ATowerIsDraggedToWhereItShallBeFlown) {
    const TowerHandle dart = Place("Q", "100,-5");
    Place("B", "-24,35", 2);
    // The choice is made by dragging: the press picks the dart and the release sets where it goes.
    // The long wait covers the flight from x = 100 to x = 30.
    Play("key 1\npress map:100,-5\nmove map:30,10\nwait 0.1\nrelease\nwait 15");
    EXPECT_TRUE(Pointer().NotInAnyMode());
    EXPECT_NEAR(dart->GetSimPosition().x, 30, 0.3f);
}

TEST_F(Match, MusicThatBeginsAgainIsNotSilencedByItsOwnFadeOut) {
    // Looks the source up anew at each use, since starting the music again may bring another one.
    const auto music = [] { return AudioFactory::instance->FindSourceByUniqueId("MainMenuMusic"); };
    const engine::AudioClip& clip = *music()->clip;
    const float volume = music()->Volume();
    Game::instance->FadeOutMenuMusic(1.5f);
    Play("wait 0.5");
    EXPECT_LT(music()->Volume(), volume);
    // Starts the music half a second into a fade of 1.5 seconds. The wait of 3 seconds goes well
    // past the old fade's end, so a fade that still ran would have lowered or stopped the new
    // music by then.
    Game::instance->PlayMenuMusic(clip, 0);
    Play("wait 3");
    ASSERT_TRUE(music() && music()->IsPlaying());
    EXPECT_EQ(music()->Volume(), volume);
}

TEST_F(Match, AChordIsNotAlsoItsLastKey) {
    Launch();
    // With Shift held the Space belongs to another combination, so it must not start the round as
    // Space alone does.
    Play("key RightShift+Space");
    EXPECT_FALSE(Bridge().HasGameStarted());
    Play("key Space");
    EXPECT_TRUE(Bridge().HasGameStarted());
}

TEST_F(Match, IsKeptWhenLeftAndForgottenWhenLost) {
    Launch();
    PlaceDart();
    PlayRound();
    const double cash = Bridge().GetCash();
    GoHome();
    // In the menu no match is running, so this finds none although the file is there; resuming
    // below proves that it was kept.
    EXPECT_FALSE(Game::GetMapSaveData());

    Launch("Standard", "TownCentre", true);
    EXPECT_EQ(Bridge().GetCurrentRound(), 1);
    EXPECT_EQ(Bridge().GetCash(), cash);
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);

    // Zero health loses the match, and leaving from the defeat screen must delete what was saved.
    Bridge().SetHealth(0);
    Play("click defeat/home\nexpect HomeScreen");
    EXPECT_FALSE(SavedMatchOfChoice());
}

TEST_F(Match, ThatStartsOverIsANewOneWithTheChosenHero) {
    Launch();
    PlayRound();
    GoHome();
    CurrentPlayer().UnlockHero("Selvara");
    // The hero is changed while a match with Ferrin is saved. Resuming keeps the old hero and the
    // id; only a restart takes the new hero and gives a new id.
    Profile().primaryHero = "Selvara";
    const util::Guid saved = SavedMatchOfChoice()->uniqueID;
    Launch("Standard", "TownCentre", true);
    Play("expect Shop/Ferrin");
    EXPECT_EQ(Bridge().UniqueID, saved);

    InGame::instance->Restart();
    Play("wait 0.5\nexpect no Shop/Ferrin\npress Shop/Selvara\nmove map:100,-5\nrelease\nwait 0.5");
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);
    EXPECT_NE(Bridge().UniqueID, saved);
    // The end round counts from 0 as well, so the very next round is the last and completes the
    // mode.
    Bridge().SetEndRound(0);
    PlayRound();
    EXPECT_TRUE(CurrentPlayer().HasCompletedMode("TownCentre", "Easy", "Standard", true));
}

TEST_F(Match, InTheSandboxLeavesTheSavedOneAlone) {
    Launch();
    PlayRound();
    GoHome();
    Launch("Sandbox");
    // Restart and Quit both act on the sandbox match here; neither may touch the Standard match
    // that was saved before it.
    InGame::instance->Restart();
    InGame::instance->Quit();
    Play("expect HomeScreen");
    EXPECT_TRUE(SavedMatchOfChoice());
}

TEST_F(Match, GivesBackWhatNoRoundHasSaved) {
    CurrentPlayer().AddPower("MelonFarmer", 2);
    // Opens the powers menu, drags one onto the map and closes the menu again, so that the next
    // key or click reaches the match.
    const auto place = [this](const char* where) {
        Play(std::string("click Shop/Powers\npress PowersMenu/MelonFarmer\nmove map:") + where +
             "\nrelease\nclick Shop/Powers\nwait 0.5");
    };
    Profile().seenEvents.push_back("ft_powers");
    Launch();
    // No round has been saved yet, so leaving takes this one back and both are in stock again.
    place("-24,30");
    GoHome();
    EXPECT_EQ(CurrentPlayer().GetPowerUseCount("MelonFarmer"), 2);

    Launch();
    place("-24,30");
    PlayRound();
    // The one placed before the round is part of the save and stays spent; the one placed after it
    // comes back. Of 2 that leaves 1, and the save holds a single tower.
    place("-24,48");
    GoHome();
    EXPECT_EQ(CurrentPlayer().GetPowerUseCount("MelonFarmer"), 1);
    EXPECT_EQ(SavedMatchOfChoice()->placedTowers.size(), 1u);
}

// As after a kill, when the next start is at another host.
TEST_F(Match, IsNotFoundByAnotherPlayer) {
    Launch();
    PlayRound();
    // Stores the owner's guid while putting a new one in its place. It has to be restored before
    // FileOfMatch is called, as the path depends on it.
    const util::Guid owner = std::exchange(Profile().guid, util::Guid::New());
    EXPECT_FALSE(Game::GetMapSaveData());
    Profile().guid = owner;
    std::filesystem::rename(FileOfMatch(), context.paths.folders.data + "/MapSaveData");  // where it used to lie
    // The save counts rounds from 1 while the bridge counts from 0: after one round the bridge
    // says 1 and the file 2.
    EXPECT_EQ(Game::GetMapSaveData()->round, 2);
}

TEST_F(Match, ADamagedFileIsWrittenAnewAtOnce) {
    const std::string file = FileOfMatch();
    Launch();
    PlaceDart();
    // The temporary stream is closed at the end of this statement, so the rubbish is on disk
    // before the round is saved over it.
    std::ofstream(file) << "rubbish";
    PlayRound();
    ASSERT_TRUE(Game::GetMapSaveData());
}

TEST_F(Match, ARoundThatCannotBeWrittenFollowsWithTheNextSaveOfTheProfile) {
    // Opens the file again on each call, so it tells what is on disk and not what is still waiting
    // in memory.
    const auto writtenRound = [] { return Game::OpenMatchFile(CurrentPlayer()).Content->round; };
    const std::filesystem::path backup = FileOfMatch() + ".bak";
    // Puts a folder with something in it where the backup file belongs, so that writing the match
    // fails. An existing backup has to go first, or the folder could not be created under its
    // name.
    const auto playRoundInVain = [&] {
        std::filesystem::remove(backup);
        std::filesystem::create_directories(backup / "in the way");
        PlayRound();
    };
    Launch();
    PlaceDart();
    PlayRound();
    playRoundInVain();
    EXPECT_EQ(writtenRound(), 2);
    std::filesystem::remove_all(backup);
    // With the obstacle gone, saving the profile also writes the waiting round, and the file goes
    // from 2 to 3.
    CurrentPlayer().Save();
    EXPECT_EQ(writtenRound(), 3);

    playRoundInVain();
    // The third round could not be written either, but leaving the match must not lose it: round 4
    // has to be found even after the waiting copy is dropped.
    GoHome();
    EXPECT_EQ(SavedMatchOfChoice()->round, 4);
    CurrentPlayer().unwrittenMatch.reset();  // as after a kill
    Game::CheckMapDataAndSave();
    EXPECT_EQ(SavedMatchOfChoice()->round, 4);
}

TEST_F(Match, TheMakerOfAChallengeRetriesTheRoundThatWasLost) {
    const auto challenge = std::make_shared<player::DailyChallengeModel>(player::DailyChallengeModel{
        .towers = {{"DartVezado", -1}}, .map = "TownCentre", .difficulty = "Easy", .mode = "Standard"});
    challenge->chalType = player::ChallengeType::UserCreate;
    UI::instance->LoadDailyChallenge(challenge);
    Play("wait 1.5");
    PlaceDart();
    PlayRound();
    const double cash = Bridge().GetCash();
    // A second dart is bought and a round begun before the loss. The retry must undo both, so the
    // round, the cash and the single tower are those of the last round's end.
    Play("key Q\nclick map:30,10\nkey Space");
    Bridge().SetHealth(0);
    Play("expect defeat\nwait 1\ncheck\nexpect no defeat/continueButton\nclick retryLastRoundButton\nwait 1");
    EXPECT_EQ(Bridge().GetCurrentRound(), 1);
    EXPECT_EQ(Bridge().GetCash(), cash);
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);
    PlayRound();
}

TEST_F(Match, TheHundredthRoundBringsAnInstaTowerBeforeTheVictory) {
    Launch();
    Bridge().SetEndRound(99);
    // Raised by hand, so that a hundred rounds need not be played; 99 counted from 0 is the
    // hundredth. The reward screen has to come first and the victory only after its Next button.
    Bridge().OnRoundSave.Raise(99, 99);
    Play("expect Rewards/Next\nwait 1\ncheck\nexpect no victory\nclick Rewards/Next\nexpect victory");
    int towers = 0;
    for (const auto& [tower, forms] : Profile().instaTowers) {
        for (const auto& form : *forms) towers += form->Quantity();
    }
    EXPECT_EQ(towers, 1);
}

TEST_F(Match, WhoHasNotUpgradedByTheSixteenthRoundIsShownHow) {
    // Marked as seen so that this event's popup does not come as well; the one popup expected
    // below is then the one about upgrading.
    CurrentPlayer().SeenEvent("ft_regrowquorbs");
    Launch();
    PlaceDart();
    // Counted from 0, this is the sixteenth round.
    Bridge().SetRound(15);
    // Counts the tutorial's direct children that are switched on: one until the dart is selected,
    // three while its panel is open, none once an upgrade has been bought.
    const auto arrows = [] {
        return std::ranges::count_if(InGameTutorial::instance->GetObject().Children(), &Object::IsActiveSelf);
    };
    Play("key Space\nclick eventPopup/ok\nwait 0.5");
    EXPECT_EQ(arrows(), 1);
    Play("click map:-24,30");
    EXPECT_EQ(arrows(), 3);
    Play("click Path1/Buy\nkey Escape");
    EXPECT_EQ(arrows(), 0);
}

TEST_F(Match, WhoQuitsTheTutorialHasItsRewardAndNothingOfItInTheNextMatch) {
    const double acorns = Profile().vezadoMoney;
    UI::instance->LoadFirstTutorial();
    Play("expect tutorialSmallPopup/sheet\nwait 2\nclick tutorialSmallPopup/sheet\nwait 1");
    Play("key Escape\nexpect no restartButton\nclick homeButton\nwait 1\ncheck\nclick titledOkCancelPopup/ok");
    Play("expect HomeScreen\nwait 2");
    EXPECT_EQ(Profile().vezadoMoney, acorns + 100);

    Launch();
    // Checks for traces of the tutorial: no placement circle, a hero that can go where the player
    // likes, a Go button that starts the round, and the restart button that was missing before.
    Play("expect no placementCircle\npress Shop/Ferrin\nmove map:100,-5\nrelease\nclick Shop/Go\nclick pauseButton");
    EXPECT_EQ(Bridge().GetAllTowers().size(), 1u);
    EXPECT_TRUE(Bridge().HasGameStarted());
    Play("expect restartButton");
}

TEST_F(Match, WhatCannotBeLoadedEndsInTheMenuWithAPopup) {
    Launch("Standard", "Nowhere");
    Play("expect \"The road is closed\"\ncheck\nclick titledOkPopup/ok\nexpect HomeScreen");
    EXPECT_FALSE(InGame::Simulation());

    Launch();
    PlayRound();
    GoHome();
    // Spoils the saved match in place with an impossible round. Cancelling the question must keep
    // it for another try, and only the ok button discards it.
    SavedMatchOfChoice()->round = -7;
    Launch("Standard", "TownCentre", true);
    Play("expect \"Cannot resume\"\ncheck\nclick titledOkCancelPopup/cancel\nexpect HomeScreen");
    EXPECT_TRUE(SavedMatchOfChoice());
    Launch("Standard", "TownCentre", true);
    Play("click titledOkCancelPopup/ok\nexpect HomeScreen");
    EXPECT_FALSE(SavedMatchOfChoice());

    // After two failed starts a new match must still load and run at normal speed.
    Launch();
    PlaceDart();
    EXPECT_EQ(TicksIn(10), 10);
}

TEST_F(Match, AWinIsRecordedAndPaidOnceHoweverLongItGoesOn) {
    Launch();
    Bridge().SetEndRound(0);
    PlayRound();
    const double acorns = Profile().vezadoMoney;
    EXPECT_GT(acorns, 0);
    EXPECT_TRUE(CurrentPlayer().HasCompletedMode("TownCentre", "Easy", "Standard", true));
    Play("click victory/freeplay\nclick eventPopup/ok\nwait 0.5");
    GoHome();

    Launch("Standard", "TownCentre", true);
    // Gives the resumed match an early end again. Since this win is already recorded, a further
    // round must bring no second victory, no acorns and no second completed game.
    Bridge().SetEndRound(0);
    PlayRound();
    Play("wait 1\nexpect no victory");
    EXPECT_EQ(Profile().vezadoMoney, acorns);
    EXPECT_EQ(Profile().completedGame, 1);
}

TEST_F(Match, AContinueIsPaidForAndSaved) {
    Launch("HalfCash");
    Play("click eventPopup/ok");
    Bridge().SetRound(45);
    const double cash = Bridge().GetCash();
    Bridge().SetHealth(0);
    // One acorn short of the price of 300, so the button answers with a message; with exactly 300
    // the payment goes through and leaves 0.
    Profile().vezadoMoney = 299;
    Play("expect defeat/advice \"" + GetText("DefeatBody") + "\"");
    Play("click defeat/continueButton\nexpect \"Not enough acorns\"\nclick titledOkCancelPopup/ok");
    Profile().vezadoMoney = 300;
    Play("click defeat/continueButton\nclick paymentPopup/ok\nexpect no defeat");
    EXPECT_EQ(Profile().vezadoMoney, 0);
    EXPECT_EQ(Bridge().GetCash(), cash + 1500);
    EXPECT_GT(Bridge().GetHealth(), 0);
    // The bridge stands at round 45 counted from 0, which the save writes as 46. Continuing saves
    // at once, without waiting for a round to end.
    EXPECT_EQ(Game::GetMapSaveData()->round, 46);
    EXPECT_EQ(TicksIn(10), 10);

    Bridge().SetHealth(0);
    // A second loss with cash left over brings other advice, which names the amount in the same
    // plain form.
    const std::string left = CashText(cash + 1500, CashForm::plain);
    Play("expect defeat/advice \"" + Context().texts.Format("DefeatUnspent", left) + "\"");
}

// The own player runs in the full game and the other as a bare simulation, both on one loopback
// network. Until LetOtherJoin is called the other side is empty.
struct CoopMatch : Match {
    void SetUp() override {
        Match::SetUp();
        // Each UI update moves the network and the other simulation on by a sixtieth of a second,
        // so the two peers keep pace without a thread.
        pump = UI::instance->UpdateEvent.Connect([this] {
            network.Advance(1.0 / 60);
            if (!other) return;
            other->Update(1.0f / 60);
            other->Simulate();
        });
        // The empty first pointer makes this a shared pointer that owns nothing; the network
        // belongs to the fixture and must outlive the lobby's use of it.
        UI::instance->SetLobby({std::shared_ptr<void>(), &network.Of(ownNumber)});
        context.choice.SetCoopMode(true);
        Launch();
    }
    // The other peer goes before the game is taken down; the pump then finds it empty and only
    // moves the network.
    void TearDown() override {
        other.reset();
        Match::TearDown();
    }
    // Needs a launched match. Both sides must start from the same map, seeds and setup, because
    // they exchange actions and compute the rest themselves; a different seed would drive them
    // apart.
    void LetOtherJoin() {
        const auto map = maps::MapLoader(*UI::instance->mapSet).LoadNow("TownCentre");
        const auto model = MatchRecipe(context, network.Of(2).Players()).CreateModel(context, *map);
        model->freeplayRoundSeed = Bridge().GetFreeplayRoundSeed();
        other.emplace(*model, bridge::NetworkedVistaToSimulation::kSeed, Bridge().Setup(), network.Of(2));
        other->DistributeInventoryForPlayers();
        other->ApplyExtraNotInSimModelSettings();
    }

    coop::Loopback network{{{{.playerNumber = 1, .hero = "Ferrin"}, util::TimeSpan::FromMilliseconds(40)},
                            {{.playerNumber = 2, .hero = "Ferrin"}, util::TimeSpan::FromMilliseconds(40)}}};
    // Has to be set before SetUp runs, which a derived fixture does in its constructor.
    int ownNumber = 1;
    // Declared after the network it refers to, and so destroyed before it.
    std::optional<bridge::NetworkedVistaToSimulation> other;
    util::Connection pump;
};

TEST_F(CoopMatch, ItsActionsReachTheOtherPlayerAndNoPauseStopsIt) {
    LetOtherJoin();
    Play("click eventPopup/ok\nwait 1");
    // The map is divided between the players, so the test asks which side is its own before it
    // chooses a spot.
    const bool ownsWest = Bridge().CanPlaceTowerAt(-24, 30, *Bridge().Model().GetTower("DartVezado"));
    Play(ownsWest ? "move map:-24,30\nkey Q\nclick map:-24,30" : "move map:100,-5\nkey Q\nclick map:100,-5");
    Play("wait 1");
    ASSERT_EQ(other->GetAllTowers().size(), 1u);
    EXPECT_EQ(other->GetAllTowers()[0]->owner(), 1);

    Play("key Escape\nexpect PauseScreen\nexpect no PauseScreen/restartButton");
    // A lower limit and not exactly 30, as the steps also depend on messages with a delay. What
    // matters is that the open pause screen does not stop them.
    EXPECT_GT(TicksIn(30), 20);
    Play("click homeButton\nclick titledOkCancelPopup/ok\nexpect HomeScreen");
    EXPECT_FALSE(UI::instance->lobby);
    EXPECT_FALSE(context.choice.selectedCoopMode);
}

TEST_F(CoopMatch, AnotherPlayersTowerCanOnlyBeLookedAt) {
    LetOtherJoin();
    Play("click eventPopup/ok\nwait 1");
    models::TowerModel& dart = *other->Model().GetTower("DartVezado");
    for (const Vector2 at : {Vector2{-24, 30}, {100, -5}, {32, 20}, {25, 48}, {-100, -30}})
        other->CreateTowerAt(at.x, at.y, dart, false);  // one of them is in his share of the map
    Play("wait 3");
    const TowerHandle theirs = Bridge().GetAllTowers().at(0);
    // Selected directly, so the panel opens for a tower of the other player. The buttons must
    // refuse, and the keys for upgrading and selling must do nothing either.
    Pointer().SetSelected(theirs);
    Play(
        "wait 1\ncheck\nexpect no NextTarget\nclick Path1/Buy refused\nclick Sell refused\nkey Comma\nkey Backspace\nwait 1");
    ASSERT_FALSE(theirs->IsDestroyed());
    EXPECT_EQ(theirs->Def()->tier, 0);
}

TEST_F(CoopMatch, AfterAResyncThePanelServesTheTowerThatWasBuiltAnew) {
    using bridge::Codes, bridge::Save;
    LetOtherJoin();
    Play("click eventPopup/ok\nwait 1");
    const bool ownsWest = Bridge().CanPlaceTowerAt(-24, 30, *Bridge().Model().GetTower("DartVezado"));
    const std::string spot = ownsWest ? "map:-24,30" : "map:100,-5";
    Play("move " + spot + "\nkey Q\nclick " + spot + "\nwait 1\nclick " + spot + "\nexpect Path1/Buy");

    // Reports a mismatch in the other player's name, which makes both sides rebuild their match;
    // the generation going from 0 to 1 shows that this is done.
    network.Of(2).Broadcast({.code = static_cast<int>(Codes::save), .content = Save{Save::kOutOfSync}.Encode()});
    Bridge().StartRound();
    for (int seconds = 0; seconds < 120 && UI::instance->CoopBridge()->GetGeneration() == 0; ++seconds) Play("wait 1");
    ASSERT_EQ(UI::instance->CoopBridge()->GetGeneration(), 1);

    // The old tower no longer exists, so its panel must be gone. The new one is selected at the
    // same spot, and its upgrade has to arrive on both sides.
    Play("expect no Path1/Buy\nclick " + spot + "\nclick Path1/Buy\nwait 1");
    EXPECT_EQ(Bridge().GetAllTowers().at(0)->Def()->tier, 1);
    EXPECT_EQ(other->GetAllTowers().at(0)->Def()->tier, 1);
}

TEST_F(CoopMatch, OnlyTheFirstWhoContinuesPaysAndARestartHasToWait) {
    LetOtherJoin();
    Play("click eventPopup/ok");
    const double acorns = Profile().vezadoMoney = 1000;
    // Only a running action may touch the lives.
    for (auto* peer : {UI::instance->CoopBridge(), &*other})
        peer->OnCashRequested.Add([peer](int) { peer->SetHealth(0); });
    // The request travels to both peers as an action, so both handlers set the health to 0 at the
    // same step and the simulations stay alike.
    const auto lose = [this] {
        UI::instance->CoopBridge()->RequestCash();
        Play("expect coopDefeat/home\nwait 0.5\ncheck");
    };

    lose();
    // The other player continues first. The own request 0.1 seconds later comes too late and must
    // cost nothing, so the acorns stay at 1000.
    other->Continue();
    Play("wait 0.1");
    UI::instance->CoopBridge()->Continue();
    Play("expect no coopDefeat/home\nwait 2");
    EXPECT_EQ(Profile().vezadoMoney, acorns);

    lose();
    Play("click coopDefeat/continueButton\nclick paymentPopup/ok\nexpect no coopDefeat/home");
    EXPECT_EQ(Profile().vezadoMoney, acorns - InGame::GetContinueCost(0));

    lose();
    // Right after the loss a restart is refused without even a question; after 11 more seconds it
    // is allowed, and the other side's generation shows that it restarted too.
    Play("click coopDefeat/retryButton refused\nwait 0.5\nexpect no titledOkCancelPopup/ok\nwait 11");
    Play("click coopDefeat/retryButton\nclick titledOkCancelPopup/ok\nexpect no coopDefeat/home\nwait 1");
    EXPECT_EQ(other->GetGeneration(), 1);
    EXPECT_FALSE(Bridge().matchLost);
}

TEST_F(CoopMatch, EmotesQueueUpUnlessTheyAreUnknownOrMuted) {
    LetOtherJoin();
    Play("click eventPopup/ok");
    other->SendEmote(2, "NoSuchEmote", {});
    Play("wait 1\nexpect no currentEmote within 0.1");
    for (const Text emote : {"Happy", "Hero"}) other->SendEmote(2, emote, "Ferrin");
    // Of two emotes sent together one is still showing after 3 seconds, so the second waited for
    // the first instead of replacing it; both are gone soon after.
    Play("expect currentEmote\nwait 3\nexpect currentEmote within 0.1\nexpect no currentEmote within 2");

    Play("click openMenuButton\nclick muteEmotesButton\nclick closeMenuButton");
    other->SendEmote(2, "Angry", {});
    // Muting has to silence a request for cash as well, not only emotes.
    other->RequestCash();
    Play("wait 1\nexpect no currentEmote within 0.1\nexpect no notificationGlow within 0.1");
}

TEST_F(CoopMatch, ATeamMatesPointerIsShownWhileHePointsAtTheMap) {
    LetOtherJoin();
    Play("click eventPopup/ok\nmove map:0,0\nwait 1\nexpect no pointer within 0.1");
    other->SetCursor(60, -40, true, false);
    Play("expect Pointer2/pointer\nwait 1\ncheck");
    other->SetCursor(60, -40, false, false);
    Play("expect no pointer");
}

TEST_F(CoopMatch, AVictoryShowsEachPlayerAndLeadsIntoFreePlay) {
    LetOtherJoin();
    Play("click eventPopup/ok");
    // Set in both simulations alike, or only one of them would see the first round as the last.
    for (auto* peer : {UI::instance->CoopBridge(), &*other}) peer->GetSim().map->spawner->endRound = 0;
    Bridge().StartRound();
    Play("expect coopVictory/nextButton within 90\nwait 1\ncheck\nclick nextButton\nwait 1\ncheck");
    EXPECT_EQ(AchievementManager::instance->GetAchievement(AchievementCooperation).Measured(), 1);
    EXPECT_EQ(AchievementManager::instance->GetAchievement(AchievementTripleThreat).Measured(), 0);
    Play("click coopVictory/freeplay\nexpect no coopVictory/freeplay");
    EXPECT_GT(TicksIn(30), 20);
}

// The constructor runs before SetUp, so the match is already launched as player 2.
struct CoopGuest : CoopMatch {
    CoopGuest() { ownNumber = 2; }
};

TEST_F(CoopGuest, PlaysOnWhenTheHostNeverComes) {
    // The other side is not started here, so the guest waits for a host that does not answer; the
    // loading screen must give up within 45 seconds and the match must run.
    Play("expect LoadingScreen\nexpect no LoadingScreen within 45\nclick eventPopup/ok\nwait 1");
    EXPECT_GT(TicksIn(30), 20);
}

// Whatever is pressed whenever, Escape gets back to a running match or the menu.
TEST_F(Match, NoClicksOrKeysLeaveItStuck) {
    using engine::Key;
    using Kind = engine::InputEvent::Kind;
    constexpr Key kKeys[] = {Key::Escape,    Key::Space, Key::Q,   Key::U,
                             Key::Backspace, Key::Comma, Key::Tab, Key::Return};
    // A fixed seed repeats the same presses on each run, so a failure can be reproduced.
    util::SeededRandom random(7);
    // The remainder catches a NextFloat of exactly 1: for below(3) that would give 3, one past the
    // end, and becomes 0.
    const auto below = [&](int end) { return util::TruncToInt(random.NextFloat() * end) % end; };
    engine::Input& input = stage->GetInput();
    for (int session = 0; session < 12; ++session) {
        if (!InGame::Simulation()) Launch();
        Bridge().SetCash(5000, Bridge().GetInputId());
        for (int step = 0; step < 250 && InGame::instance->matchStarted; ++step) {
            const Vector2 at = Vector2{random.NextFloat(), random.NextFloat()} * device.ScreenSize();
            const Key key = kKeys[below(std::size(kKeys))];
            if (below(3) == 0) {
                for (const Kind kind : {Kind::keyDown, Kind::keyUp}) input.Inject({.kind = kind, .key = key});
            } else {
                // Press and release are drawn independently, so a button may stay down over
                // several steps and turn into a hold or a drag.
                for (const Kind kind : {Kind::pointerMove, below(2) ? Kind::pointerDown : Kind::pointerUp})
                    input.Inject({.kind = kind, .position = at});
            }
            for (int frames = 1 + below(6); frames > 0; --frames) stage->RunFrame();
        }
        // A session can end with the button still down, which would disturb what follows.
        Play("release\nwait 2");
        // Several screens may lie on top of each other, so up to six Escapes are allowed. A lost
        // match is exempt below, because its defeat screen rightly keeps the clock stopped.
        for (int tries = 0; tries < 6 && InGame::Simulation() && InGame::ClockStopped(); ++tries)
            Play("key Escape\nwait 1");
        EXPECT_FALSE(Frame::BlockedInput());
        ASSERT_FALSE(InGame::ClockStopped() && !Bridge().matchLost) << person->Run("controls").text;
    }
}

}  // namespace
}  // namespace app
