#pragma once

#include "app/game/Forward.h"
#include "widgets/screens/Navigator.h"

namespace app {

struct WayBack;

// On every screen that leads to others. Navigator opens a screen by its name; the methods here open those that must
// also be told something.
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
    void GoToRaceEvent();  // also for guests
    void ShowMainMenuPowersSelect();
    void CloseAndTransitionToPowersSelect(const models::PowerModel* power);  // and shows that power, if it is not null
    void CloseAndTransistionToCreateCoopMatchScreen(WayBack sceneCameFrom);
    void CloseAndTransistionToJoinCoopMatchScreen(WayBack sceneCameFrom);
    void CloseAndTransistionToCollectionEventScreen();

    // True for a player with an account. A guest is asked whether he wants to go to the settings and log in.
    bool RequireLogin();

    // These open a screen over a match. Its clock stops once the screen is there, and goes on after ReturnToMatch.
    static void ShowIngameHeroSelect(Text heroBaseId, TowerHandle selectedHero);
    static void TransitionToPowersSelect(const models::PowerModel* power);
    void ReturnToMatch();

    void HideCommon();
    void ShowHomeCommon();

private:
    void OkLoginToAccess() { CloseAndTransitionTo("SettingsUI"); }
};

}  // namespace app
