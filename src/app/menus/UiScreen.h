#pragma once

#include "app/Names.h"
#include "widgets/screens/Navigator.h"

namespace app {

// On every screen that leads to others: navigation, and the ways to screens that are handed something when they open.
class UiScreen final : public Navigator {
public:
    COMPONENT(UiScreen, Navigator)

    void SetMode(Text mode);
    void SetCoopMode(bool coopMode);
    void SetDifficulty(Text difficulty);
    void SetCoopPlayerCount(int numPlayers);
    void CoopCreateLobby();
    void LoadGameButton();
    void LoadFirstTutorial();

    void CloseAndTransitionToHeroSelect();
    void CloseAndTransitionToKnowledge();
    void ShowMainMenuPowersSelect();
    void CloseAndTransistionToCollectionEventScreen();

    void HideCommon();
};

}  // namespace app
