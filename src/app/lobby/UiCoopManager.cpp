/*
 * Connects the events of the lobby and the bridge to what the player sees in a co-op match.
 * Initialise clears the previous match through Quit, then resets the panels and connects the
 * handlers. A pause event opens a popup whose countdown Step redraws, while a disconnection only
 * leaves its reason for Step to act on. Step also waits for the local player's cash manager and
 * then raises RunOnCoopInitialised, which leads to the popup about his area and, once that is
 * answered, to the timed hint on the map.
 */
#include "app/lobby/UiCoopManager.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/hud/PowersMenu.h"
#include "app/hud/StatDisplays.h"
#include "app/live/ChallengeView.h"
#include "app/lobby/CoopAreaIndicators.h"
#include "app/lobby/CoopPlayerSliderPanel.h"
#include "app/lobby/EmotesManager.h"
#include "app/lobby/PlayerPanels.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LevelUpScreen.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/powers/PowerModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "simulation/show/CoopManager.h"
#include "util/Numbers.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

constexpr double kMogulsGift = 500'000;

struct PauseKind {
    const char *colourName, *messageKey;
};
// Indexed by PopupBackground, so the order must be that of the enum: DarkBlue is 1 and gives
// "CoopWaitingMessage".
constexpr PauseKind kPauseKinds[] = {
    {"LightBlue", "CoopSyncMessage"},
    {"DarkBlue", "CoopWaitingMessage"},
    {"Green", "CoopReconnectMessage"},
};

// The total grows only if the profile has statistics. The mogul flag looks at a single gift: one
// of 500,000 sets it, two of 300,000 do not.
void CountGift(double amount) {
    if (auto& statistics = Profile().rivazozuzOzuDuzo) statistics->coopCashGiven += amount;
    if (amount >= kMogulsGift) Profile().moneyMogul = 1;
}

void ReportPause(bool wasMe) {
    const player::MatchChoice& choice = Context().choice;
    AnalyticsManager::instance->ShowPlayerPause(choice.selectedMap, choice.selectedDifficulty,
                                                choice.selectedCoopPlayerCount, Bridge().GetCurrentRound(), wasMe);
}

void ReportDesync() {
    const player::MatchChoice& choice = Context().choice;
    AnalyticsManager::instance->DesyncDetected(choice.selectedMap, choice.selectedDifficulty,
                                               choice.selectedCoopPlayerCount, Bridge().GetCurrentRound());
}

}  // namespace

DEFINE_COMPONENT(UiCoopManager) {
    FIELDS(emotesManager, coopPlayerSliderPanel, coopAreaIndicators, panels);
    FIELDS(messageBoardContainer, messageBoardPlayerIcon, messageBoardNameTxt, messageBoardTxt);
    FIELDS(syncingPopupContainer, syncingPopupBackgrounds, syncingPopupPlayerIcon, syncingPopupTimerTxt);
    FIELDS(syncingPopupMessageTxt, syncingPopupNameTxt, firstTimePlaceMessageContainer, firstTimePlacePlayerIcon);
    FIELDS(rankUpButton);
    ACTION(CelebrateRankUp);
}

void UiCoopManager::Initialise() {
    // Comes before the co-op check, so that a match without co-op also gets rid of the panels and
    // connections of the one before.
    Quit();
    if (!Bridge().IsCoop()) return;
    panels->SetActive(true);
    HideSyncingPopups();
    HideHint();
    messageBoardContainer->SetActive(false);
    coopPlayerSliderPanel->Initialise();
    emotesManager->Initialise();

    // Has to follow Quit, which clears this event. Step raises it later, when the player's cash
    // manager is set up.
    Listen(RunOnCoopInitialised, &UiCoopManager::ShowYourAreaOnLoadPopup);
    connections_.push_back(InGame::instance->im->OnSceneHit.Connect([this] { CusorDown(); }));
    // A match may have no relay lobby; then neither the pause popups nor the lobby's line in the
    // stat bar are connected.
    if (const auto lobby = UI::instance->RelayLobby()) ListenToLobby(*lobby);
    ListenToBridge();
}

void UiCoopManager::ListenToLobby(coop::KavuLobby& lobby) {
    using util::TimeSpan;
    // Keeps each connection in connections_, so that Quit can end them together; the handlers
    // capture this manager.
    const auto on = [this](auto& event, auto handler) { connections_.push_back(event.Connect(std::move(handler))); };

    // Copied into a string, because the reason is used only in a later Step, after the event has
    // returned.
    on(lobby.DisconnectedEvent, [this](Text reason) { removedFor_ = std::string(reason); });
    on(lobby.StruckOutEvent, [this] { removedFor_ = "struckOut"; });
    on(lobby.StrikeEvent, [this] { coopPlayerSliderPanel->ShowNetworkWarningForSelf(); });
    on(lobby.ShortPauseEvent, [this](int culprit, TimeSpan left) { ShowLightBluePopup(culprit, left); });
    on(lobby.LongPauseEvent, [this](int culprit, TimeSpan left) { ShowDarkBluePopup(culprit, left); });
    on(lobby.ReconnectingEvent, [this](TimeSpan left) { ShowGreenPopup(left); });
    on(lobby.ResumeEvent, [this] {
        // The green popup stays through a resume and closes with ReconnectedEvent instead.
        if (shownColour_ != PopupBackground::Green) HideSyncingPopups();  // a lost connection ends the pauses
    });
    on(lobby.ReconnectedEvent, [this] { HideSyncingPopups(); });
    on(lobby.FreeplayEvent, [] { InGame::instance->CoopRecieveFreeplayTriggered(); });
    on(StatBar::OnBuildText, [](std::string& line) { line = UI::instance->RelayLobby()->StatBarText(); });
}

void UiCoopManager::ListenToBridge() {
    bridge::NetworkedVistaToSimulation& match = *UI::instance->CoopBridge();
    const auto on = [this](auto& event, auto handler) { connections_.push_back(event.Connect(std::move(handler))); };

    on(match.OnPeerDisconnected, [this](int peer) { coopPlayerSliderPanel->OnPeerDisconnected(peer); });
    on(match.OnPowerUsed, [](const models::PowerModel& power) {
        if (!power.tower) PowersMenu::PowerUseDone(power);  // its tower has an answer of its own
    });
    on(match.OnCashRequested, [this](int from) { coopPlayerSliderPanel->RecievedNotification(from); });
    on(match.OnCashReceived, [this](int from, double amount) { coopPlayerSliderPanel->RecievedCash(from, amount); });
    on(match.OnEmote, [this](int from, Text emote, Text hero) { emotesManager->RecieveMessage(from, emote, hero); });
    on(match.OnCashGiven, [](double amount) { CountGift(amount); });
    on(match.OnPlayerPause, [](bool wasMe) { ReportPause(wasMe); });
    on(match.OnDesyncDetected, [] { ReportDesync(); });
}

// The end is shown from here, not from within the lobby's event: only a disposed lobby leaves the match to this peer.
void UiCoopManager::Step() {
    if (!Bridge().IsCoop()) return;
    // Takes the reason out as it reads it, so one removal brings one defeat and not one in each
    // frame.
    if (const auto reason = std::exchange(removedFor_, std::nullopt)) {
        HideSyncingPopups();
        InGame::instance->TriggerCoopDisconnectDefeat(*reason);
    }
    if (shownColour_) ShowSyncingTime();
    rankUpButton->SetActive(CurrentPlayer().CanRankUp() && !LevelUpScreen::instance->playingLevelUp);
    // Looks again in each frame until the cash manager is there; from then on the flag ends Step
    // here.
    if (simulationInitailised || !Bridge().IsCashManagerSetupForPlayer(Bridge().GetInputId())) return;
    // Set before the event is raised, so that its handlers already find the match initialised;
    // CoopOkayCallback depends on this flag.
    simulationInitailised = true;
    CashManagersInitialised();
}

// The event is emptied before its handlers run. They can't be raised a second time, and a handler
// that clears the member does not disturb the list being gone through.
void UiCoopManager::CashManagersInitialised() { std::exchange(RunOnCoopInitialised, {}).Raise(); }

// Also serves as the reset at the start of Initialise, so it must work when no co-op match has
// run.
void UiCoopManager::Quit() {
    simulationInitailised = showsAreasForPlacing_ = coopPlayerSliderPanel->isVisible = false;
    RunOnCoopInitialised.Clear();
    connections_.clear();
    removedFor_.reset();
    // A hint still waiting on its timer would otherwise go on and show its overlays in the next
    // match.
    placeTowersHereRoutine.Stop();
    panels->SetActive(false);
}

void UiCoopManager::ShowLightBluePopup(int culpritPlayerNumber, util::TimeSpan timeRemaining) {
    ShowSyncingPopup(timeRemaining, PopupBackground::LightBlue, culpritPlayerNumber);
}

void UiCoopManager::ShowDarkBluePopup(int culpritPlayerNumber, util::TimeSpan timeRemaining) {
    ShowSyncingPopup(timeRemaining, PopupBackground::DarkBlue, culpritPlayerNumber);
}

void UiCoopManager::ShowGreenPopup(util::TimeSpan timeRemaining) {
    ShowSyncingPopup(timeRemaining, PopupBackground::Green);
}

// It may be called again during one pause; the host hears of that once.
void UiCoopManager::ShowSyncingPopup(util::TimeSpan timeRemaining, PopupBackground colour, int culpritPlayerNumber) {
    const PauseKind& kind = kPauseKinds[static_cast<int>(colour)];
    // Stores the moment of the end in real time rather than the seconds left, so the countdown is
    // independent of the frame rate and of a halted game.
    syncingEndsAt_ = async::RealTime() + timeRemaining.TotalSeconds();
    syncingPopupContainer->SetActive(true);
    // The green popup blames nobody: its culprit is the default 0, which hides both icon and name.
    syncingPopupPlayerIcon->SetActive(culpritPlayerNumber > 0);
    syncingPopupPlayerIcon->SetSprite(GetPlayerIcon(culpritPlayerNumber));
    syncingPopupNameTxt->SetActive(culpritPlayerNumber > 0);
    syncingPopupNameTxt->SetLiteral(GetMatchPlayerName(culpritPlayerNumber));
    // Fills in the time at once, or the popup would show an old figure until the next Step.
    ShowSyncingTime();
    syncingPopupMessageTxt->SetText(GetText(kind.messageKey));
    for (int i = 0; i < std::ssize(syncingPopupBackgrounds); ++i)
        syncingPopupBackgrounds[i]->SetActive(i == static_cast<int>(colour));
    // Light blue followed by light blue is reported once; light blue followed by dark blue is
    // reported twice, once for each colour.
    if (std::exchange(shownColour_, colour) != colour)
        AnalyticsManager::instance->ShowColourOfPlayerPause(kind.colourName);
}

void UiCoopManager::ShowSyncingTime() {
    // Counts a started second as whole: with 64.3 seconds left it gives 65 and shows 01:05. The
    // maximum keeps an overdue pause from showing a negative time.
    const int seconds = std::max(0, util::TruncToInt(syncingEndsAt_ - async::RealTime()) + 1);
    syncingPopupTimerTxt->SetText(fmt::format("{:02}:{:02}", seconds / 60, seconds % 60));
}

void UiCoopManager::HideSyncingPopups() {
    // Without a colour Step leaves the countdown alone, and the next pause is reported again even
    // if it has the same colour.
    shownColour_.reset();
    syncingPopupContainer->SetActive(false);
}

void UiCoopManager::PlayerLeftGame(int playerNumber) {
    RecievedDisplayMessage(playerNumber, GetText("CoopPlayerLeftMessage"));
    EventSounds::instance->PlayDisconnectedSound();
}

void UiCoopManager::RecievedDisplayMessage(int playerNumber, const std::string& message) {
    messageBoardContainer->SetActive(false);  // its animation begins anew
    messageBoardContainer->SetActive(true);
    messageBoardPlayerIcon->SetSprite(GetPlayerIcon(playerNumber));
    messageBoardNameTxt->SetLiteral(GetMatchPlayerName(playerNumber));
    messageBoardTxt->SetText(message);
}

void UiCoopManager::CoopOkayCallback() {
    // Quit resets the flag, so a popup answered after the match has ended starts no hint.
    if (simulationInitailised) placeTowersHereRoutine = StartRoutine(PlaceTowerHere());
}

void UiCoopManager::ShowYourAreaOnLoadPopup() {
    const player::MatchChoice& choice = Context().choice;
    // The popup may be answered when this manager is gone, hence the weak reference. OK and cancel
    // share the callback, because either way the player is ready for the hint.
    const Callback coopOkayCallback = [self = Weak(this)] {
        if (self) self->CoopOkayCallback();
    };
    const std::string difficulty = GetText(choice.selectedDifficulty);
    // A challenge is described by its name, difficulty and rules, an ordinary game by its
    // difficulty and mode.
    const std::string body =
        choice.dcModel ? Context().texts.Format("CoopTriggerText", ChallengeName(*choice.dcModel), difficulty) + "\n" +
                             RulesInWords(*choice.dcModel)
                       : Context().texts.Format("CoopTriggerText", difficulty,
                                                GetText("Mode " + std::string(choice.selectedMode)));
    InGame::instance->ShowEventPopup({.eventName = "Co-op",
                                      .image = EventPicture::coop,
                                      .okCallback = coopOkayCallback,
                                      .cancelCallback = coopOkayCallback,
                                      .delay = 1,
                                      .firstTime = false,
                                      .title = "Co-op",
                                      .bodyText = body});
}

// Runs for about 5.6 seconds in real time: 0.5 before anything shows, 0.1 between the lines and
// the overlays, 4 to read, and 1 in the closing state. A tap on the scene ends it early.
Routine UiCoopManager::PlaceTowerHere() {
    co_await async::RealSeconds(0.5);
    // Where the map is free for all, the message and the player's own area are left out, but the
    // lines, indicators and overlays still appear.
    const bool hasOwnArea = !CoopAreaIndicators::IsFreeForAll();
    firstTimePlaceMessageContainer->SetInteger("State", 0);
    firstTimePlaceMessageContainer->SetActive(hasOwnArea);
    firstTimePlacePlayerIcon->SetSprite(GetPlayerIcon(Bridge().GetInputId()));
    coopAreaIndicators->ShowWhiteLines();
    coopAreaIndicators->ShowPlayerIndicators();
    co_await async::RealSeconds(0.1);

    coopAreaIndicators->ShowOverlays();
    // There may be no area for this player, so the pointer is checked before its mesh is used.
    const simulation::CoopPlacementMesh* own = Bridge().GetYourCoopPlacementArea(Bridge().GetInputId());
    if (own && hasOwnArea) InGame::instance->im->ShowCoopPlacementAreaYours(own->mesh);
    co_await async::RealSeconds(4);

    // The closing state gets a second to play before HideHint switches the object off.
    firstTimePlaceMessageContainer->SetInteger("State", 1);
    co_await async::RealSeconds(1);
    HideHint();
}

void UiCoopManager::CusorDown() {
    HidePlaceTowersHereContiner();
    coopPlayerSliderPanel->LostFocusTap();
}

void UiCoopManager::HidePlaceTowersHereContiner() {
    // Without this check, a tap at any other time would also hide the overlays that
    // ShowAreasWhilePlacing has put up.
    if (!placeTowersHereRoutine.IsRunning()) return;
    // Stopped before hiding, as a routine left running would show the overlays again at its next
    // step.
    placeTowersHereRoutine.Stop();
    HideHint();
}

// Undoes whatever part of the hint has been shown so far, so it fits an early end, the normal one
// and the reset in Initialise.
void UiCoopManager::HideHint() {
    firstTimePlaceMessageContainer->SetActive(false);
    InGame::instance->im->HideYourCoopPlacementArea();
    coopAreaIndicators->HideAllCoopOverlays();
}

void UiCoopManager::CelebrateRankUp() { UI::instance->CheckRankUp({}, false); }

void UiCoopManager::ShowAreasWhilePlacing(bool show) {
    // Acts only on a change, so it can be called repeatedly with the same value. A call before the
    // match is initialised is not remembered and has to be made again.
    if (!simulationInitailised || std::exchange(showsAreasForPlacing_, show) == show) return;
    if (show) coopAreaIndicators->ShowOverlays();
    else coopAreaIndicators->HideAllCoopOverlays();
}

}  // namespace app
