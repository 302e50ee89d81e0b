/*
 * Fills the home screen's icon container each time the panel is enabled, once the server's time
 * has been asked for and the player's rank is high enough. The race icon is taken away again as
 * soon as its event ends, while the collection icon stays until the panel is next enabled. The two
 * open methods are the actions that lead from here to the event screens.
 */
#include "app/live/CollectionEventUI.h"
#include "app/live/RaceEventScreen.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/events/ServerEvent.h"
#include "player/profile/ProfileModel.h"
#include "util/Constants.h"

namespace app {
namespace {

using player::ServerEventType;

// On the home screen: an icon for the race and one for the collection, while the server says that they run.
class MainMenuEventPanel final : public Component {
public:
    COMPONENT(MainMenuEventPanel, Component)

    void OpenRaceEventScreen() { MainMenu::instance->HomeUiScreen().CloseAndTransistionToRaceScreen("MainMenu"); }

    void OpenCollectionEventScreen() {
        if (UiScreen::IsBusy()) return;
        CollectionEventUI::from = "MainMenu";
        MainMenu::instance->HomeUiScreen().CloseAndTransistionToCollectionEventScreen();
    }

private:
    // Clearing the event along with the icons keeps Update from touching a race icon that is gone.
    // The player is checked first because the rank is read from the profile.
    void OnEnable() override {
        iconContainer->DestroyChildren();
        raceEvent = nullptr;
        if (Context().player && !CheckRankLocked()) StartRoutine(CheckOnlineThenPopulatePanel());
    }

    void Update() override {
        if (!raceEvent || Context().time.GetCurrentTime(false) <= raceEvent->endDate) return;
        raceObj->Destroy();
        // Makes the removal happen once, not in each later frame.
        raceEvent = nullptr;
    }

    static bool CheckRankLocked() { return Profile().rank < util::Constants::dailyChallengeUnlockRank; }

    Routine CheckOnlineThenPopulatePanel() {
        // The task is polled, not awaited, so at least one frame passes and an error in it isn't
        // thrown here. The online flag alone decides what follows.
        const Task<> refresh = Context().timer.RefreshServerDateTime();
        do co_await async::NextFrame();
        while (refresh.IsPending());
        if (Context().timer.online) PopulatePanel();
    }

    void PopulatePanel() {
        raceEvent = Context().sku.GetActiveEvent(ServerEventType::Race);
        if (raceEvent) raceObj = &raceIcon->Instantiate("Race", *iconContainer);

        if (!Context().sku.GetActiveEvent(ServerEventType::Collect)) return;
        // It may have begun while the menu was open; the crates of the one before come first.
        if (!Context().collection.ActiveEvent() && !Context().collection.HasPendingRewards())
            Context().collection.Initialise();
        // The theme serves as an index. A negative one turns into a huge unsigned number and so
        // fails the range check like one that is too large.
        const auto theme = static_cast<std::size_t>(Context().collection.Theme());
        if (theme < collectionIcons.size()) collectionIcons[theme]->Instantiate("Collection", *iconContainer);
    }

    Weak<Object> iconContainer, raceIcon, raceObj;
    std::vector<Weak<Object>> collectionIcons;  // by theme
    player::RemoteSettings::Event raceEvent;
};
DEFINE_COMPONENT(MainMenuEventPanel) {
    FIELDS(iconContainer, raceIcon, collectionIcons);
    ACTION(OpenRaceEventScreen);
    ACTION(OpenCollectionEventScreen);
}

}  // namespace
}  // namespace app
