/*
 * Loads and shows the best entries of the running race, with the player's own standing in a
 * separate slot. Initialise starts Load, which wraps CheckOnline: server time first, then event
 * and account, then empty rows, then the scores, and the player's rank only if the scores came.
 * Ranks count from zero throughout and become places only when written out. The rank found here is
 * handed on to the prizes screen, together with whether it was asked for at all, so that it need
 * not be fetched twice.
 */
#include "app/live/RaceLeaderboard.h"

#include <fmt/format.h>

#include "app/live/EventRewardsScreen.h"
#include "app/live/RacePanels.h"
#include "app/live/RaceScores.h"
#include "app/live/RaceVictoryScreen.h"
#include "app/menus/UiScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/ServerEvent.h"
#include "services/Api.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

// Values of the slot's "AnimationIndex": the first when the player's standing is filled in, the
// second when the screen is left.
constexpr int kGoldSlotShown = 0, kGoldSlotAway = 1;

}  // namespace

// A row of the board, or the player's own slot below it.
class RacesLeaderboardPlayerPanel final : public Component {
public:
    // The two Initialise overloads match the two uses. The one for a row takes a score entry; the
    // one for the slot takes a standing and must not touch the best time or the plain background,
    // which are optional fields that only a row needs.
    COMPONENT(RacesLeaderboardPlayerPanel, Component)

    void Initialise(const services::ScoreModel& entry, int rank, bool isPlayerPanel) {
        Show(races::Racer::FromMetadata(entry.metadata), rank);
        // Rank alone decides the medal of a row; without a tier the medal is hidden.
        medalReward->ShowTier(races::PodiumTierOfRank(rank));
        bestTimeTxt->SetText(races::TimeTextOfScore(entry.score));
        goldPlayerBackground->SetActive(isPlayerPanel);
        backgroundPanel->SetActive(!isPlayerPanel);
    }

    void Initialise(const services::RankModel& standing, const std::string& name) {
        Show(races::Racer::FromProfile(name, CurrentPlayer().GetRaceMedalData()), standing.rank);
        // Hidden until the routine below has an answer, and it stays hidden if that fails.
        medalReward->SetActive(false);
        StartRoutine(SetPlayerBadgesForCurrentRank());
    }

private:
    void Show(const races::Racer& racer, int rank) {
        // Rank 0 is written as 1. The sum is made in 64 bits, so even the largest int can't
        // overflow.
        rankTxt->SetText(rank + std::int64_t{1});
        nameTxt->SetLiteral(racer.name.empty() ? GetText("RaceUnknownPlayer") : racer.name);
        PopulateMedalData(racer.badges);
    }

    // The badge that he wins if the race ends now.
    Routine SetPlayerBadgesForCurrentRank() {
        // The tier here depends on the rank and on how many take part, so both come from the
        // server. Without an event or account the badge stays hidden, and errors are only logged.
        const auto event = Context().sku.GetActiveEvent(player::ServerEventType::Race);
        const auto account = CurrentPlayer().ZelkAccount;
        if (!event || !account) co_return;
        try {
            const auto standing = co_await account->Scores_GetRank.Call(races::LeaderboardId(event->id));
            if (standing) medalReward->ShowTier(races::TierOfRank(standing->rank, standing->total));
            else util::LogError("PopulateLeaderboardResults Error: Data null");
        } catch (const std::exception& error) {
            util::LogError(fmt::format("PopulateLeaderboardResults PlayerData Error: {}", error.what()));
        }
    }

    // Fills the slots in the order of the list. With three slots and two badges the third slot is
    // hidden; with five badges the last two are left out.
    void PopulateMedalData(const std::vector<races::BadgeCount>& best) {
        for (std::size_t slot = 0; slot < badges.size(); ++slot) {
            if (slot >= best.size()) badges[slot]->SetActive(false);
            else badges[slot]->Show(best[slot].kind, std::to_string(best[slot].count));
        }
    }

    Weak<Label> rankTxt, nameTxt, bestTimeTxt;
    Weak<RaceMedalPanel> medalReward;
    std::vector<Weak<RaceMedalPanel>> badges;
    Weak<Object> goldPlayerBackground, backgroundPanel;
};
DEFINE_COMPONENT(RacesLeaderboardPlayerPanel) {
    FIELDS(rankTxt, nameTxt, medalReward, badges, goldPlayerBackground);
    OPTIONAL_FIELDS(bestTimeTxt, backgroundPanel);  // of a row
}

DEFINE_COMPONENT(RacesLeaderboardUI) {
    FIELDS(banner, rewardsBtn, contentPanel, rowTemplate, loading, notice, noticeTxt, playerGoldPanel);
    ACTION(CloseAndTransitionToRewardUI);
    ACTION(BackClicked);
}

void RacesLeaderboardUI::OpenFrom(Component& screen) {
    screen.GetObject().Require<UiScreen>().CloseAndTransitionTo("EventLeaderboardUI",
                                                                WhenOpen(&RacesLeaderboardUI::Initialise, nullptr));
}

// The slot appears only once a valid rank is known.
void RacesLeaderboardUI::OnWake() { playerGoldPanel->SetActive(false); }

// Over the result screen the way to the prizes is hidden. The banner shows the event known so far,
// and CheckOnline sets it again after the server's time has come in.
void RacesLeaderboardUI::Initialise(Weak<RaceVictoryScreen> over) {
    raceVictoryScreen = over;
    rewardsBtn->SetActive(!raceVictoryScreen);
    banner->Show(Context().sku.GetActiveEvent(player::ServerEventType::Race));
    StartRoutine(Load());
}

// CheckOnline can end early in several places; waiting for it here puts the loading sign and the
// button right after each of them.
Routine RacesLeaderboardUI::Load() {
    rewardsBtn->SetInteractable(false);
    loading->SetActive(true);
    co_await CheckOnline();
    loading->SetActive(false);
    rewardsBtn->SetInteractable(true);
}

Routine RacesLeaderboardUI::CheckOnline() {
    co_await Context().timer.RefreshServerDateTime();
    if (!Context().timer.online) {
        // Started on its own, not awaited: it lasts until the popup is closed, and the loading
        // sign would stay on until then.
        StartRoutine(ShowUnreachable());
        co_return;
    }
    raceEventData = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    banner->Show(raceEventData);
    const Account account = CurrentPlayer().ZelkAccount;
    if (!raceEventData || !account) co_return ShowNotice(raceEventData ? "LoginRequiredBody" : "RaceNoneRunning");
    CreatePanels();

    // Input stays blocked until both requests are done.
    const Frame::InputBlock block;
    const bool hasBoard = co_await PopulateLeaderboardResults(account);
    if (hasBoard) co_await PopulatePlayerDataInPopupSlot(account);
}

// Rows are made hidden and in order, so index 0 is "Place1" and index 99 is "Place100". ShowScores
// relies on this when it uses a rank as an index.
void RacesLeaderboardUI::CreatePanels() {
    for (int place = 1; place <= TOTAL_PANELS; ++place) {
        Object& row = rowTemplate->Instantiate(fmt::format("Place{}", place), *contentPanel);
        row.SetActive(false);
        playerPanels.emplace_back(&row.Require<RacesLeaderboardPlayerPanel>());
    }
}

// Gives false when the request fails, after logging it and starting the notice. The account is
// taken by value so that it lives on through the wait.
Task<bool> RacesLeaderboardUI::PopulateLeaderboardResults(Account account) {
    try {
        const auto scores =
            co_await account->Scores_GetTopX.Call(races::LeaderboardId(raceEventData->id), TOTAL_PANELS);
        ShowScores(scores, account->ID);
        co_return true;
    } catch (const std::exception& error) {
        util::LogError(fmt::format("PopulateLeaderboardResults Error: {}", error.what()));
    }
    StartRoutine(ShowUnreachable());
    co_return false;
}

// The row of an entry that is no time stays hidden, and keeps its place.
void RacesLeaderboardUI::ShowScores(const std::vector<services::ScoreModel>& scores, std::string_view ownID) {
    bool isEmpty = true;
    // Stops at whichever is shorter, rows or scores. Rows beyond the last score stay hidden.
    for (int rank = 0; rank < TOTAL_PANELS && rank < std::ssize(scores); ++rank) {
        const services::ScoreModel& entry = scores[rank];
        if (!races::IsValidScore(entry.score)) continue;
        isEmpty = false;
        playerPanels[rank]->SetActive(true);
        playerPanels[rank]->Initialise(entry, rank, entry.userID == ownID);
    }
    // Also reached when there are entries but none of them is a valid time.
    if (isEmpty) ShowNotice("RaceBoardEmpty");
}

// A failure here shows the popup but leaves the board as it is.
Routine RacesLeaderboardUI::PopulatePlayerDataInPopupSlot(Account account) {
    std::optional<services::RankModel> standing;
    try {
        standing = co_await account->Scores_GetRank.Call(races::LeaderboardId(raceEventData->id));
    } catch (const std::exception& error) {
        util::LogError(fmt::format("PopulateLeaderboardResults PlayerData Error: {}", error.what()));
        PopupScreen::instance->ShowInternetPopup();
    }
    // Set after a failure as well: it says that the rank was asked for, not that it was found. The
    // prizes screen then doesn't ask again.
    playerDataRetrieveAttempted = true;
    // An unranked player leaves both numbers at -1 and the slot hidden.
    if (!standing || !races::IsRanked(*standing)) co_return;
    playerRank = standing->rank;
    totalLeadboardCount = standing->total;
    playerGoldPanel->SetActive(true);
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotShown);
    playerGoldPanel->GetObject().Require<RacesLeaderboardPlayerPanel>().Initialise(*standing, account->DisplayName);
}

// One after the other: the popup would cover half of the notice.
Routine RacesLeaderboardUI::ShowUnreachable() {
    PopupScreen::instance->ShowInternetPopup();
    co_await async::Until([] { return !PopupScreen::instance->IsPopupActive(); });
    ShowNotice("RaceBoardUnreachable");
}

void RacesLeaderboardUI::ShowNotice(std::string_view key) {
    notice->SetActive(true);
    noticeTxt->SetKey(key);
}

void RacesLeaderboardUI::CloseAndTransitionToRewardUI() {
    if (UiScreen::IsBusy()) return;
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotAway);
    // The values are copied into the lambda, which runs on the next screen and so doesn't depend
    // on this one still being there.
    const auto handOver = [rank = playerRank, total = totalLeadboardCount,
                           hasAsked = playerDataRetrieveAttempted](ScreenTransition& screen) {
        auto& prizes = screen.GetObject().Require<EventRewardsScreen>();
        prizes.Initialise(rank, total);
        if (!hasAsked) prizes.StartRoutine(prizes.GetPlayerRanking());
    };
    GetObject().Require<UiScreen>().CloseAndTransitionTo("EventRewardsUI", handOver);
}

void RacesLeaderboardUI::BackClicked() {
    if (UiScreen::IsBusy()) return;
    // Ends a load that is still waiting, so that it can't show notices or popups after the player
    // has left.
    StopAllRoutines();
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotAway);
    if (!raceVictoryScreen) return GetObject().Require<UiScreen>().CloseAndTransistionToRaceScreen();
    GetObject().Require<ScreenTransition>().Close();
    CommonPanel::NoComponentShow();
    // The result screen is still there with its menu switched off, so it is switched on again and
    // not opened anew.
    raceVictoryScreen->wholeMenuObj->SetActive(true);
}

}  // namespace app
