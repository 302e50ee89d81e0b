#include "app/live/RaceLeaderboard.h"

#include <fmt/format.h>

#include "app/live/Events.h"
#include "app/live/RaceScores.h"
#include "app/live/RaceVictoryScreen.h"
#include "app/menus/UiScreen.h"
#include "app/progression/LootPanels.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

using player::RaceBadgeType;

constexpr int kGoldSlotShown = 0, kGoldSlotAway = 1;

std::string TierText(RaceBadgeType tier) {
    constexpr const char* kPlaces[] = {"Rank1st", "Rank2nd", "Rank3rd"};
    const int percent = races::PercentOfTier(tier);
    return percent > 0 ? Context().texts.Format("RewardsTopPercent", percent)
                       : GetText(kPlaces[static_cast<int>(tier)]);
}

}  // namespace

DEFINE_COMPONENT(RaceBanner) { FIELDS(picture, title, eventTimerCountdownTxt, eventTimerObj); }

void RaceBanner::Show(std::shared_ptr<const player::ServerEvent> event) {
    raceEventData = std::move(event);
    Update();
    if (!raceEventData) return;
    title->SetLiteral(player::TranslatedEventName(Context().texts, raceEventData->name));
    const auto race = RaceOf(raceEventData.get());
    const Sprite* sprite = race ? engine::Stage::Current().GetAssets()->FindSprite(race->newsPanelImage) : nullptr;
    if (sprite) picture->SetSprite(sprite);
}

void RaceBanner::Update() {
    const util::TimeSpan left =
        raceEventData ? raceEventData->endDate - Context().timer.CurrentOnlineTime() : util::TimeSpan{-1};
    eventTimerObj->SetActive(left.ticks >= 0);
    if (left.ticks >= 0) eventTimerCountdownTxt->SetText(Context().texts.ToEventTimeRemainingDisplay(left, true));
}

// A badge with a word or a number.
class RaceMedalPanel final : public Component {
public:
    COMPONENT(RaceMedalPanel, Component)

    void Show(RaceBadgeType kind, std::string_view caption) {
        SetActive(true);
        icon->SetSprite(LootScreen::instance->GetIcon(player::RaceBadgeLoot(kind, 1)));
        text->SetText(caption);
    }

private:
    Weak<Image> icon;
    Weak<Label> text;
};
DEFINE_COMPONENT(RaceMedalPanel) { FIELDS(icon, text); }

// A row of the board, or the player's own slot below it.
class RacesLeaderboardPlayerPanel final : public Component {
public:
    COMPONENT(RacesLeaderboardPlayerPanel, Component)

    void Initialise(const services::ScoreModel& entry, int rank, bool isPlayerPanel) {
        const bool isOnPodium = rank < 3;
        Show(races::Racer::FromMetadata(entry.metadata), rank,
             isOnPodium ? std::optional(RaceBadgeType(rank)) : std::nullopt);
        bestTimeTxt->SetText(races::TimeTextOfScore(entry.score));
        goldPlayerBackground->SetActive(isPlayerPanel);
        backgroundPanel->SetActive(!isPlayerPanel);
    }

    void Initialise(const services::RankModel& standing, const std::string& name) {
        Show(races::Racer::FromProfile(name, CurrentPlayer().GetRaceMedalData()), standing.rank,
             races::TierOfRank(standing.rank, standing.total));
    }

private:
    void Show(const races::Racer& racer, int rank, std::optional<RaceBadgeType> tier) {
        rankTxt->SetText(std::to_string(rank + std::int64_t{1}));
        nameTxt->SetLiteral(racer.name.empty() ? GetText("RaceUnknownPlayer") : racer.name);
        if (tier) medalReward->Show(*tier, TierText(*tier));
        else medalReward->SetActive(false);
        PopulateMedalData(racer.badges);
    }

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

// One tier of a race's prizes.
class EventPanel final : public Component {
public:
    COMPONENT(EventPanel, Component)

    // The badge is the panel's own picture.
    void Initialise(RaceBadgeType tier, player::LootSet lootSet) {
        std::erase_if(lootSet, [](const auto& loot) { return loot->KindName() == player::RaceBadgeLoot::kName; });
        lootPanel->Bind(lootSet);
        medal->Show(tier, TierText(tier));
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

// "EventRewardsUI": what each tier of the running race wins, with the player's present one in gold.
class EventRewardsScreen final : public Component {
public:
    COMPONENT(EventRewardsScreen, Component)

    // The rank counts from 0. Both are -1 when unknown.
    void Initialise(int playerRank, int totalLeadboardCount) {
        const auto event = Context().sku.GetActiveEvent(player::ServerEventType::Race);
        const auto race = RaceOf(event.get());
        if (!race) {
            util::LogError(
                "EventRewardScreen Error: Transition sequance, SKU data null, transitioning back to leaderboard.");
            return RacesLeaderboardUI::OpenFrom(*this);
        }
        banner->Show(event);
        ShowTable(Context().sku.Instance()->gameEvents.races.GetRewardsForRace(race.get()));
        if (const auto tier = races::TierOfRank(playerRank, totalLeadboardCount))
            eventRewardPanels.at(static_cast<int>(*tier))->SetGoldBackgroundActive();
    }

private:
    void ShowTable(const std::vector<player::RaceReward>* table) {
        for (std::size_t tier = 0; tier < eventRewardPanels.size(); ++tier) {
            const bool isListed = table && tier < table->size();
            if (table && !isListed)
                util::LogError(fmt::format(
                    "EventRewardsScreen Error: Populate loot panels, incorrect SKU data - no entry {}", tier));
            eventRewardPanels[tier]->Initialise(RaceBadgeType(tier),
                                                player::LootSet::Deserialize(isListed ? (*table)[tier].reward : ""));
        }
    }
    void CloseAndTransitionToLeaderboard() {
        if (!Navigator::IsBusy()) RacesLeaderboardUI::OpenFrom(*this);
    }

    Weak<RaceBanner> banner;
    std::vector<Weak<EventPanel>> eventRewardPanels;  // best tier first
};
DEFINE_COMPONENT(EventRewardsScreen) {
    FIELDS(banner, eventRewardPanels);
    ACTION(CloseAndTransitionToLeaderboard);
}

DEFINE_COMPONENT(RacesLeaderboardUI) {
    FIELDS(banner, rewardsBtn, contentPanel, rowTemplate, loading, notice, noticeTxt, playerGoldPanel);
    ACTION(CloseAndTransitionToRewardUI);
    ACTION(BackClicked);
}

void RacesLeaderboardUI::OpenFrom(Component& screen) {
    screen.GetObject().Require<UiScreen>().CloseAndTransitionTo("EventLeaderboardUI", [](ScreenTransition& board) {
        board.GetObject().Require<RacesLeaderboardUI>().Initialise();
    });
}

void RacesLeaderboardUI::OnWake() { playerGoldPanel->SetActive(false); }

void RacesLeaderboardUI::Initialise(Weak<RaceVictoryScreen> over) {
    raceVictoryScreen = over;
    rewardsBtn->SetActive(!raceVictoryScreen);
    banner->Show(Context().sku.GetActiveEvent(player::ServerEventType::Race));
    StartRoutine(Load());
}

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
        ShowNotice("RaceBoardUnreachable");
        co_return PopupScreen::instance->ShowInternetPopup();
    }
    raceEventData = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    banner->Show(raceEventData);
    const Account account = CurrentPlayer().ZelkAccount;
    if (!raceEventData || !account) co_return ShowNotice(raceEventData ? "LoginRequiredBody" : "RaceNoneRunning");

    const Frame::InputBlock block;
    const bool hasBoard = co_await PopulateLeaderboardResults(account);
    if (hasBoard) co_await PopulatePlayerDataInPopupSlot(account);
}

Task<bool> RacesLeaderboardUI::PopulateLeaderboardResults(Account account) {
    try {
        const auto scores =
            co_await account->Scores_GetTopX.Call(races::LeaderboardId(raceEventData->id), TOTAL_PANELS);
        AddRows(scores, account->ID);
        co_return true;
    } catch (const std::exception& error) {
        util::LogError(fmt::format("PopulateLeaderboardResults Error: {}", error.what()));
    }
    ShowNotice("RaceBoardUnreachable");
    PopupScreen::instance->ShowInternetPopup();
    co_return false;
}

// An entry that is no time has no row, but keeps its place.
void RacesLeaderboardUI::AddRows(const std::vector<services::ScoreModel>& scores, std::string_view ownID) {
    for (int rank = 0; rank < TOTAL_PANELS && rank < std::ssize(scores); ++rank) {
        const services::ScoreModel& entry = scores[rank];
        if (!races::IsValidScore(entry.score)) continue;
        rowTemplate->Instantiate(fmt::format("Place{}", rank + 1), *contentPanel)
            .Require<RacesLeaderboardPlayerPanel>()
            .Initialise(entry, rank, entry.userID == ownID);
    }
    if (contentPanel->Children().empty()) ShowNotice("RaceBoardEmpty");
}

Routine RacesLeaderboardUI::PopulatePlayerDataInPopupSlot(Account account) {
    std::optional<services::RankModel> standing;
    try {
        standing = co_await account->Scores_GetRank.Call(races::LeaderboardId(raceEventData->id));
    } catch (const std::exception& error) {
        util::LogError(fmt::format("PopulateLeaderboardResults PlayerData Error: {}", error.what()));
        PopupScreen::instance->ShowInternetPopup();
    }
    if (!standing || standing->rank < 0 || standing->score < 1) co_return;
    playerRank = standing->rank;
    totalLeadboardCount = standing->total;
    playerGoldPanel->SetActive(true);
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotShown);
    playerGoldPanel->GetObject().Require<RacesLeaderboardPlayerPanel>().Initialise(*standing, account->DisplayName);
}

void RacesLeaderboardUI::ShowNotice(std::string_view key) {
    notice->SetActive(true);
    noticeTxt->SetKey(key);
}

void RacesLeaderboardUI::CloseAndTransitionToRewardUI() {
    if (Navigator::IsBusy()) return;
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotAway);
    GetObject().Require<UiScreen>().CloseAndTransitionTo(
        "EventRewardsUI", [rank = playerRank, total = totalLeadboardCount](ScreenTransition& screen) {
            screen.GetObject().Require<EventRewardsScreen>().Initialise(rank, total);
        });
}

void RacesLeaderboardUI::BackClicked() {
    if (Navigator::IsBusy()) return;
    StopAllRoutines();
    playerGoldPanel->SetInteger("AnimationIndex", kGoldSlotAway);
    if (!raceVictoryScreen) return GetObject().Require<UiScreen>().CloseAndTransistionToRaceScreen();
    GetObject().Require<ScreenTransition>().Close();
    CommonPanel::NoComponentShow();
    raceVictoryScreen->wholeMenuObj->SetActive(true);
}

}  // namespace app
