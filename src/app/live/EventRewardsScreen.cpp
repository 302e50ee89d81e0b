/*
 * Lists the prizes of the running race, one panel for each tier, and marks the tier the player is
 * in. Initialise looks up the race, fills the panels from its reward table and marks the tier if
 * the rank is known. An opener without a rank calls GetPlayerRanking afterwards, which asks the
 * host and marks the tier once the answer is there. If there is no race to show, the screen goes
 * straight back to the leaderboard.
 */
#include "app/live/EventRewardsScreen.h"

#include <fmt/format.h>

#include "app/live/Events.h"
#include "app/live/RaceLeaderboard.h"
#include "app/live/RacePanels.h"
#include "app/live/RaceScores.h"
#include "app/progression/LootPanels.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/Log.h"
#include "widgets/screens/Navigator.h"

namespace app {

// One tier of a race's prizes.
class EventPanel final : public Component {
public:
    COMPONENT(EventPanel, Component)

    // The badge is the panel's own picture.
    void Initialise(player::RaceBadgeType tier, player::LootSet lootSet) {
        // The set is a copy, so taking the badge out does not touch the caller's prize.
        std::erase_if(lootSet, [](const auto& loot) { return loot->KindName() == player::RaceBadgeLoot::kName; });
        lootPanel->Bind(lootSet);
        medal->ShowTier(tier);
    }

    void SetGoldBackgroundActive() {
        goldBackground->SetActive(true);
        glowBackground->SetActive(true);
    }

private:
    Weak<LootPanel> lootPanel;
    Weak<RaceMedalPanel> medal;
    Weak<Object> goldBackground, glowBackground;
};
DEFINE_COMPONENT(EventPanel) { FIELDS(lootPanel, medal, goldBackground, glowBackground); }

DEFINE_COMPONENT(EventRewardsScreen) {
    FIELDS(banner, eventRewardPanels);
    ACTION(CloseAndTransitionToLeaderboard);
}

void EventRewardsScreen::Initialise(int playerRank, int totalLeadboardCount) {
    const auto event = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    // Gives null for a missing event too, so the one test below covers both an absent event and a
    // race that the settings lack.
    const auto race = RaceOf(event.get());
    if (!race) {
        util::LogError(
            "EventRewardScreen Error: Transition sequance, SKU data null, transitioning back to leaderboard.");
        return RacesLeaderboardUI::OpenFrom(*this);
    }
    // Set only after the checks. GetPlayerRanking relies on it being null when no race was found,
    // and then does nothing.
    raceEventData = event;
    banner->Show(event);
    ShowTable(Context().sku.Instance()->gameEvents.races.GetRewardsForRace(race.get()));
    HighlightTier(playerRank, totalLeadboardCount);
}

// Each panel is initialised, with an empty prize if need be, so that its medal still appears. No
// table at all gives empty prizes without a log entry; a table that is too short logs each missing
// tier, such as 4 and 5 for six panels and four rewards.
void EventRewardsScreen::ShowTable(const std::vector<player::RaceReward>* table) {
    for (std::size_t tier = 0; tier < eventRewardPanels.size(); ++tier) {
        player::LootSet prize;
        if (table && tier < table->size()) {
            prize = player::LootSet::Deserialize((*table)[tier].reward);
        } else if (table) {
            util::LogError(
                fmt::format("EventRewardsScreen Error: Populate loot panels, incorrect SKU data - no entry {}", tier));
        }
        eventRewardPanels[tier]->Initialise(player::RaceBadgeType(tier), std::move(prize));
    }
}

void EventRewardsScreen::HighlightTier(int rank, int total) {
    // A rank without a tier marks nothing. The tier's number is the index of its panel, so the
    // panels must be kept in the order of the tiers.
    if (const auto tier = races::TierOfRank(rank, total))
        eventRewardPanels.at(static_cast<int>(*tier))->SetGoldBackgroundActive();
}

Routine EventRewardsScreen::GetPlayerRanking() {
    // Held in a local variable for the whole of the wait, during which the player's account could
    // change.
    const auto account = CurrentPlayer().ZelkAccount;
    if (!raceEventData || !account) co_return;
    try {
        const auto standing = co_await account->Scores_GetRank.Call(races::LeaderboardId(raceEventData->id));
        if (standing && races::IsRanked(*standing)) HighlightTier(standing->rank, standing->total);
        else util::LogError("EventRewardsScreen Error: Data null");
    } catch (const std::exception& error) {
        // A failed request ends here, and the prizes stay on show without a marked tier.
        util::LogError(fmt::format("EventRewardsScreen PlayerData Error: {}", error.what()));
    }
}

void EventRewardsScreen::CloseAndTransitionToLeaderboard() {
    if (!Navigator::IsBusy()) RacesLeaderboardUI::OpenFrom(*this);
}

}  // namespace app
