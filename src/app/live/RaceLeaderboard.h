#pragma once

#include <memory>
#include <vector>

#include "app/Names.h"
#include "widgets/screens/HandedScreen.h"

namespace player {
struct ServerEvent;
}
namespace services {
struct ScoreModel;
class ZelkAccount;
}  // namespace services

namespace app {

class RaceBanner;
class RaceVictoryScreen;
class RacesLeaderboardPlayerPanel;

// "EventLeaderboardUI": the hundred best of the running race, and the player's own place below them.
class RacesLeaderboardUI final : public HandedScreen {
public:
    COMPONENT(RacesLeaderboardUI, HandedScreen)

    static void OpenFrom(Component& screen);  // in its place
    // With the result screen that it lies over, if it does. Else it leads back to the race's screen.
    void Initialise(Weak<RaceVictoryScreen> over = nullptr);

private:
    static constexpr int TOTAL_PANELS = 100;
    using Account = std::shared_ptr<services::ZelkAccount>;

    void OnWake() override;
    Routine Load();
    Routine CheckOnline();
    Task<bool> PopulateLeaderboardResults(Account account);
    Routine PopulatePlayerDataInPopupSlot(Account account);
    void CreatePanels();
    void ShowScores(const std::vector<services::ScoreModel>& scores, std::string_view ownID);
    Routine ShowUnreachable();
    void ShowNotice(std::string_view key);

    void CloseAndTransitionToRewardUI();
    void BackClicked();

    Weak<RaceVictoryScreen> raceVictoryScreen;
    std::shared_ptr<const player::ServerEvent> raceEventData;
    int playerRank = -1, totalLeadboardCount = -1;
    std::vector<Weak<RacesLeaderboardPlayerPanel>> playerPanels;  // by rank
    bool playerDataRetrieveAttempted = false;                     // not if the board itself could not be had

    Weak<RaceBanner> banner;
    Weak<Button> rewardsBtn;
    Weak<Object> contentPanel, rowTemplate, loading, notice;
    Weak<Label> noticeTxt;
    Weak<Animator> playerGoldPanel;
};

}  // namespace app
