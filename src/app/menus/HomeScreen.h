#pragma once

#include "app/Names.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {

// The first screen of the menu. It stays for as long as the menu does, and is inactive while another one shows.
class HomeScreen final : public ScreenTransition {
public:
    COMPONENT(HomeScreen, ScreenTransition)

    void OnPlayClicked();
    void ShowQuit();
    void AddCash();  // for development

private:
    void OnEnable() override { RefreshData().IgnoreErrors(); }  // if the host does not answer, the last settings stay
    void Update() override;
    Task<> RefreshData();
    void CheckRank();
    void OnRankUpComplete() { rankUpInProgress = false; }
    static void QuitGame();
    void CancelQuit() { quitting = false; }

    bool rankUpInProgress = false, quitting = false;
};

// On the co-op button. The settings say whether it is shown, and from which rank on it is unlocked.
class CoopButtonChecker final : public Component {
public:
    COMPONENT(CoopButtonChecker, Component)

    void CheckFirstSeenUnlockEvent();
    void OnClick();

private:
    void OnEnable() override;
    Routine ShowLock();

    Weak<Object> coopButtonObject, coopButtonLockObject, uiScreenObject, coopUnlockEffect;
    Weak<Animator> animator;
    Weak<Label> unlockText;
};

}  // namespace app
