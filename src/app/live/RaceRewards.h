#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "app/Names.h"

namespace player {
struct ServerEvent;
}

namespace app {

// Beside the MainMenu: hands out the prizes of the races that the player finished and that have ended, one after the
// other. A race stays in the profile until the save that has its prize, so whatever cuts this short only puts it off.
// Only the host on which he raced can say that there is none. An account belongs to one host, so its id tells.
class RaceRewards final : public Component {
public:
    COMPONENT(RaceRewards, Component)
    void CheckForCompletedRaceRewards();
    static void RememberRacer(Text raceEventID);  // the present account, as he finishes that race

private:
    using RaceEvent = std::shared_ptr<const player::ServerEvent>;

    Routine LoadNextLeaderboard();  // and so on, to the last
    Routine LoadLeaderboardPrizes(RaceEvent event);
    Routine ShowRewardsScreen(Text raceEventID, std::optional<std::string> rewardStr);

    std::deque<RaceEvent> completedRaces;  // the first is being settled
    RoutineHandle chain_;
};

}  // namespace app
