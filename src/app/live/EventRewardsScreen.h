#pragma once

#include <memory>
#include <vector>

#include "app/Names.h"
#include "widgets/screens/HandedScreen.h"

namespace player {
struct RaceReward;
struct ServerEvent;
}  // namespace player

namespace app {

class EventPanel;
class RaceBanner;

// "EventRewardsUI": what each tier of the running race wins, with the player's present one in gold.
class EventRewardsScreen final : public HandedScreen {
public:
    COMPONENT(EventRewardsScreen, HandedScreen)

    void Initialise(int playerRank, int totalLeadboardCount);  // the rank counts from 0; both are -1 when unknown
    Routine GetPlayerRanking();                                // after that, for an opener who could not ask the host

private:
    void ShowTable(const std::vector<player::RaceReward>* table);
    void HighlightTier(int rank, int total);
    void CloseAndTransitionToLeaderboard();

    std::shared_ptr<const player::ServerEvent> raceEventData;
    Weak<RaceBanner> banner;
    std::vector<Weak<EventPanel>> eventRewardPanels;  // best tier first
};

}  // namespace app
