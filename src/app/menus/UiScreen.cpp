#include "app/menus/UiScreen.h"

#include "app/game/UI.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Common.h"

namespace app {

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
}

void UiScreen::SetMode(Text mode) { Context().choice.SetMode(mode); }

void UiScreen::SetCoopMode(bool coopMode) { Context().choice.SetCoopMode(coopMode); }

void UiScreen::SetDifficulty(Text difficulty) { Context().choice.SetDifficulty(difficulty); }

void UiScreen::SetCoopPlayerCount(int numPlayers) { Context().choice.SetCoopPlayerCount(numPlayers); }

void UiScreen::CoopCreateLobby() { Context().choice.coopSearchingForGame = true; }

void UiScreen::LoadGameButton() { UI::instance->LoadGameButton(); }

void UiScreen::LoadFirstTutorial() { UI::instance->LoadFirstTutorial(); }

void UiScreen::CloseAndTransitionToHeroSelect() {
    if (IsBusy()) return;
    // PENDING(HeroUpgradeDetails): note where the player comes from, and SetDetails with his primary hero
    CloseAndTransitionToSeq("HeroDetailsUI");
}

void UiScreen::CloseAndTransitionToKnowledge() {
    if (IsBusy()) return;
    CloseAndTransitionToSeq("KnowledgeMainUI");
}

void UiScreen::ShowMainMenuPowersSelect() {
    if (IsBusy()) return;
    // PENDING(PowersSelectScreen): Show, without a power and for the main menu
    CloseAndTransitionToSeq("PowersSelectUI");
}

void UiScreen::CloseAndTransistionToCollectionEventScreen() {
    // PENDING(CollectionEventUI): Open it
    CloseAndTransitionTo("CollectionEventUI");
}

bool UiScreen::RequireLogin() {
    if (CurrentPlayer().ZelkAccount) return true;
    const Callback okLoginToAccess = [self = Weak(this)] {
        if (self) self->CloseAndTransitionTo("SettingsUI");
    };
    PopupScreen::instance->ShowPopup({.title = GetText("LoginRequiredTitle"),
                                      .body = GetText("LoginRequiredBody"),
                                      .okString = GetText("Ok"),
                                      .okCallback = okLoginToAccess,
                                      .cancelString = GetText("Cancel"),
                                      .background = BackGround::Grey});
    return false;
}

void UiScreen::HideCommon() { CommonPanel::NoComponentShow(); }

}  // namespace app
