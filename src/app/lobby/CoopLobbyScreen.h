/*
 * Declares the lobby screen. Its widgets are weak handles filled in by the component's field list,
 * the lobby itself is shared with the rest of the UI, and the routine handles allow the public
 * wait and the copy tick to be stopped early.
 */
#pragma once

#include <vector>

#include "app/lobby/LobbySeeker.h"

namespace coop {
class KavuLobby;
}

namespace app {

class CoopPlayerPanel;
class MapButton;

// "CoopLobbyUI": shows UI's lobby until its authority starts the match, and launches that on every peer.
class CoopLobbyScreen final : public Component {
public:
    COMPONENT(CoopLobbyScreen, Component)
    void SetScreenCameFrom(WayBack wayBack) { screenCameFrom = std::move(wayBack); }

private:
    void OnWake() override;
    void OnStart() override;
    Routine Run();
    Routine StartLobbyCountdown(int seconds);
    void GoBackAScreen();

    bool ChooseGameOfLobby();  // false for one that cannot be played here
    void UpdateLobbyInfoUi();
    void UpdatePlayersUi();
    void CheckGameStateForReadyToStart();
    void OfferPrivateStart(int players);
    void TimePublicStart(int players);
    Routine MaxLobbyWaitTimer(int seconds);
    bool DoesPrivateLobbyMatchAQuickmatchLobby() const;
    void RefreshUI();  // hides the buttons
    void ShowWheel(Text key);

    void OnBackButtonClicked();
    void OnReadyClicked();
    Routine OnMakePublicClicked();
    void OnCopyCodeClicked();
    Routine CopyCodeTickWaitTimer(int seconds);
    void OnInfoButtonClicked();
    void OnInfoCloseClicked();

    Weak<Label> txtTrackTypeInfo, txtDifficultyInfo, txtGameModeInfo, txtGameCode, loadingWheelTxt;
    Weak<Label> txtChallenge, txtDifficulty, txtRules;
    Weak<Button> readyButton, publicButton;
    Weak<Object> loadingWheel, copyCodeTick, lockedInfoPanel, lockedInfoButton, waitingForHost;
    Weak<Object> challengeTag, facts, mapReward, nameHint;
    Weak<MapButton> mapButton;
    std::vector<Weak<CoopPlayerPanel>> playerArray;

    // Fetched once on waking; null where there is no relay lobby, which sends the player back.
    std::shared_ptr<coop::KavuLobby> kavuLobby;
    // Set only for a challenge lobby. Null means a standard game, and the info texts, the tag and
    // the launch all go by that.
    std::shared_ptr<player::DailyChallengeModel> dcm;
    RoutineHandle maxLobbyWaitTimer, tickTimer_;
    int numPlayersPrevious = -1;  // when that timer was last started
    // Set while the switch to public is awaited, so that roster changes leave the buttons hidden.
    bool isGoingPublic_ = false;
    WayBack screenCameFrom;
};

}  // namespace app
