/*
 * Takes a player from a joined lobby to the match, or back to where he came from. Run is the
 * spine: it copies the lobby's game into the match choice, waits until the lobby is started or
 * disposed, then counts down and launches or goes back a screen. Buttons and timers don't navigate
 * themselves; they start or dispose the lobby, and Run notices. Roster changes go through
 * UpdatePlayersUi to CheckGameStateForReadyToStart, which decides what is offered and whether a
 * public lobby's wait runs.
 */
#include "app/lobby/CoopLobbyScreen.h"

#include <algorithm>

#include "app/game/UI.h"
#include "app/live/ChallengeView.h"
#include "app/lobby/PlayerPanels.h"
#include "app/menus/MapButton.h"
#include "app/menus/RewardLabels.h"
#include "app/progression/AnalyticsManager.h"
#include "coop/KavuLobby.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "services/Errors.h"
#include "util/Log.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

constexpr int kFewestPlayers = 2;

player::TimerSkuSettings Timers() { return Context().sku.Instance()->settings.coop.timerSettings; }

}  // namespace

DEFINE_COMPONENT(CoopLobbyScreen) {
    FIELDS(txtTrackTypeInfo, txtDifficultyInfo, txtGameModeInfo, txtGameCode, loadingWheelTxt, readyButton,
           publicButton);
    FIELDS(txtChallenge, txtDifficulty, txtRules, challengeTag, facts, mapReward, nameHint);
    FIELDS(loadingWheel, copyCodeTick, lockedInfoPanel, lockedInfoButton, waitingForHost, mapButton, playerArray);
    ACTION(OnBackButtonClicked);
    ACTION(OnReadyClicked);
    ACTION(OnMakePublicClicked);
    ACTION(OnCopyCodeClicked);
    ACTION(OnInfoButtonClicked);
    ACTION(OnInfoCloseClicked);
}

void CoopLobbyScreen::OnWake() {
    // May be null; Run then skips the lobby steps and goes back a screen.
    kavuLobby = UI::instance->RelayLobby();
    RefreshUI();
}

void CoopLobbyScreen::OnStart() { StartRoutine(Run()); }

Routine CoopLobbyScreen::Run() {
    if (kavuLobby) {
        if (ChooseGameOfLobby()) UpdateLobbyInfoUi();
        else OnBackButtonClicked();
    }
    if (kavuLobby && !kavuLobby->IsDisposed()) {
        Listen(kavuLobby->PlayersChangedEvent, &CoopLobbyScreen::UpdatePlayersUi);
        Listen(kavuLobby->DisconnectedEvent, [](Text reason) {
            ShowCoopMessage(GetText(reason == coop::KavuLobby::kSeatUnknown ? "CoopSeatGone" : "CheckInternet"));
        });
        // Draws the players who are already seated, without waiting for a first change.
        UpdatePlayersUi();
        co_await async::Until([this] { return kavuLobby->IsStarted() || kavuLobby->IsDisposed(); });
        maxLobbyWaitTimer.Stop();
        if (!kavuLobby->IsDisposed()) co_await StartLobbyCountdown(Timers().lobbyStartWaitTime);
    }
    // The countdown returns both after a launch and when the lobby was disposed meanwhile. Only in
    // the second case may the screen go back.
    if (UI::instance->IsLaunching()) co_return;
    if (kavuLobby && kavuLobby->IsRefused()) ShowCoopMessage(GetText("CoopGameUnavailable"));
    // Another screen change may still be running; going back waits until it is over.
    co_await async::Until([] { return !Navigator::IsBusy(); });
    GoBackAScreen();
}

Routine CoopLobbyScreen::StartLobbyCountdown(int seconds) {
    RefreshUI();
    ShowWheel("CoopPublicGameStart");
    CommonForegroundScreen::ShowHideBackButton(false);
    CommonForegroundScreen::ShowHideHeroButton(false);
    co_await async::RealSeconds(seconds);
    // The lobby can be disposed during the wait. Nothing is launched then, and Run takes the
    // player back.
    if (kavuLobby->IsDisposed()) co_return;

    GetObject().Require<ScreenTransition>().Close();
    Context().choice.SetCoopMode(true);
    // ChooseGameOfLobby has cleared the challenge data, so the lobby's challenge is put into the
    // choice here, just before loading.
    if (dcm) Context().choice.SetCoopDailyChallenge(dcm);
    UI::instance->LoadGameButton();
}

// A co-op challenge's screen is no part of co-op's own menus.
void CoopLobbyScreen::GoBackAScreen() {
    // A way back that still has the default screen name counts as co-op's own menus and keeps
    // co-op mode on; another name turns it off.
    Context().choice.SetCoopMode(screenCameFrom.screenName == WayBack().screenName);
    screenCameFrom.Leave(GetObject());
}

// Every peer launches what the lobby says, whatever he has chosen himself.
bool CoopLobbyScreen::ChooseGameOfLobby() {
    const coop::LobbyParameters& parameters = kavuLobby->Parameters;
    player::MatchChoice& choice = Context().choice;
    choice.SetMap(parameters.Map);
    choice.SetDifficulty(parameters.Difficulty);
    choice.SetMode(parameters.Mode);
    choice.SetCoopPlayerCount(parameters.MaxPlayers);
    choice.SetLoadMapType(player::LoadMapType::NoSave);
    choice.gameType = models::GameType::Standard;
    // A challenge chosen earlier must not leak into this lobby's game.
    choice.ClearDCData();

    const bool isChallenge = parameters.GameType == static_cast<int>(models::GameType::DailyChallenge);
    if (isChallenge) dcm = Context().sku.GetChallengeByStringId(parameters.GameSettingsId);
    // A challenge lobby whose id is not found here cannot be played, so false makes Run leave it.
    if (isChallenge && !dcm) {
        util::LogError("Could not find coop dc with id: " + std::string(parameters.GameSettingsId) +
                       " ejecting from lobby");
        return false;
    }
    // Also false for a map without details here. UpdateLobbyInfoUi dereferences the same lookup
    // unchecked, so it may run only after this has returned true.
    return UI::instance->GetMapDetailsForMapName(parameters.Map);
}

void CoopLobbyScreen::UpdateLobbyInfoUi() {
    const coop::LobbyParameters& parameters = kavuLobby->Parameters;
    mapButton->Init(*UI::instance->GetMapDetailsForMapName(parameters.Map), {.dcm = dcm.get()});
    if (dcm) {
        txtChallenge->SetLiteral(ChallengeName(*dcm));
        txtDifficulty->SetText(GetText(dcm->difficulty.View()));
        txtRules->SetText(RulesInWords(*dcm));
    }
    challengeTag->SetActive(bool(dcm));
    for (const auto& part : {facts, mapReward}) part->SetActive(!dcm);  // a challenge pays its own
    for (RewardLabel* reward : GetObject().FindAllBelow<RewardLabel>()) reward->LateStart();
    txtGameCode->SetLiteral(kavuLobby->ID());
    nameHint->SetActive(!CurrentPlayer().ZelkAccount);
    txtTrackTypeInfo->SetText(GetText("MD " + std::string(UI::instance->GetDifficultyOfTrackByName(parameters.Map))));
    txtDifficultyInfo->SetText(GetText(parameters.Difficulty));
    txtGameModeInfo->SetText(GetText("Mode " + std::string(parameters.Mode)));
}

void CoopLobbyScreen::UpdatePlayersUi() {
    // Panels go by player number, which starts at 1: with four panels, numbers 1 to 4 are set up,
    // however many players there are.
    for (int number = 1; number <= std::ssize(playerArray); ++number)
        OfPlayer(playerArray, number)->Setup(*kavuLobby, number);
    CheckGameStateForReadyToStart();
}

// Only the authority acts; that may be another player after every change of the roster.
void CoopLobbyScreen::CheckGameStateForReadyToStart() {
    // While the switch to public is awaited, a roster change must not bring the buttons back;
    // OnMakePublicClicked calls UpdatePlayersUi when it is done.
    if (kavuLobby->IsStarted() || kavuLobby->IsDisposed() || isGoingPublic_) return;
    loadingWheel->SetActive(false);
    const bool offersStart = kavuLobby->IsAuthority() && !kavuLobby->IsPublic();
    const int players = std::ssize(kavuLobby->Players());
    if (offersStart) OfferPrivateStart(players);
    else RefreshUI();

    // In a private lobby, those who cannot start it see that they are waiting for the host. The
    // rest of the method is for public lobbies.
    if (!kavuLobby->IsPublic()) return waitingForHost->SetActive(!offersStart);
    ShowWheel("CoopLookingForMatch");
    if (kavuLobby->IsAuthority()) TimePublicStart(players);
}

void CoopLobbyScreen::OfferPrivateStart(int players) {
    readyButton->SetActive(true);
    readyButton->SetInteractable(players >= kFewestPlayers);
    const bool fitsQuickMatch = DoesPrivateLobbyMatchAQuickmatchLobby();
    // In a lobby for four that fits a quick match, the button is live with up to three players and
    // gone with four. In one that does not fit, it stays visible but dead, next to the button that
    // explains why.
    publicButton->SetActive(!fitsQuickMatch || players < kavuLobby->Parameters.MaxPlayers);
    publicButton->SetInteractable(fitsQuickMatch);
    lockedInfoButton->SetActive(!fitsQuickMatch);
}

// A newcomer starts the wait anew; a leaver does not.
void CoopLobbyScreen::TimePublicStart(int players) {
    const bool isFull = players == kavuLobby->Parameters.MaxPlayers;
    // With four seats, a second player starts the wait and a third restarts it, since 3 is more
    // than the 2 remembered. If one of the three leaves, the running wait goes on; if only one
    // player is left, it stops.
    if (isFull || players < kFewestPlayers || players > numPlayersPrevious) maxLobbyWaitTimer.Stop();
    // A full lobby has nobody left to wait for and starts at once.
    if (isFull) return OnReadyClicked();
    if (players < kFewestPlayers || maxLobbyWaitTimer.IsRunning()) return;
    numPlayersPrevious = players;
    maxLobbyWaitTimer = StartRoutine(MaxLobbyWaitTimer(Timers().maxLobbyWaitTime));
}

Routine CoopLobbyScreen::MaxLobbyWaitTimer(int seconds) {
    co_await async::RealSeconds(seconds);
    // The authority may have moved to another player during the wait, so it is asked for again.
    if (kavuLobby->IsAuthority()) OnReadyClicked();
}

// Only its creator knows where a lobby would go.
bool CoopLobbyScreen::DoesPrivateLobbyMatchAQuickmatchLobby() const { return bool(kavuLobby->PublicBucketName); }

void CoopLobbyScreen::RefreshUI() {
    readyButton->SetActive(false);
    publicButton->SetActive(false);
    for (const auto& part : {lockedInfoButton, lockedInfoPanel, waitingForHost}) part->SetActive(false);
}

void CoopLobbyScreen::ShowWheel(Text key) {
    loadingWheel->SetActive(true);
    loadingWheelTxt->SetText(GetText(key));
}

void CoopLobbyScreen::OnBackButtonClicked() {
    if (!kavuLobby || kavuLobby->IsDisposed()) return;
    // Reported before the lobby is disposed. The screen change itself is left to Run, which waits
    // for the disposal.
    AnalyticsManager::instance->CoopLeftLobby(kavuLobby->ID());
    RefreshUI();
    kavuLobby->Dispose("cancel");
}

void CoopLobbyScreen::OnReadyClicked() {
    // The button, a full public lobby and the end of the wait all lead here, so a call after the
    // start or the disposal has to do nothing.
    if (kavuLobby->IsStarted() || kavuLobby->IsDisposed()) return;
    kavuLobby->Start();
    RefreshUI();
}

Routine CoopLobbyScreen::OnMakePublicClicked() {
    // Must be back to false on each way out, or CheckGameStateForReadyToStart would go on
    // returning early and the buttons would stay hidden. That is why failures are caught here and
    // not passed on.
    isGoingPublic_ = true;
    RefreshUI();
    ShowWheel("CoopLookingForMatch");
    try {
        co_await kavuLobby->SwitchToPublic();
        AnalyticsManager::instance->CoopSetPublic(kavuLobby->ID());
    } catch (const async::Cancelled&) {
    } catch (const services::NetworkError&) {
        ShowCoopMessage(GetText(WhyNoHost("CheckInternet")));
    } catch (const std::exception& error) { util::LogError(std::string("The lobby stays private: ") + error.what()); }
    isGoingPublic_ = false;
    UpdatePlayersUi();
}

void CoopLobbyScreen::OnCopyCodeClicked() {
    CopyLobbyCode();
    copyCodeTick->SetActive(true);
    // Without this, the timer of an earlier press would hide the new tick too soon: after presses
    // at 0 and 0.8 seconds, the tick goes at 1.8, not at 1.
    tickTimer_.Stop();
    tickTimer_ = StartRoutine(CopyCodeTickWaitTimer(1));
}

Routine CoopLobbyScreen::CopyCodeTickWaitTimer(int seconds) {
    co_await async::RealSeconds(seconds);
    copyCodeTick->SetActive(false);
}

void CoopLobbyScreen::OnInfoCloseClicked() { lockedInfoPanel->SetActive(false); }
void CoopLobbyScreen::OnInfoButtonClicked() { lockedInfoPanel->SetActive(!lockedInfoPanel->IsActiveSelf()); }

}  // namespace app
