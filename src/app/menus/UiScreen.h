#pragma once

#include "app/game/Forward.h"
#include "widgets/screens/Navigator.h"

namespace app {

struct WayBack;

// On every screen that leads to others: navigation, and the ways to screens that are handed something when they open.
class UiScreen final : public Navigator {
public:
    COMPONENT(UiScreen, Navigator)

    void SetMode(Text mode);
    void SetCoopMode(bool coopMode);
    void SetDifficulty(Text difficulty);
    void SetCoopPlayerCount(int numPlayers);
    void CoopCreateLobby();
    void LoadGameButton();
    void LoadFirstTutorial();

    void CloseAndTransitionToHeroSelect();
    void ReturnFromHeroSelect();  // to the screen that it was opened from
    void CloseAndTransitionToKnowledge();
    // Asks a guest to log in. The screen leads back to `from` (RaceEventScreen::from), or where it did before.
    void CloseAndTransistionToRaceScreen(Text from = nullptr);
    void GoToRaceEvent();                    // asks nobody
    void ShowMainMenuPowersSelect();
    void CloseAndTransitionToPowersSelect(const models::PowerModel* power);  // at that one, if there is one
    void CloseAndTransistionToCreateCoopMatchScreen(WayBack sceneCameFrom);
    void CloseAndTransistionToJoinCoopMatchScreen(WayBack sceneCameFrom);
    void CloseAndTransistionToCollectionEventScreen();

    // True for a player with an account. A guest is asked whether he wants to go to the settings and log in.
    bool RequireLogin();

    // Over a match, whose clock stops when the screen has come, and goes on when it returns.
    static void ShowIngameHeroSelect(Text heroBaseId, TowerHandle selectedHero);
    static void TransitionToPowersSelect(const models::PowerModel* power);
    void ReturnToMatch();

    void HideCommon();
    void ShowHomeCommon();

private:
    void OkLoginToAccess() { CloseAndTransitionTo("SettingsUI"); }
};

}  // namespace app
