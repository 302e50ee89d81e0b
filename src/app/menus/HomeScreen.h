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
    void OnEnable() override { RefreshData().IgnoreErrors(); }  // what is cached serves on
    void Update() override;
    Task<> RefreshData();
    void CheckRank();
    void OnRankUpComplete() { rankUpInProgress = false; }
    static void QuitGame();
    void CancelQuit() { quitting = false; }

    bool rankUpInProgress = false, quitting = false;
};

// On the co-op button: shows it if the settings allow, and keeps it locked below their rank.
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
