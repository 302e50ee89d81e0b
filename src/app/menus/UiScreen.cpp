#include "app/menus/UiScreen.h"

#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "widgets/screens/Common.h"

namespace app {

DEFINE_COMPONENT(UiScreen) {
    ACTION(SetMode);
    ACTION(SetCoopMode);
    ACTION(SetDifficulty);
    ACTION(SetCoopPlayerCount);
    ACTION(CoopCreateLobby);

    ACTION(HideCommon);
}

void UiScreen::SetMode(Text mode) { Context().choice.SetMode(mode); }

void UiScreen::SetCoopMode(bool coopMode) { Context().choice.SetCoopMode(coopMode); }

void UiScreen::SetDifficulty(Text difficulty) { Context().choice.SetDifficulty(difficulty); }

void UiScreen::SetCoopPlayerCount(int numPlayers) { Context().choice.SetCoopPlayerCount(numPlayers); }

void UiScreen::CoopCreateLobby() { Context().choice.coopSearchingForGame = true; }

void UiScreen::HideCommon() { CommonPanel::NoComponentShow(); }

}  // namespace app
