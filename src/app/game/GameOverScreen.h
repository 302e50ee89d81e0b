#pragma once

#include "app/Names.h"

namespace widgets {
struct PopupRequest;
}

namespace app {

class CoopDefeatScreen;
class CoopDisconnectDefeatScreen;
class CoopVictoryScreen;
class DefeatScreen;
class RaceVictoryScreen;
class VictoryScreen;

// What the buttons of a result screen lead to. None changes the match by itself.
struct WaysOn {
    Callback onHomeClick, onFreeplayClick, onContinueClick, onRestartClick, onRetryLastRoundClick;
};

// Shows the screen that fits the end of a match. Its children are those screens.
class GameOverScreen final : public Component {
public:
    COMPONENT(GameOverScreen, Component)
    static inline Weak<GameOverScreen> instance;

    void ShowVictory(Text difficulty, const player::LootSet& loot, WaysOn ways);
    void ShowDefeat(int continueCost, int finalRound, WaysOn ways);  // the round from 0
    void ShowCoopDisconnectDefeat(std::string_view reason, Callback onHomeClick);
    void CoopRecieveFreeplayTriggered();

    bool IsCutOff() const;  // shows that the match went on without this player
    bool IsAnyScreenShowing() const;
    void ResetUi();

private:
    void OnWake() override;

    Weak<RaceVictoryScreen> raceVictory;
    Weak<VictoryScreen> victory;
    Weak<DefeatScreen> defeat;
    Weak<CoopVictoryScreen> coopVictory;
    Weak<CoopDefeatScreen> coopDefeat;
    Weak<CoopDisconnectDefeatScreen> coopDisconnectDefeat;
};

// A Question over the map.
PopupRequest MatchQuestion(Text title, Text body, Text ok, Callback confirmed);

// For the result screens.
void StopMatch();
void GoHome(Callback home);
void GoBackIntoPlay(Callback way);
void AskForPayment(int price, PopupRequest question);  // or tells that the player has too little
// An answer that comes when the screen has gone changes nothing: in co-op another player may have chosen first.
template <class Screen>
Callback WhileShown(Screen* screen, void (Screen::*choose)()) {
    return [self = Weak(screen), choose] {
        if (self && self->GetObject().IsActive()) (*self.*choose)();
    };
}

}  // namespace app
