/*
 * Ends a co-op match in defeat, either with a choice of ways on or after a lost connection. In the
 * first case a press opens a question, the answer goes out over the co-op bridge, and the bridge's
 * events then bring the screen back into play. Paying and reporting wait for those events, so a
 * press by itself changes nothing but the buttons. Both screens share EndInDefeat, which tells the
 * simulation, closes an open popup and lets go of what the input holds.
 */
#include "app/lobby/CoopDefeatScreens.h"

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/menus/AcornButton.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using models::ModeType;

// The clock runs on: the others' choices come with the steps.
void EndInDefeat() {
    EventSounds::instance->PlayDefeatSound();
    Bridge().OnDefeat();
    PopupScreen::instance->ClosePopup();
    InGame::instance->im->LetGo();
}

}  // namespace

DEFINE_COMPONENT(CoopDefeatScreen) {
    FIELDS(finalRound, retryButton, continueButton, restartTimer, restartTimerTxt);
    ACTION(ShowContinuePopup);
    ACTION(ShowRestartPopup);
    ACTION(HomeClick);
}

void CoopDefeatScreen::Show(int price, int round, WaysOn ways) {
    SetActive(true);
    ways_ = std::move(ways);
    continuePrice = price;
    continueButton->GetObject().Require<AcornButton>().SetPrice(price);
    // Rounds count from 0 inside and from 1 on screen, so round 39 is shown as 40.
    finalRound->SetText(Context().texts.Format("Game Over Round", round + 1));

    // Where a continue is possible, nobody restarts before the others have had time to think of it.
    const bool hasContinue = Bridge().Model().gameMode != ModeType::ZEDADA;
    continueButton->SetActive(hasContinue);
    continueButton->SetInteractable(Bridge().Model().continueEnabled);
    // Has to be set before the countdown starts, whose loop runs only while this button is off.
    // Without a continue the button is on from the start and the loop ends before its first pass.
    retryButton->SetInteractable(!hasContinue);
    const int wait = Context().sku.Instance()->settings.coop.timerSettings.defeatScreenWaitTime;
    // With a wait of 10 the label runs from 11 down to 1, a second each, and the retry button
    // opens after 11 seconds.
    countdown_ = StartRoutine(StartRestartEnabledTimeLimitCountdown(wait + 1));

    Listen(UI::instance->CoopBridge()->OnContinue, &CoopDefeatScreen::OnRecievedContinueClicked);
    Listen(UI::instance->CoopBridge()->OnRestart, &CoopDefeatScreen::OnRecievedRestartClicked);
    EndInDefeat();
}

Routine CoopDefeatScreen::StartRestartEnabledTimeLimitCountdown(int seconds) {
    for (int timer = seconds; timer > 0 && !retryButton->IsInteractable(); --timer) {
        restartTimer->SetActive(true);
        restartTimerTxt->SetText(timer);
        co_await async::RealSeconds(1);
    }
    restartTimer->SetActive(false);
    retryButton->SetInteractable(true);
}

void CoopDefeatScreen::ShowContinuePopup() {
    // Agreeing to the price spends nothing yet; the money goes in OnRecievedContinueClicked.
    AskForPayment(continuePrice, MatchQuestion("Continue?", "Continue Details", "Continue",
                                               WhileShown(this, &Self::OnContinueClicked)));
}

void CoopDefeatScreen::ShowRestartPopup() {
    PopupScreen::instance->ShowPopup(
        MatchQuestion("Restart?", "Restart Details", "Restart", WhileShown(this, &Self::OnRestartClicked)));
}

void CoopDefeatScreen::OnContinueClicked() {
    UI::instance->CoopBridge()->Continue();
    DisableButtons();
}

void CoopDefeatScreen::OnRestartClicked() {
    UI::instance->CoopBridge()->Restart();
    DisableButtons();
}

void CoopDefeatScreen::DisableButtons() {
    // The countdown ends by switching the retry button on, so it must be stopped first or it would
    // offer a restart after the choice has been sent.
    countdown_.Stop();
    restartTimer->SetActive(false);
    retryButton->SetInteractable(false);
    continueButton->SetInteractable(false);
}

void CoopDefeatScreen::OnRecievedContinueClicked(int inputId) {
    // The event names the input that asked for the continue. The peer with that input pays and
    // reports it; the others just go back into play.
    if (inputId == Bridge().GetInputId()) {
        CurrentPlayer().SpendVezadoMoney(continuePrice, "CoopContinue");
        AnalyticsManager::instance->UseCoopContinue(Bridge().GetMapName(), Bridge().GetDifficultyName(), continuePrice,
                                                    Bridge().GetCurrentRound());
    }
    GoBackIntoPlay(ways_.onContinueClick);
}

void CoopDefeatScreen::OnRecievedRestartClicked() {
    GoBackIntoPlay({});
    // Another player's restart can arrive while this one still has a question open.
    PopupScreen::instance->ClosePopup();
    AnalyticsManager::instance->RestartCoopGame(Bridge().GetMapName(), Bridge().GetDifficultyName(),
                                                Bridge().GetCurrentRound());
}

DEFINE_COMPONENT(CoopDisconnectDefeatScreen) {
    FIELDS(body);
    ACTION(HomeClick);
}

void CoopDisconnectDefeatScreen::Show(std::string_view reason, Callback home) {
    SetActive(true);
    // The reason picks the text alone; both cases end the match here in the same way.
    body->SetText(GetText(reason == coop::KavuLobby::kSeatUnknown ? "CoopMatchGone" : "CoopDisconnectedBody"));
    onHomeClick = std::move(home);
    EndInDefeat();
}

}  // namespace app
