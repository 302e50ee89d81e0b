#pragma once

#include <memory>

#include "app/Names.h"

namespace player {
class TaskCache;
}

namespace app {

class UiScreen;

// The root of the scene "MainMenu", which is loaded at the start and after every match, and goes when one is launched.
// What is static here may be called while there is no menu.
class MainMenu final : public Component {
public:
    COMPONENT(MainMenu, Component)
    static inline Weak<MainMenu> instance;

    Routine EnterTheGame();  // once, after the start-up: to the tutorial screen or the home screen
    Routine EnterTheHomeScreen(float audioDelay = -1, Text returnToSpecificMenu = nullptr);
    void HideMainMenu();  // before it is destroyed
    UiScreen& HomeUiScreen() const;
    player::TaskCache& MemoryCache();  // keeps downloads when a screen closes

    void PlayTitleMusic(float delay = -1) const;
    void SetTitleMusic(const engine::AudioClip* clip) { titleMusic = clip; }
    static void FadeOutTitleMusic();
    static void FadeoutInGameMusic();
    static void SetMenuCameraOn(bool isMenuCameraOn);  // false switches to the match's camera

    // After so many seconds on the home screen a guest is asked to log in. With 0 or less he is not asked.
    static inline float showLoginPopupDelay = 0;

private:
    // A popup that each player sees only once. The texts are keys.
    struct MenuPopup {
        Text eventName;
        Text eventChecker;  // the name by which the profile remembers it
        Callback okCallback, cancelCallback;
        bool okCallbackOnSeen = false;  // calls okCallback if he has seen it already
        bool welcomePopup = false;
        bool onlySaveSeenEventOnOk = false;  // the callback must save that he has seen it
    };

    void OnWake() override;
    void Update() override;
    bool IsHomeInFront() const;
    void ShowScreen(std::string_view screen);
    void CloseCurrent();
    void ShowTutorialScreen();
    void OpenWhatWaits(Text returnToSpecificMenu);
    Routine ShowPopup(MenuPopup popup);
    void ShowWelcomePopup();
    void HomeConfirm();

    const engine::AudioClip* titleMusic = nullptr;
    Weak<Object> objHomeScreen;
    std::shared_ptr<player::TaskCache> memoryCache;
};

}  // namespace app
