// What InGame does on a defeat, and the ways out of a match.

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/GameOverScreen.h"
#include "app/game/InGame.h"
#include "app/game/InGameTutorial.h"
#include "app/game/InputManager.h"
#include "app/game/PauseScreen.h"
#include "app/game/UI.h"
#include "app/hud/AbilityMenu.h"
#include "app/hud/RemovableHandler.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/lobby/UiCoopManager.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/UpgradeScreen.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "bridge/save/SaveCheck.h"
#include "coop/KavuLobby.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "util/Log.h"
#include "widgets/DebugValueScreen.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {
namespace {

using models::ModeType;

constexpr int kCashForEachAcorn = 10;  // of a continue
constexpr int kTutorialReward = 100;

}  // namespace

// The cost goes up by 100 for each 20 rounds begun, between 100 and 500. Adding 19 before the
// whole-number division rounds up: round 20 gives 39 / 20 = 1 and costs 100, round 21 gives 40 /
// 20 = 2 and costs 200. Round 0 would give 0 and is raised to 1; from round 81 on the cost stays
// at 500.
int InGame::GetContinueCost(int round) { return 100 * std::clamp((round + 19) / 20, 1, 5); }

void InGame::Loose() {
    // Whoever listens to OnLoseLevel takes over the whole defeat: nothing is forgotten or saved
    // here, and no defeat screen comes up.
    if (!OnLoseLevel.IsEmpty()) return LoseLevel();
    Bridge().matchLost = true;
    UncoverSharedMatch();
    // Both branches save the profile, since ForgetSavedMatch ends with a save of its own. In
    // creation mode the saved match is left as it is.
    if (Context().choice.IsCreationMode()) CurrentPlayer().Save();
    else ForgetSavedMatch();
    CloseInGamePopups();
    const int round = Bridge().GetCurrentRound();
    GameOverScreen::instance->ShowDefeat(GetContinueCost(round), round,
                                         {.onHomeClick = Later(&InGame::DefeatQuitToMenu),
                                          .onContinueClick = Later(&InGame::Continue),
                                          .onRestartClick = Later(&InGame::Restart),
                                          .onRetryLastRoundClick = Later(&InGame::RetryLastRound)});
    // Continue and TearDown undo this lock by passing false.
    LockIdleAnimations(true);
}

// A shared match goes on under screens, and its end must not hide there.
void InGame::UncoverSharedMatch() {
    if (!Bridge().IsCoop()) return;
    PauseScreen::instance->Close();
    UpgradeScreen::instance->Hide();
    if (HeroUpgradeDetails::IsOpen()) HeroUpgradeDetails::instance->InGameHide();
    // There may be no top screen at all, so the pointer is tested before its scene name is read.
    const ScreenTransition* top = ScreenTransition::TopScreen();
    if (top && top->sceneName == "PowersSelectUI") top->GetObject().Require<UiScreen>().ReturnToMatch();
}

void InGame::LoseLevel() {
    // The flag is set before the event, so listeners already find the match lost. RoundEnd also
    // goes by it and does nothing for a lost match.
    Bridge().matchLost = true;
    OnLoseLevel.Raise();
}

void InGame::Continue() {
    bridge::VistaToSimulation& match = Bridge();
    // Where continuing is not enabled, the match stays lost and nothing below is touched.
    if (!match.Model().continueEnabled) return;
    match.matchLost = false;
    im->CancelAllPlacementActions();
    PopupScreen::instance->ClosePopup();

    // The cash follows the cost for the current round: at round 30 the cost is 200, which brings
    // 2000, or 1000 in HalfCash. It is worked out before ResetRound, while the round is still the
    // one that was lost.
    const int cash = kCashForEachAcorn * GetContinueCost(match.GetCurrentRound());
    match.AddCash(Context().choice.selectedMode == ModeType::HalfCash ? cash / 2 : cash,
                  simulation::CashSource::Normal);
    match.ResetRound();
    match.ResetAbilities(true);
    match.ResetAbilityCooldowns(true);
    match.ResetHealth();
    match.DestroyAllProjectiles(false);
    LockIdleAnimations(false);
    // The account is marked as running again before the save below, so that the saved profile
    // agrees with the match.
    Profile().matchAccount.isOver = false;
    // Loose has dropped the saved match, so a new state is stored here. For a match that is not
    // saved, StateToSave gives null and only the profile is written.
    SaveProfileAndMatch(StateToSave(match.GetCurrentRound()));
    CurrentPlayer().Sync().IgnoreErrors();
}

// As if he had gone home and begun anew: what he has spent since the last round's end comes back.
void InGame::Restart() {
    if (IsMatchSaved()) Game::CheckMapDataAndSave();
    // This must follow the check above: a state stored there would otherwise outlive the restart.
    ForgetSavedMatch();
    Bridge().ExeRestart(nullptr);
    // RecordCompletion passes the opposite of this flag to CompleteMode, so a win after a restart
    // does not count as one from a loaded game.
    Context().choice.loadedGame = false;
    // The account comes after ExeRestart because it takes the match's UniqueID and matchWon from
    // the bridge.
    BeginAccount();
}

void InGame::RetryLastRound() {
    std::shared_ptr<player::MapSaveDataModel> save = Game::GetMapSaveData();
    // The state held by Game goes first, then the saved match of the choice. If both are missing,
    // ExeRestart gets null, as it does in Restart.
    if (!save) save = SavedMatchOfChoice();
    try {
        Bridge().ExeRestart(save.get());
        // Expenses are given back only once the restart has worked; a SaveError skips this line.
        // StateToSave put lastExpense into the state when it was taken, and without a state the
        // mark is 0.
        CurrentPlayer().GiveBackAfter(save ? save->lastExpense : 0);
        BeginAccount();
    } catch (const bridge::SaveError& error) {
        // Only a SaveError leads to a full restart. Other exceptions go on to the caller.
        util::LogError(std::string("The last round cannot be restored: ") + error.what());
        Restart();
    }
}

void InGame::TriggerCoopDisconnectDefeat(const std::string& reason) {
    // A match that Quit has already ended, or whose disconnect is already on the screen, ignores
    // further reports.
    if (!matchStarted || GameOverScreen::instance->IsCutOff()) return;
    Bridge().matchLost = true;
    UncoverSharedMatch();
    if (const auto lobby = UI::instance->RelayLobby()) lobby->Dispose(reason);
    CurrentPlayer().Save();
    // The way to the menu is the one handler given here; unlike in Loose, there is none for a
    // continue, a restart or a retry.
    GameOverScreen::instance->ShowCoopDisconnectDefeat(reason, Later(&InGame::DefeatQuitToMenu));
    LockIdleAnimations(true);
    const player::MatchChoice& choice = Context().choice;
    AnalyticsManager::instance->PlayerDisconnected(choice.selectedMap, choice.selectedDifficulty,
                                                   choice.selectedCoopPlayerCount, Bridge().GetCurrentRound(), reason);
}

void InGame::TryQuitToMenu() {
    // The question comes up if confirmQuit is set or the tutorial is running; otherwise the match
    // ends at once.
    if (!confirmQuit && !IsTutorialRunning()) return Quit();
    const Text body = Context().choice.IsRace() ? "Quit Race Body" : Bridge().IsCoop() ? "Quit Coop Body" : "Quit Body";
    // The same handler serves ordinary matches: it pays the reward only while the tutorial runs,
    // and then quits.
    PopupScreen::instance->ShowPopup(MatchQuestion("Quit Title", body, "OK", Later(&InGame::QuitToMenuFromTutorial)));
}

void InGame::QuitToMenuFromTutorial() {
    if (IsTutorialRunning()) {
        CurrentPlayer().GainVezadoMoney(kTutorialReward, "Quit Tutorial");
        Profile().SetHasCompletedTutorial(true);
        // Quit leaves out its own profile save when choice.tutorial is set, so the reward and the
        // flag are saved here.
        CurrentPlayer().Save();
    }
    Quit();
}

void InGame::VictoryQuitToMenu() {
    if (!Context().choice.IsCreationMode()) ForgetSavedMatch();
    Quit();
}

void InGame::DefeatQuitToMenu() {
    // A lost challenge counts as played too; a win is counted in UpdateWinAchievements. Quit comes
    // after, so its save includes the new count.
    if (Context().choice.IsPlayingDailyChallenge()) ++Profile().challengesPlayed;
    Quit();
}

void InGame::Quit(bool returnToMain) {
    // Exchanging the flag lets just the first call through, so a second press does not save,
    // report and leave again.
    if (!std::exchange(matchStarted, false)) return;
    UI::instance->BeginExitGameEvent.Raise();
    UI::instance->simulationReady = false;
    im->LetGo();
    Game::instance->CheckMapDataAndSave();
    // TearDown is what clears choice.tutorial, so the flag still tells here which kind of match is
    // ending.
    if (!Context().choice.tutorial) {
        AchievementManager::instance->UpdateWithPlayerData(true);
        AnalyticsManager::instance->EndTrackanalytics();
        CurrentPlayer().Save();
    }
    CurrentPlayer().Sync().IgnoreErrors();

    StopAllRoutines();
    PopupScreen::instance->ClosePopup();
    // LeaveMatch runs as a routine of UI, not of InGame, whose own routines have just been
    // stopped. Without the return to the main menu, the teardown happens within this call.
    if (returnToMain) UI::instance->StartRoutine(UI::instance->LeaveMatch());
    else TearDown();
}

void InGame::TearDown() {
    // popupShowing has to be cleared here: a popup routine stopped halfway cannot do it, and the
    // popups of the next match would wait for it forever.
    matchStarted = confirmQuit = popupShowing = false;
    dueHint_.clear();
    im->Quit();
    PauseScreen::instance->SetInactive();
    GameOverScreen::instance->ResetUi();
    DebugValueScreen::instance->Hide();
    if (UiCoopManager::instance) UiCoopManager::instance->Quit();
    if (RightMenu::instance) RightMenu::instance->HidePowersMenu();
    if (ShopMenu::instance) ShopMenu::instance->ClearButtons();

    Context().choice.tutorial = false;
    LockIdleAnimations(false);
    ResetClock();
    async::Loop::Current().SetTimeScale(1);
    // The handlers are disconnected before ClearSimulation below, so they hear nothing from a
    // match that is being taken apart.
    bridgeConnections_.clear();
    EndUpgradeReminder();

    if (RemovableHandler::instance) RemovableHandler::instance->DeInit();
    if (TowerSelectionMenu::instance) TowerSelectionMenu::instance->EndMatch();
    if (AbilityMenu::instance) AbilityMenu::instance->EndMatch();

    if (InGameTutorial::instance) InGameTutorial::instance->ResetTutorial();
    MainMenu::SetMenuCameraOn(true);
    UI::instance->ClearSimulation();
    // While InGame is inactive, ShowEventPopup drops what it is given, so late callers start no
    // popup.
    SetActive(false);
}

}  // namespace app
