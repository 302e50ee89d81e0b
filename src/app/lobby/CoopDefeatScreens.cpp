#include "app/lobby/CoopDefeatScreens.h"

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using bridge::NetworkedVistaToSimulation;

// The clock runs on: the others' choices come with the steps.
void EndInDefeat() {
    EventSounds::instance->PlayDefeatSound();
    Bridge().OnDefeat();
    PopupScreen::instance->ClosePopup();
    InGame::instance->im->LetGo();
}

}  // namespace

DEFINE_COMPONENT(CoopDefeatScreen) {
    FIELDS(continueCost, finalRound, retryButton, continueButton);
    ACTION(ShowContinuePopup);
    ACTION(ShowRestartPopup);
    ACTION(HomeClick);
}

void CoopDefeatScreen::Show(int price, int round, WaysOn ways) {
    SetActive(true);
    ways_ = std::move(ways);
    continuePrice = price;
    continueCost->SetText(std::to_string(price));
    finalRound->SetText(Context().texts.Format("Game Over Round", round + 1));

    // Where a continue is possible, nobody restarts before the others have had time to think of it.
    const bool hasContinue = Bridge().Model().gameMode != "Clicks";
    continueButton->SetActive(hasContinue);
    continueButton->SetInteractable(Bridge().Model().continueEnabled);
    retryButton->SetInteractable(!hasContinue);
    const int wait = Context().sku.Instance()->settings.coop.timerSettings.defeatScreenWaitTime;
    countdown_ = StartRoutine(StartRestartEnabledTimeLimitCountdown(wait + 1));

    Listen(UI::instance->CoopBridge()->OnContinue, &CoopDefeatScreen::OnRecievedContinueClicked);
    Listen(UI::instance->CoopBridge()->OnRestart, &CoopDefeatScreen::OnRecievedRestartClicked);
    EndInDefeat();
}

Routine CoopDefeatScreen::StartRestartEnabledTimeLimitCountdown(int seconds) {
    co_await async::RealSeconds(seconds);
    retryButton->SetInteractable(true);
}

void CoopDefeatScreen::ShowContinuePopup() {
    AskForPayment(continuePrice, MatchQuestion("Continue?", "Continue Details", "Continue",
                                               Confirmed(&NetworkedVistaToSimulation::Continue)));
}

void CoopDefeatScreen::ShowRestartPopup() {
    PopupScreen::instance->ShowPopup(
        MatchQuestion("Restart?", "Restart Details", "Restart", Confirmed(&NetworkedVistaToSimulation::Restart)));
}

Callback CoopDefeatScreen::Confirmed(void (NetworkedVistaToSimulation::*choose)()) {
    return [self = Weak(this), choose] {
        if (!self || !self->GetObject().IsActive()) return;
        (UI::instance->CoopBridge()->*choose)();
        self->countdown_.Stop();
        self->retryButton->SetInteractable(false);
        self->continueButton->SetInteractable(false);
    };
}

void CoopDefeatScreen::OnRecievedContinueClicked(int inputId) {
    if (inputId == Bridge().GetInputId()) {
        CurrentPlayer().SpendVezadoMoney(continuePrice, "CoopContinue");
        AnalyticsManager::instance->UseCoopContinue(Bridge().GetMapName(), Bridge().GetDifficultyName(), continuePrice,
                                                    Bridge().GetCurrentRound());
    }
    GoBackIntoPlay(ways_.playOn);
}

void CoopDefeatScreen::OnRecievedRestartClicked() {
    GoBackIntoPlay({});
    PopupScreen::instance->ClosePopup();
    AnalyticsManager::instance->RestartCoopGame(Bridge().GetMapName(), Bridge().GetDifficultyName(),
                                                Bridge().GetCurrentRound());
}

DEFINE_COMPONENT(CoopDisconnectDefeatScreen) { ACTION(HomeClick); }

void CoopDisconnectDefeatScreen::Show(Callback home) {
    SetActive(true);
    onHomeClick = std::move(home);
    EndInDefeat();
}

}  // namespace app
