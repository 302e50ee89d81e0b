#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/Names.h"
#include "util/DateTime.h"

namespace coop {
class KavuLobby;
}

namespace app {

class CoopAreaIndicators;
class CoopPlayerSliderPanel;
class EmotesManager;

// The root of all that a match shows only in co-op (hud/Coop.xml), and the listener of its lobby and its bridge.
// What it shows is `panels`, which is inactive in any other match.
class UiCoopManager final : public Component {
public:
    COMPONENT(UiCoopManager, Component)
    static inline Weak<UiCoopManager> instance;

    void Initialise();  // for every match
    void Step();        // each frame of it
    void Quit();

    void HidePlaceTowersHereContiner();  // ends the hint of the start early
    void ShowAreasWhilePlacing(bool show);
    void PlayerLeftGame(int playerNumber);

    util::Event<> RunOnCoopInitialised;  // once, when the local player has his place in the match
    bool simulationInitailised = false;

    Weak<EmotesManager> emotesManager;
    Weak<CoopPlayerSliderPanel> coopPlayerSliderPanel;
    Weak<CoopAreaIndicators> coopAreaIndicators;

private:
    enum class PopupBackground { LightBlue, DarkBlue, Green };

    void OnWake() override { instance = this; }
    void ListenToLobby(coop::KavuLobby& lobby);
    void ListenToBridge();
    void CashManagersInitialised();
    void ShowLightBluePopup(int culpritPlayerNumber, util::TimeSpan timeRemaining);  // the short pause
    void ShowDarkBluePopup(int culpritPlayerNumber, util::TimeSpan timeRemaining);   // the long one
    void ShowGreenPopup(util::TimeSpan timeRemaining);  // the own connection is being mended
    void ShowSyncingPopup(util::TimeSpan timeRemaining, PopupBackground colour, int culpritPlayerNumber = 0);
    void ShowSyncingTime();
    void HideSyncingPopups();
    void RecievedDisplayMessage(int playerNumber, const std::string& message);
    void CoopOkayCallback();
    void CusorDown();
    void ShowYourAreaOnLoadPopup();
    Routine PlaceTowerHere();
    void HideHint();
    void CelebrateRankUp();

    Weak<Object> panels, messageBoardContainer, syncingPopupContainer;
    Weak<Object> rankUpButton;  // the match cannot wait, so the player says when he has time for his new rank
    std::vector<Weak<Object>> syncingPopupBackgrounds;  // by PopupBackground
    Weak<Image> messageBoardPlayerIcon, syncingPopupPlayerIcon, firstTimePlacePlayerIcon;
    Weak<Label> messageBoardNameTxt, messageBoardTxt, syncingPopupTimerTxt, syncingPopupNameTxt, syncingPopupMessageTxt;
    Weak<Animator> firstTimePlaceMessageContainer;

    std::vector<util::Connection> connections_;
    std::optional<std::string> removedFor_;  // why the player is out of the match, until that is shown
    std::optional<PopupBackground> shownColour_;
    double syncingEndsAt_ = 0;  // real time
    RoutineHandle placeTowersHereRoutine;
    bool showsAreasForPlacing_ = false;
};

}  // namespace app
