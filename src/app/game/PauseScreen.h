#pragma once

#include "app/Names.h"

namespace widgets {
class ScreenTransition;
}

namespace app {

// Stops the match, and holds the options that may change during one. They are saved when it closes.
class PauseScreen final : public Component {
public:
    COMPONENT(PauseScreen, Component)
    static inline Weak<PauseScreen> instance;

    void Open();
    void Close();
    void Restart();  // asks first
    void SaveSettings();
    void SetInactive();  // at once, and without saving
    bool IsOpen() const { return open; }

    util::Event<> onPause, onUnPause;

private:
    void OnWake() override;
    void Update() override;
    void OnOpened();
    void CheckTutorial();
    void HomeClicked();
    void RunRestart();
    void OnClosedForRestart();

    Weak<ScreenTransition> transition;
    Weak<Label> heading, txtInfo;
    Weak<Toggle> dragAndDropToggle, continuousPlayToggle, gameHintsToggle;
    Weak<Object> restartButton;
    bool open = false;
    std::int64_t openedInFrame_ = -1;
};

}  // namespace app
