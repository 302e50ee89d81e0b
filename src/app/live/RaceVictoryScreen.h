#pragma once

#include <memory>
#include <optional>

#include "app/game/GameOverScreen.h"
#include "engine/draw/Color.h"

namespace player {
struct ServerEvent;
}

namespace app {

class LootPanel;

// For the screens at the end of a race, won or lost. Outside a race, and once its event is over, there is no price and
// no other go.
std::optional<int> PriceOfAnotherRace();
void RaceAgain(int price, Callback restart);

// As soon as it is won, so that the save that has the win has its time too.
void RecordRaceTime();
// A best time that the host has not taken yet, as when it was away, or the game was killed.
Task<> SendWaitingRaceTime();

// The end of a race that was won.
class RaceVictoryScreen final : public Component {
public:
    COMPONENT(RaceVictoryScreen, Component)

    void Show(const player::LootSet& loot, WaysOn ways);

    Weak<Object> wholeMenuObj;  // hidden while the leaderboard is open

private:
    void Update() override;
    float ShowTimes();

    Routine CheckAndSubmit(float bestScore);
    Routine SubmitScores(float bestScore);
    void OfferToTryAgain(float bestScore);
    void RetrySubmitScores(float bestScore);
    void CancelSubmitScores() { interactableSubmit = true; }

    void HomeClicked();
    void RetryForMMClicked();
    void StartNewGame() { StartRoutine(CheckOnlineThenStartNewGame()); }
    Routine CheckOnlineThenStartNewGame();
    void CancelStartNewGame() { interactableRestart = true; }
    void LeaderboardClicked();

    WaysOn ways_;
    std::shared_ptr<const player::ServerEvent> raceEvent;
    int retryMMCost = 0;
    bool hasPassedCheck = false;      // the account and the time are no cheat's
    bool interactableSubmit = true;   // false while the score is on its way
    bool interactableRestart = true;  // false while the player is asked to pay

    Weak<Label> raceTimeTxt, bestTimeTxt;
    engine::Color bestTimeColor, worseTimeColor;
    Weak<Object> raceTimeObj, bestTimeObj, worseTimeObj, rewardsObj;
    Weak<LootPanel> lootPanel;
    Weak<Button> retryForMMBtn, homeBtn;
};

}  // namespace app
