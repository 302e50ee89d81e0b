#pragma once

#include "app/game/Forward.h"
#include "app/game/GameOverScreen.h"

namespace app {

// Any one player may continue, at his own cost, or restart for all. The choice travels as an action of the match, and
// the screen closes on every peer when the first one runs.
class CoopDefeatScreen final : public Component {
public:
    COMPONENT(CoopDefeatScreen, Component)
    void Show(int price, int round, WaysOn ways);  // the round from 0

private:
    Routine StartRestartEnabledTimeLimitCountdown(int seconds);
    void ShowContinuePopup();
    void ShowRestartPopup();
    void HomeClick() { GoHome(ways_.onHomeClick); }
    void OnContinueClicked();
    void OnRestartClicked();
    void DisableButtons();
    void OnRecievedContinueClicked(int inputId);
    void OnRecievedRestartClicked();

    WaysOn ways_;
    int continuePrice = 0;
    Weak<Label> finalRound, restartTimerTxt;
    Weak<Object> restartTimer;
    Weak<Button> retryButton, continueButton;
    RoutineHandle countdown_;
};

// For a player who is out of a match that the others may still be playing.
class CoopDisconnectDefeatScreen final : public Component {
public:
    COMPONENT(CoopDisconnectDefeatScreen, Component)
    void Show(std::string_view reason, Callback home);

private:
    void HomeClick() { GoHome(onHomeClick); }

    Callback onHomeClick;
    Weak<Label> body;
};

}  // namespace app
