#pragma once

#include <memory>

#include "app/Names.h"
#include "util/DateTime.h"

namespace player {
struct Race;
struct ServerEvent;
}  // namespace player

namespace app {

class ChallengeView;

// "RaceEventUI": the running race, which it finds by itself, and the way into it. The first entry is free; another
// costs acorns until the race's waiting time has passed.
class RaceEventScreen final : public Component {
public:
    COMPONENT(RaceEventScreen, Component)
    static inline Text from = "MainMenu";  // or "GameEventsScreen": where it leads back to

private:
    void OnStart() override { Open(); }
    void Update() override;
    void Open();
    void UpdateRaceEntryUI();
    void ShowWaitForFreeEntry();
    Routine StartRace();

    void BackClicked();
    void CloseMenu();
    void Play();
    void GoToLeaderboard();

    std::shared_ptr<const player::ServerEvent> raceEvent;
    std::shared_ptr<const player::Race> race;
    int raceEntryCost = 0;
    util::DateTime nextFreeTicketTime;

    Weak<ChallengeView> challenge;
    Weak<Label> date, timeRemaining, trophiesTxt, playBtnEntryCostTxt, freeEntryTimeTxt;
    Weak<Button> playBtn, leaderboardBtn;
    Weak<Object> sheet, unknownRace, playBtnLockObj, playBtnEntryCostObj, freeEntryObj;
};

}  // namespace app
