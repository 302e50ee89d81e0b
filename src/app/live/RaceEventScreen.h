#pragma once

#include <memory>

#include "app/live/ChallengeView.h"
#include "util/DateTime.h"
#include "widgets/screens/HandedScreen.h"

namespace player {
struct Race;
struct ServerEvent;
}  // namespace player

namespace app {

// "RaceEventUI": the running race, and the way into it. The first entry is free; another costs acorns until the race's
// waiting time has passed.
class RaceEventScreen final : public HandedScreen {
public:
    COMPONENT(RaceEventScreen, HandedScreen)
    static inline Text from = "MainMenu";  // or "GameEventsScreen": where it leads back to

    void Open(Challenge odcm = nullptr);  // a challenge to run in place of the race's own

private:
    void Update() override;
    void ShowSuccessor();
    void UpdateRaceEntryUI();
    void ShowWaitForFreeEntry();
    Routine StartRace();

    void BackClicked();
    void CloseMenu();
    void Play();
    void GoToLeaderboard();

    std::shared_ptr<const player::ServerEvent> raceEvent;
    std::shared_ptr<const player::Race> race;
    Challenge dcm;
    int raceEntryCost = 0;
    util::DateTime nextFreeTicketTime;

    Weak<ChallengeView> view;
    Weak<Label> date, timeRemaining, trophiesTxt, playBtnEntryCostTxt, freeEntryTimeTxt;
    Weak<Button> playBtn, leaderboardBtn;
    Weak<Object> sheet, unknownRace, playBtnLockObj, playBtnEntryCostObj, freeEntryObj;
};

}  // namespace app
