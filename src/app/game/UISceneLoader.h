#pragma once

#include "app/Names.h"

namespace app {

// Brings in the root of the interface, which stays, and the main menu, which makes room for each match.
class UISceneLoader final : public async::Living {
public:
    Routine LoadUI();
    // Behind the loading screen, which it closes. Without a name the way ends at the home screen.
    void OnLeaveGamePlay(Text returnToSpecificMenu = {});

private:
    enum class LoadState { Unloaded, Loading, Loaded };

    void InitEvents();
    void OnBeginLoadingGame();
    Routine LoadMainMenu();
    void MergeMainMenuIntoUINew();
    void UnloadMainMenu();
    Routine BringBackMainMenu(Text returnToSpecificMenu);

    LoadState MainMenuLoadState = LoadState::Unloaded;
    Weak<Object> mainMenu;
};

Routine CoverWithLoadingScreen();  // ends when nothing else is to be seen

}  // namespace app
