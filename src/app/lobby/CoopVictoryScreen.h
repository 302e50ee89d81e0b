#pragma once

#include <optional>
#include <vector>

#include "app/game/GameOverScreen.h"
#include "app/lobby/CalloutManager.h"

namespace app {

class CalloutUiData;
class CoopPlayerPanelFreeplay;
class CoopPlayerStatsPanel;
class LootPanel;

// Two pages: each player's figures and award, then the team with the ways home and into free play.
class CoopVictoryScreen final : public Component {
public:
    COMPONENT(CoopVictoryScreen, Component)

    void Show(const player::LootSet& loot, WaysOn ways);
    void FreeplayStart();  // another player has chosen it

private:
    void FillPanels();
    void ShowPage(bool isFreeplayPage);
    void OnNextClicked() { ShowPage(true); }
    void HomeClick();
    void FreeplayClick();

    WaysOn ways_;
    std::optional<CalloutManager> calloutManager;
    Weak<Object> statsObj, freeplayObj;
    Weak<LootPanel> lootPanel;
    std::vector<Weak<CoopPlayerStatsPanel>> playersStats;                // by player
    std::vector<Weak<CoopPlayerPanelFreeplay>> playersFreeplayLoadings;  // the same
    std::vector<Weak<CalloutUiData>> coopCalloutUiData;
};

}  // namespace app
