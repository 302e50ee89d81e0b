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
    const util::Connection onOpened = screen.OnOpenedCallback.Connect([&](ScreenTransition&) { isOpen = true; });
    screen.Open();
    co_await async::Until([&] { return isOpen; });
}

Routine UISceneLoader::LoadUI() {
    co_await Stage::Current().LoadScene("Ui-New");
    co_await async::Until([] { return UI::instance->initialised; });
    co_await LoadMainMenu();
    CommonBackgroundScreen::GetInstance();
    Listen(UI::instance->OnMenusCovered, &UISceneLoader::UnloadMainMenu);
}

Routine UISceneLoader::LoadMainMenu() {
    if (mainMenu) co_return;
    const Weak<engine::Scene> scene = co_await Stage::Current().LoadScene("MainMenu");
    mainMenu = scene->Roots().front();
    mainMenu->SetParent(&Frame::instance->MainMenuContainer());
    mainMenu->SetSiblingIndex(0);
    CommonBackgroundScreen::ChangingScenes(true);
    scene->Unload();
}

// The screens that were opened from the menu lie beside it.
void UISceneLoader::UnloadMainMenu() {
    CommonPanel::NoComponentShow();
    CommonBackgroundScreen::ChangingScenes(false);
    if (mainMenu) MainMenu::instance->HideMainMenu();
    for (Object* child : std::vector(Frame::instance->MainMenuContainer().Children())) {
        if (mainMenu == child || child->Get<ScreenTransition>()) child->DestroyNow();
    }
}

void UISceneLoader::OnLeaveGamePlay(Text returnToSpecificMenu) {
    StartRoutine(BringBackMainMenu(returnToSpecificMenu));
}

Routine UISceneLoader::BringBackMainMenu(Text returnToSpecificMenu) {
    MainMenu::FadeoutInGameMusic();
    co_await LoadMainMenu();
    UI::instance->HideLoadingScreen();
    co_await MainMenu::instance->EnterTheHomeScreen(0.6f, returnToSpecificMenu);
}

}  // namespace app
