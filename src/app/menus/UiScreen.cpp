/*
 * Carries out what the buttons of the menu screens ask for: it notes a choice in the shared
 * context, or leads on to another screen. A transition names the screen to open and may bring a
 * callback that tells the opened screen what to show. Screens over a match take their own path:
 * they open without closing what lies below, stop the clock from the callback, and go back through
 * ReturnToMatch. The way back from the heroes rests on fromHeroSelect, which is written when the
 * player goes there and read when he returns.
 */
#include "app/menus/UiScreen.h"

#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/live/CollectionEventUI.h"
#include "app/live/RaceEventScreen.h"
#include "app/lobby/CoopJoinMatchScreen.h"
#include "app/lobby/CoopLobbyScreen.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/HomeScreen.h"
#include "app/menus/PowersSelectScreen.h"
#include "app/progression/KnowledgeMain.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "models/powers/PowerModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/profile/ProfileModel.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

// One value for all UiScreen components, since the one that writes it sits on the screen being
// left and the one that reads it on the hero screen. The name given here holds until
// CloseAndTransitionToHeroSelect has run once.
Text fromHeroSelect = "HomeScreen";  // by which name the screen that led to the heroes is opened again

}  // namespace

DEFINE_COMPONENT(UiScreen) {
    ACTION(SetMode);
    ACTION(SetCoopMode);
    ACTION(SetDifficulty);
    ACTION(SetCoopPlayerCount);
    ACTION(CoopCreateLobby);
    ACTION(LoadGameButton);
    ACTION(LoadFirstTutorial);

    ACTION(CloseAndTransitionToHeroSelect);
    ACTION(CloseAndTransitionToKnowledge);
    ACTION(ShowMainMenuPowersSelect);
    ACTION(HideCommon);
    ACTION(ShowHomeCommon);
}

void UiScreen::SetMode(Text mode) { Context().choice.SetMode(mode); }

void UiScreen::SetCoopMode(bool coopMode) { Context().choice.SetCoopMode(coopMode); }

void UiScreen::SetDifficulty(Text difficulty) { Context().choice.SetDifficulty(difficulty); }

void UiScreen::SetCoopPlayerCount(int numPlayers) { Context().choice.SetCoopPlayerCount(numPlayers); }

// Only raises a flag in the shared choice; no screen is opened from here.
void UiScreen::CoopCreateLobby() { Context().choice.coopSearchingForGame = true; }

void UiScreen::LoadGameButton() { UI::instance->LoadGameButton(); }

void UiScreen::LoadFirstTutorial() { UI::instance->LoadFirstTutorial(); }

void UiScreen::CloseAndTransitionToHeroSelect() {
    // Comes before fromHeroSelect is written, so that a second press during a transition cannot
    // change the way back.
    if (IsBusy()) return;
    const Text sceneName = GetObject().Require<ScreenTransition>().sceneName;
    // The object's own name stands in when the transition has no scene name.
    fromHeroSelect = sceneName ? sceneName : Text(GetObject().name);
    CloseAndTransitionToSeq("HeroDetailsUI", [](ScreenTransition& screen) {
        screen.GetObject().Require<HeroUpgradeDetails>().SetDetails(Profile().primaryHero);
    });
}

void UiScreen::ReturnFromHeroSelect() {
    // The match is asked for first because ShowIngameHeroSelect does not write fromHeroSelect,
    // which may still hold a name from an earlier visit. The race screen has its own branch
    // because it must also be given a Challenge through Open; a bare name is enough for the
    // others.
    if (InGame::Simulation()) ReturnToMatch();
    else if (fromHeroSelect == "RaceEventUI") GoToRaceEvent();
    else CloseAndTransitionTo(fromHeroSelect);
}

void UiScreen::ShowIngameHeroSelect(Text heroBaseId, TowerHandle selectedHero) {
    if (HeroUpgradeDetails::IsLocked() || HeroUpgradeDetails::IsOpen() || IsBusy()) return;
    TransitionTo("HeroDetailInGameUI", [heroBaseId, selectedHero](ScreenTransition& screen) {
        // The match is looked for again because it may have ended while the screen was opening.
        // SetDetails is reached only with a match, and the clock stops only if it returns true;
        // otherwise the new screen closes itself at once.
        if (InGame::Simulation() &&
            screen.GetObject().Require<HeroUpgradeDetails>().SetDetails(heroBaseId, true, selectedHero))
            InGame::StopClock();
        else screen.GetObject().Require<UiScreen>().ReturnToMatch();
    });
}

void UiScreen::TransitionToPowersSelect(const models::PowerModel* power) {
    if (IsBusy()) return;
    // Only the name goes into the callback, so the pointer is not needed when that runs later.
    // Null becomes an empty name.
    TransitionTo("PowersSelectUI", [name = power ? power->name : Text()](ScreenTransition& screen) {
        if (!InGame::Simulation()) return screen.GetObject().Require<UiScreen>().ReturnToMatch();
        screen.GetObject().Require<PowersSelectScreen>().Show(name, false);
        InGame::StopClock();
    });
}

void UiScreen::ReturnToMatch() {
    ScreenTransition& screen = GetObject().Require<ScreenTransition>();
    // Set before Close, so that it already holds for this closing.
    screen.destroysOnClose = true;
    screen.Close();
    CommonPanel::NoComponentShow();
    InGame::ResumeClock();
}

void UiScreen::CloseAndTransitionToKnowledge() {
    if (IsBusy()) return;
    CloseAndTransitionToSeq("KnowledgeMainUI", WhenOpen(&KnowledgeMain::ShownFromMainMenu));
}

void UiScreen::CloseAndTransistionToRaceScreen(Text from) {
    // The busy check stands first, so that no login question pops up during a transition.
    if (IsBusy() || !RequireLogin()) return;
    // Without a new origin the earlier one is kept.
    if (from) RaceEventScreen::from = from;
    GoToRaceEvent();
}

void UiScreen::GoToRaceEvent() { CloseAndTransitionTo("RaceEventUI", WhenOpen(&RaceEventScreen::Open, Challenge())); }

void UiScreen::ShowMainMenuPowersSelect() { CloseAndTransitionToPowersSelect(nullptr); }

void UiScreen::CloseAndTransitionToPowersSelect(const models::PowerModel* power) {
    if (IsBusy()) return;
    CloseAndTransitionToSeq("PowersSelectUI", WhenOpen(&PowersSelectScreen::Show, power ? power->name : Text(), true));
}

void UiScreen::CloseAndTransistionToCreateCoopMatchScreen(WayBack sceneCameFrom) {
    CloseAndTransitionTo("CoopLobbyUI", WhenOpen(&CoopLobbyScreen::SetScreenCameFrom, std::move(sceneCameFrom)));
}

void UiScreen::CloseAndTransistionToJoinCoopMatchScreen(WayBack sceneCameFrom) {
    CloseAndTransitionTo("CoopJoinMatchUI",
                         WhenOpen(&CoopJoinMatchScreen::SetScreenCameFrom, std::move(sceneCameFrom)));
}

void UiScreen::CloseAndTransistionToCollectionEventScreen() {
    CloseAndTransitionTo("CollectionEventUI", WhenOpen(&CollectionEventUI::Open));
}

bool UiScreen::RequireLogin() {
    if (CurrentPlayer().ZelkAccount) return true;
    // The answer is false at once, while the question is still open. Ok leads to the settings and
    // does not resume what the caller was about to do, so the player has to ask for it again.
    PopupScreen::instance->ShowPopup(
        Question("LoginRequiredTitle", "LoginRequiredBody", "Ok", WhileAlive(this, &Self::OkLoginToAccess)));
    return false;
}

void UiScreen::HideCommon() { CommonPanel::NoComponentShow(); }

void UiScreen::ShowHomeCommon() {
    // Does nothing unless there is a HomeScreen, so the home panel does not appear over other
    // screens that call this.
    if (!VistaHelpers::GetAllComponents<HomeScreen>().empty()) CommonPanel::ShowHome();
}

}  // namespace app
