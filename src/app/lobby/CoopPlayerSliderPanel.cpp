/*
 * Runs the sliding list of team mates during a co-op match: gifts and requests of cash, muting,
 * weak connections and departures. Initialise comes first and gives each row a team mate or none;
 * a row without one is disabled and hidden. Gifts and requests go out over the co-op bridge, while
 * the methods for received cash, notifications and disconnects show what comes in, the last two
 * finding their row through RowOf. Slide is the common path for opening and closing, and it also
 * ends a pending reminder.
 */
#include "app/lobby/CoopPlayerSliderPanel.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/lobby/CoopAreaIndicators.h"
#include "app/lobby/EmotesManager.h"
#include "app/lobby/PlayerPanels.h"
#include "app/lobby/UiCoopManager.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "widgets/CashText.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using models::ModeType;

constexpr double MIN_CASH_TO_SEND = 100, MIN_CASH_SENT_DIVIDER = 5;
constexpr double kReminderPeriod = 30, kReminderSeconds = 2, kLowConnectionSeconds = 5;
constexpr int kGiftTicks = 60;  // after which the match has heard of it

// Governs the gift button, the request button and the notice that nothing can be shared.
bool MayShareCash() { return Context().choice.selectedMode != ModeType::Deflation; }

}  // namespace

double GetCashTransferAmount(double cash) {
    // Above 500 a fifth is given, rounded down: 1234 gives 246. From 100 to 500 it is 100, since a
    // fifth of 500 is not more than the minimum. Below that it is all there is: 60 gives 60.
    const double share = cash / MIN_CASH_SENT_DIVIDER;
    return share > MIN_CASH_TO_SEND ? std::floor(share) : std::min(cash, MIN_CASH_TO_SEND);
}

DEFINE_COMPONENT(CoopInGamePlayerPanel) {
    FIELDS(notificationIcon, coopActiveDetails, disconnectedPanel, muteEnabledState);
    FIELDS(giveCashButton, giveCashTxt, cashTxt, playerNameTxt, playerNumberIcon);
    ACTION(GiveCash);
    ACTION(ToggleMute);
}

void CoopInGamePlayerPanel::Initialise(const models::PlayerInfo* player) {
    isDisabled = !player;
    // The -1 of an empty row is no player number, and RowOf does not look for it.
    playerId = player ? player->playerNumber : -1;
    mutePlayer = false;
    SetActive(!isDisabled);
    if (!player) return;
    GetObject().name = fmt::format("Player{}", playerId);
    for (const auto& mark : {notificationIcon, disconnectedPanel, muteEnabledState}) mark->SetActive(false);
    coopActiveDetails->SetActive(true);
    playerNumberIcon->SetSprite(GetPlayerIcon(playerId));
    playerNameTxt->SetLiteral(player->displayName);
}

void CoopInGamePlayerPanel::ShowDisconnected() {
    // Stops Update and gifts for this row, while the row itself stays visible to show that the
    // player has gone.
    isDisabled = true;
    coopActiveDetails->SetActive(false);
    disconnectedPanel->SetActive(true);
}

void CoopInGamePlayerPanel::Update() {
    // The bridge is asked for cash and time only once both the UI and the co-op manager report
    // that they are ready.
    if (isDisabled || !UI::instance->simulationReady || !UiCoopManager::instance->simulationInitailised) return;
    // While a friend lags no gift leaves, and the next one would come on top. A restart begins at tick 0.
    const int ticks = Bridge().GetTime() - gaveAt_.value_or(-kGiftTicks);
    // A gift at tick 500 keeps the button off until tick 560. With no gift yet, tick 0 already
    // counts as 60 ticks later. After a restart, tick 10 gives -490, and the negative count frees
    // the button at once.
    giveCashButton->SetInteractable(GiftAmount() > 0 && (ticks < 0 || ticks >= kGiftTicks));
    // The button shows what this player would give from his own cash; the line below shows what
    // the team mate has.
    giveCashTxt->SetText(CashText(GetCashTransferAmount(Bridge().GetCash()), CashForm::plain));
    cashTxt->SetText(CashText(Bridge().GetCash(playerId), CashForm::plain));
}

double CoopInGamePlayerPanel::GiftAmount() const {
    const bool canGive = !isDisabled && MayShareCash() && Bridge().HasInput();
    // Zero stands for every reason not to give, so callers need just one test. The receiver's cash
    // manager must be set up as well.
    return canGive && Bridge().IsCashManagerSetupForPlayer(playerId) ? GetCashTransferAmount(Bridge().GetCash()) : 0;
}

void CoopInGamePlayerPanel::GiveCash() {
    // Worked out again at the press, as the cash may have changed since the label was last drawn.
    const double amount = GiftAmount();
    if (amount <= 0) return;
    UI::instance->CoopBridge()->SendCash(Bridge().GetInputId(), playerId, amount);
    gaveAt_ = Bridge().GetTime();
    // Switched off now and not at the next Update, because the pause between gifts rests on the
    // state of this button.
    giveCashButton->SetInteractable(false);
}

void CoopInGamePlayerPanel::ToggleMute() {
    mutePlayer = !mutePlayer;
    muteEnabledState->SetActive(mutePlayer);
    EmotesManager& emotes = *UiCoopManager::instance->emotesManager;
    // The emotes manager handles the emotes; the flag on the row also silences this player's cash
    // requests in RecievedNotification.
    if (mutePlayer) emotes.OnMutePlayer(playerId);
    else emotes.OnUnmutePlayer(playerId);
}

DEFINE_COMPONENT(CoopPlayerSliderPanel) {
    FIELDS(animator, requestButton, notificationGlow, playerSliderPanel, cashTransferPanelActive);
    FIELDS(emotesPanelActive, coopCashNotificationObj, connectivityLowIconSelf, moneyReminderIcon, coopCashTxt);
    FIELDS(coopCashIcon, coopPlayerPanels, connectivityLowIconOtherPlayers, noSharingNotice);
    ACTION(OnCoopButtonClicked);
    ACTION(OnRequestActionClicked);
    ACTION(SwitchPanels);
    ACTION(CloseMenu);
}

void CoopPlayerSliderPanel::Initialise() {
    coopCashNotificationObj->SetActive(false);
    connectivityLowIconSelf->SetActive(false);
    noSharingNotice->SetActive(!MayShareCash());
    SwitchPanels(true);

    const coop::Session& lobby = *UI::instance->lobby;
    const std::vector<models::PlayerInfo> players = lobby.MatchPlayers();
    for (std::size_t i = 0; i < coopPlayerPanels.size(); ++i) {
        // The player's own row stays empty: with players 1, 2 and 3, of whom 2 is this one, the
        // first and third rows are used and the second is hidden. Rows beyond the last player are
        // empty too.
        const bool isTeamMate = i < players.size() && players[i].playerNumber != lobby.Self().playerNumber;
        coopPlayerPanels[i]->Initialise(isTeamMate ? &players[i] : nullptr);
    }
    CloseMenu();
}

void CoopPlayerSliderPanel::Update() {
    const auto lobby = UI::instance->RelayLobby();
    const auto isLow = [&](const auto& row) { return row->IsPlaying() && lobby->HasLowConnectivity(row->playerId); };
    // Without a relay lobby the test stops at the null pointer, before isLow would use it.
    connectivityLowIconOtherPlayers->SetActive(lobby && std::ranges::any_of(coopPlayerPanels, isLow));
}

void CoopPlayerSliderPanel::Slide(bool visible) {
    isVisible = visible;
    animator->SetInteger("VisibleState", visible);
    notificationGlow->SetActive(false);
    // Both opening and closing end the reminder, so it lasts no longer than the list stays
    // untouched.
    MoneyReminderDisable();
}

void CoopPlayerSliderPanel::AnimateIn() {
    Slide(true);
    UiCoopManager::instance->HidePlaceTowersHereContiner();
    // Asking needs somebody to ask, so at least two players, and a mode in which cash may be
    // shared.
    requestButton->SetInteractable(UI::instance->lobby->Players().size() >= 2 && MayShareCash());
    UiCoopManager::instance->coopAreaIndicators->ShowOverlays();
}

void CoopPlayerSliderPanel::CloseMenu() {
    Slide(false);
    UiCoopManager::instance->coopAreaIndicators->HideAllCoopOverlays();
}

void CoopPlayerSliderPanel::LostFocusTap() {
    // A tap while the list is closed must not wipe marks the player has not yet seen. The rows'
    // marks are cleared here and not in CloseMenu, so closing the list in another way keeps them.
    if (!isVisible) return;
    for (const auto& row : coopPlayerPanels) row->notificationIcon->SetActive(false);
    CloseMenu();
}

void CoopPlayerSliderPanel::SwitchPanels(bool showCashTransferPanel) {
    for (const auto& part : {playerSliderPanel, cashTransferPanelActive}) part->SetActive(showCashTransferPanel);
    emotesPanelActive->SetActive(!showCashTransferPanel);
    EmotesManager& emotes = *UiCoopManager::instance->emotesManager;
    if (showCashTransferPanel) emotes.CloseEmotes();
    else emotes.OnOpenEmotesClicked();
}

CoopInGamePlayerPanel* CoopPlayerSliderPanel::RowOf(int playerId) const {
    for (const auto& row : coopPlayerPanels) {
        // The test for a positive number keeps a search for -1 from finding an empty row.
        if (playerId > 0 && row->playerId == playerId) return row.Get();
    }
    return nullptr;
}

void CoopPlayerSliderPanel::OnRequestActionClicked() {
    UI::instance->CoopBridge()->RequestCash();
    CloseMenu();
}

void CoopPlayerSliderPanel::RecievedCash(int from, double amount) {
    coopCashNotificationObj->SetActive(false);  // its animation begins anew
    coopCashNotificationObj->SetActive(true);
    coopCashTxt->SetText(CashText(amount, CashForm::exact));
    coopCashIcon->SetSprite(GetPlayerIcon(from));
    EventSounds::instance->PlayCollectLootSound();
}

void CoopPlayerSliderPanel::RecievedNotification(int from) {
    CoopInGamePlayerPanel* row = RowOf(from);
    // Requests from a muted player, or from one without a row, leave no mark and make no sound.
    if (!row || row->mutePlayer) return;
    row->notificationIcon->SetActive(true);
    notificationGlow->SetActive(true);
    EventSounds::instance->PlayAlertSound();
    // A further request does not start the period anew, so frequent requests cannot keep putting
    // the reminder off.
    if (!isVisible && !reminder_.IsRunning()) reminder_ = StartRoutine(RemindOfRequest());
}

// Until the list is opened.
Routine CoopPlayerSliderPanel::RemindOfRequest() {
    co_await async::RealSeconds(kReminderPeriod);
    // Reminders come at 30, 60, 90 seconds and so on: the icon shows for 2 seconds and rests for
    // 28. The loop has no end of its own; MoneyReminderDisable stops it.
    while (true) {
        moneyReminderIcon->SetActive(true);
        EventSounds::instance->PlayAlertSound();
        co_await async::RealSeconds(kReminderSeconds);
        moneyReminderIcon->SetActive(false);
        co_await async::RealSeconds(kReminderPeriod - kReminderSeconds);
    }
}

void CoopPlayerSliderPanel::MoneyReminderDisable() {
    reminder_.Stop();
    // The routine may be stopped during the seconds in which the icon shows, and then it no longer
    // hides it itself.
    moneyReminderIcon->SetActive(false);
}

void CoopPlayerSliderPanel::OnPeerDisconnected(int peerId) {
    CoopInGamePlayerPanel* row = RowOf(peerId);
    // A peer without a row, this player included, is passed over entirely.
    if (!row) return;
    UiCoopManager::instance->PlayerLeftGame(peerId);
    row->ShowDisconnected();
    UiCoopManager::instance->emotesManager->OnPlayerDisconnected(peerId);
}

void CoopPlayerSliderPanel::ShowNetworkWarningForSelf() {
    // A new warning restarts the five seconds: with warnings at 0 and 3, the icon goes at 8 and
    // not at 5.
    lowConnection_.Stop();
    lowConnection_ = StartRoutine(ShowLowConnection());
}

Routine CoopPlayerSliderPanel::ShowLowConnection() {
    connectivityLowIconSelf->SetActive(true);
    co_await async::RealSeconds(kLowConnectionSeconds);
    connectivityLowIconSelf->SetActive(false);
}

}  // namespace app
