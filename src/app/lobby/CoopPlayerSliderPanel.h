#pragma once

#include <optional>
#include <vector>

#include "app/Names.h"
#include "models/game/PlayerInfo.h"

namespace app {

// What one click gives away: a fifth of the player's cash, at least 100, or all that he has.
double GetCashTransferAmount(double cash);

// A team-mate in the list.
class CoopInGamePlayerPanel final : public Component {
public:
    COMPONENT(CoopInGamePlayerPanel, Component)

    void Initialise(const models::PlayerInfo* player);  // null for no row
    void ShowDisconnected();
    bool IsPlaying() const { return !isDisabled; }

    int playerId = -1;
    bool mutePlayer = false;
    Weak<Object> notificationIcon;  // he has asked for cash

private:
    void Update() override;
    double GiftAmount() const;  // 0 when none can be made
    void GiveCash();
    void ToggleMute();

    bool isDisabled = true;
    std::optional<int> gaveAt_;  // tick
    Weak<Object> coopActiveDetails, disconnectedPanel, muteEnabledState;
    Weak<Button> giveCashButton;
    Weak<Label> giveCashTxt, cashTxt, playerNameTxt;
    Weak<Image> playerNumberIcon;
};

// What the co-op button opens: a page of team-mates and one of emotes. Also the small signs around that button.
class CoopPlayerSliderPanel final : public Component {
public:
    COMPONENT(CoopPlayerSliderPanel, Component)

    void Initialise();
    void CloseMenu();
    void LostFocusTap();

    void RecievedCash(int from, double amount);
    void RecievedNotification(int from);
    void OnPeerDisconnected(int peerId);
    void ShowNetworkWarningForSelf();

    bool isVisible = false;

private:
    void Update() override;
    void OnCoopButtonClicked() { isVisible ? CloseMenu() : AnimateIn(); }
    void OnRequestActionClicked();
    void SwitchPanels(bool showCashTransferPanel);
    void AnimateIn();
    void Slide(bool visible);
    CoopInGamePlayerPanel* RowOf(int playerId) const;
    Routine RemindOfRequest();
    void MoneyReminderDisable();
    Routine ShowLowConnection();

    Weak<Animator> animator;
    Weak<Button> requestButton;
    Weak<Object> notificationGlow, playerSliderPanel, noSharingNotice, cashTransferPanelActive, emotesPanelActive;
    Weak<Object> coopCashNotificationObj, connectivityLowIconSelf, connectivityLowIconOtherPlayers, moneyReminderIcon;
    Weak<Label> coopCashTxt;
    Weak<Image> coopCashIcon;
    std::vector<Weak<CoopInGamePlayerPanel>> coopPlayerPanels;
    RoutineHandle reminder_, lowConnection_;
};

}  // namespace app
