/*
 * Swaps the main menu in and out around the matches, while the root of the interface stays. LoadUI
 * brings in both and only then listens for the start of a launch, which unloads the menu;
 * OnLeaveGamePlay loads it again. MainMenuLoadState keeps a load from being started twice and lets
 * only a loaded menu be destroyed.
 */
#include "app/game/UISceneLoader.h"

#include "app/game/UI.h"
#include "app/menus/MainMenu.h"
#include "engine/objects/Stage.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {

using engine::Stage;

Routine CoverWithLoadingScreen() {
    bool isOpen = false;
    ScreenTransition& screen = *LoadingScreen::instance->transition;
    // Connected before Open, so the callback is not missed even if it comes at once. The
    // connection ends with the routine, as does the flag that it writes to.
    const util::Connection onOpened = screen.OnOpenedCallback.Connect([&](ScreenTransition&) { isOpen = true; });
    screen.Open();
    co_await async::Until([&] { return isOpen; });
}

Routine UISceneLoader::LoadUI() {
    co_await Stage::Current().LoadScene("Ui-New");
    co_await async::Until([] { return UI::instance->initialised; });
    co_await LoadMainMenu();
    CommonBackgroundScreen::GetInstance();
    InitEvents();
}

void UISceneLoader::InitEvents() { Listen(UI::instance->BeginLoadingGameEvent, &UISceneLoader::OnBeginLoadingGame); }

void UISceneLoader::OnBeginLoadingGame() {
    if (MainMenuLoadState != LoadState::Unloaded) UnloadMainMenu();
}

Routine UISceneLoader::LoadMainMenu() {
    if (MainMenuLoadState != LoadState::Unloaded) co_return;
    // Set before the wait, so a second call during the load returns at once.
    MainMenuLoadState = LoadState::Loading;
    const Weak<engine::Scene> scene = co_await Stage::Current().LoadScene("MainMenu");
    MainMenuLoadState = LoadState::Loaded;
    mainMenu = scene->Roots().front();
    MergeMainMenuIntoUINew();
    // The menu hangs below the Frame by now, so unloading its scene does not take it along.
    scene->Unload();
}

void UISceneLoader::MergeMainMenuIntoUINew() {
    mainMenu->SetParent(&Frame::instance->MainMenuContainer());
    mainMenu->SetSiblingIndex(0);
    CommonBackgroundScreen::ChangingScenes(true);
}

// The screens that were opened from the menu lie beside it, and close under the loading screen. One of their buttons
// may be what launches the match, so nothing goes before the end of the frame.
void UISceneLoader::UnloadMainMenu() {
    CommonPanel::NoComponentShow();
    CommonBackgroundScreen::ChangingScenes(false);
    if (MainMenuLoadState != LoadState::Loaded) return;
    MainMenuLoadState = LoadState::Unloaded;
    MainMenu::instance->HideMainMenu();
    mainMenu->Destroy();
    // Goes through a copy, because closing a screen may change the container's list of children.
    for (const Object* child : std::vector(Frame::instance->MainMenuContainer().Children())) {
        ScreenTransition* screen = child->Get<ScreenTransition>();
        if (!screen) continue;
        screen->destroysOnClose = true;
        screen->Close();
    }
}

void UISceneLoader::OnLeaveGamePlay(Text returnToSpecificMenu) {
    StartRoutine(BringBackMainMenu(returnToSpecificMenu));
}

Routine UISceneLoader::BringBackMainMenu(Text returnToSpecificMenu) {
    MainMenu::FadeoutInGameMusic();
    co_await LoadMainMenu();
    // Lifted only when the menu is in place, and before the wait for its entrance, which can thus
    // be seen.
    UI::instance->HideLoadingScreen();
    co_await MainMenu::instance->EnterTheHomeScreen(0.6f, returnToSpecificMenu);
}

}  // namespace app
