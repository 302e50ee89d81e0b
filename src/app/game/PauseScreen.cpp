/*
 * Stops the match clock while the pause menu is shown and writes its toggles to the profile. Open
 * stops the clock; from there Close resumes it, whereas a confirmed restart waits for the closing
 * transition, then resets the clock and restarts the match. The open flag guards these paths, so
 * that each acts once per opening.
 */
#include "app/game/PauseScreen.h"

#include "app/game/GameOverScreen.h"
#include "app/game/Hotkeys.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {
namespace {

std::string DescribeMatch() {
    const player::MatchChoice& choice = Context().choice;
    if (choice.selectedMode == "TutorialMode") return GetText("TownCentre");
    const std::string difficulty = Context().texts.Format("Pause Difficulty", GetText(choice.selectedDifficulty));
    if (util::ToLower(choice.selectedMode) == "standard") return difficulty;
    return difficulty + " - " + GetText("Mode " + choice.selectedMode);
}

}  // namespace

DEFINE_COMPONENT(PauseScreen) {
    FIELDS(heading, txtInfo, dragAndDropToggle, continuousPlayToggle, gameHintsToggle, restartButton);
    ACTION(Open);
    ACTION(Close);
    ACTION(Restart);
    ACTION(HomeClicked);
}

void PauseScreen::OnWake() {
    instance = this;
    transition = GetObject().Require<ScreenTransition>();
    Listen(transition->OnOpenCallback, [this] { OnOpened(); });
}

// A popup may start the clock as it closes, so that comes first.
void PauseScreen::Open() {
    InGame& ig = *InGame::instance;
    if (open || !ig.matchStarted) return;
    ig.CloseInGamePopups();
    PopupScreen::instance->ClosePopup();
    if (!ig.matchStarted) return;  // the tutorial's last popup leads home
    ig.im->LetGo();
    InGame::StopClock();

    open = true;
    // Update skips this frame, so a key press that opened the screen cannot close it again at
    // once.
    openedInFrame_ = async::FrameCount();
    transition->Open();
    heading->SetKey(Bridge().IsCoop() ? "Paused Co-op" : "Paused");
    txtInfo->SetText(DescribeMatch());
    CheckTutorial();
    // Comes after CheckTutorial, which sets the button either way and would bring it back for a
    // race or a lobby.
    if (Context().choice.IsRace() || UI::instance->lobby) restartButton->SetActive(false);
    onPause.Raise();
}

void PauseScreen::CheckTutorial() { restartButton->SetActive(!InGame::IsTutorialRunning()); }

void PauseScreen::OnOpened() {
    continuousPlayToggle->SetOn(Bridge().autoPlay);
    gameHintsToggle->SetOn(Profile().inGameSettings.gameHints);
    // The toggle shows the opposite of the stored flag; SaveSettings inverts it back.
    dragAndDropToggle->SetOn(!Profile().inGameSettings.dropAndLock);
}

void PauseScreen::Update() {
    if (!open || !InGame::instance->matchStarted || async::FrameCount() == openedInFrame_) return;
    const Hotkeys& keys = *InGame::instance->hotkeys;
    if (Frame::TryEscapeButtonDown() || keys.IsHotkeyPressed(keys.pauseDeselect)) Close();
}

void PauseScreen::Close() {
    // A second call ends here, so the clock is resumed and onUnPause raised once per opening.
    if (!std::exchange(open, false)) return;
    InGame::ResumeClock();
    transition->Close();
    SaveSettings();
    onUnPause.Raise();
}

void PauseScreen::SaveSettings() {
    player::InGameSettings& settings = Profile().inGameSettings;
    settings.dropAndLock = !dragAndDropToggle->IsOn();
    // Goes to the bridge for the running match and to the profile for later ones.
    settings.autoPlay = Bridge().autoPlay = continuousPlayToggle->IsOn();
    settings.gameHints = gameHintsToggle->IsOn();
    CurrentPlayer().Save();
}

void PauseScreen::SetInactive() {
    open = false;
    SetActive(false);
}

void PauseScreen::HomeClicked() {
    SaveSettings();
    InGame::instance->TryQuitToMenu();
}

void PauseScreen::Restart() {
    PopupScreen::instance->ShowPopup(
        MatchQuestion("Restart?", "Restart Details", "Restart", WhileAlive(this, &Self::RunRestart)));
}

void PauseScreen::RunRestart() {
    // The answer to the popup may come after the screen was closed, and then nothing is restarted.
    if (!std::exchange(open, false)) return;
    SaveSettings();
    // Listens before closing, so the end of the transition cannot be missed.
    Listen(transition->OnClosedCallback, &PauseScreen::OnClosedForRestart);
    transition->Close();
}

void PauseScreen::OnClosedForRestart() {
    // Without this, the next ordinary Close would restart the match too.
    StopListening(transition->OnClosedCallback);
    InGame::ResetClock();
    InGame::instance->Restart();
}

}  // namespace app
