/*
 * Declares the title screen, a scene whose buttons call its private handlers and whose start is
 * one flag that the start-up waits for.
 */
#pragma once

#include "app/boot/AnimatedScene.h"

namespace widgets {
class Popup;
}

namespace app {

class TitleScreen final : public GenericAnimatedScene {
public:
    COMPONENT(TitleScreen, GenericAnimatedScene)
    Routine WaitForPlayButtonClick();
    // All four are keys. Without a `cancelKey` there is one button.
    void ShowPopup(const char* titleKey, const char* bodyKey, const char* okKey, Callback okCallback = {},
                   const char* cancelKey = nullptr);

private:
    void OnWake() override;
    void Update() override;

    // The handlers are listed by name under ACTION in the source file, so a new name has to go
    // there too.
    void OnPlayButtonClicked();
    Task<> OnIvePlayedBeforeButtonClicked();
    void OnDebugButtonClicked() { DebugUI->SetActive(true); }
    void SkipTitleAnimClicked();
    void OpenPlaystore();

    void PlayTitleMusic();
    static void FadeOutTitleMusic();
    void SetPlayerInfo();
    void UpdateVersion();
    void ShowForceUpdatePopup();

    const engine::AudioClip* titleMusic = nullptr;
    Weak<Label> buildInfo, PlayerName;
    // Two popups, so that an ordinary message cannot replace the texts and callbacks of the forced
    // update.
    Weak<Popup> popup, forceUpdatePopup;
    Weak<Object> popupBg, forceUpdatePopupBg, IvePlayedBeforeButton, DebugUI;
    // Goes from false to true once and stays there.
    bool PlayButtonClicked = false;
};

}  // namespace app
