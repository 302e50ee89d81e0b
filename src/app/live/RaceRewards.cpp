/*
 * Works off a queue of ended races and pays the player's prize for each, one at a time.
 * CheckForCompletedRaceRewards fills the queue with ended events that the profile lists as
 * completed and starts one chain of coroutines, which asks the host for the standing, announces
 * the place, then applies, saves and shows the loot. A race leaves the queue after its turn
 * however that went, but leaves the profile just when its prize is settled or ruled out, so a
 * later check queues again what failed. RememberRacer has to run as a race is finished, because
 * MayRuleOutPrize relies on its note.
 */
#include "app/live/RaceRewards.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/live/RaceScores.h"
#include "app/live/RaceVictoryScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LevelUpScreen.h"
#include "app/progression/RewardsScreen.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

// Polled until it holds, so that the popup with the place does not open on top of another popup,
// the rewards, a launch or a level-up that is due.
bool MayAnnouncePlacing() {
    return !PopupScreen::instance->IsPopupActive() && !RewardsScreen::showingRewards() &&
           !UI::instance->IsLaunching() && !LevelUpScreen::IsDue();
}

// The endings of "1st" and "2nd" are English; other languages put their own words around the bare number.
std::string PlaceText(int place) {
    const bool isEnglish = Context().texts.language == player::LocalizationManager::kEnglish;
    return isEnglish ? util::ToRacePosition(place) : std::to_string(place);
}

// False if another popup has taken its place.
Task<bool> AnnouncePlacing(const services::RankModel& standing) {
    // Stays pending until one of the two callbacks resolves it. This is a plain function and no
    // coroutine, so the reference to the standing is read in full before it returns.
    const auto seen = Task<bool>::Pending();
    PopupScreen::instance->ShowPopup(
        {.title = GetText("RaceEventEnded"),
         .body = Context().texts.Format("RaceFinishedPlaceAndTime", PlaceText(standing.rank + 1),
                                        races::TimeTextOfScore(standing.score)),
         .okString = GetText("OK"),
         .okCallback = Callback([seen] { Task<bool>(seen).Resolve(true); }),
         .background = BackGround::Clear,
         .abandonedCallback = Callback([seen] { Task<bool>(seen).Resolve(false); })});
    return seen;
}

constexpr const char* kGuest = "guest";  // who has no score anywhere

std::string RacerKey(Text raceEventID) { return fmt::format("racer of {}", raceEventID.View()); }

// False if it is settled already.
bool StrikeOffRace(Text raceEventID) {
    Context().preferences.DeleteKey(RacerKey(raceEventID));
    return std::erase(Profile().completedRaceEventIds, raceEventID) > 0;
}

// False if the player raced on another machine, or before racers were remembered: then nothing is known, and the race
// waits.
bool MayRuleOutPrize(const services::ZelkAccount& account, Text raceEventID) {
    // If the race was noted under one account and another is signed in now, the missing standing
    // of the second proves nothing, so the answer is false.
    const std::string racer = Context().preferences.GetString(RacerKey(raceEventID));
    return racer == account.ID || racer == kGuest;
}

void DoRaceRewardAnalytics(const player::LootSet& lootSet, Text raceEventID) {
    if (const auto badge = lootSet.FindLootByType<player::RaceBadgeLoot>())
        AnalyticsManager::instance->EarntBadge(raceEventID, badge->badgeType);
    if (const auto trophies = lootSet.FindLootByType<player::TrophyLoot>())
        AnalyticsManager::instance->EarntTrophies(raceEventID, trophies->GetQuantity());
}

}  // namespace

DEFINE_COMPONENT(RaceRewards) {}

// If he races again as a guest, the score of his account still stands.
void RaceRewards::RememberRacer(Text raceEventID) {
    const auto& account = CurrentPlayer().ZelkAccount;
    const std::string key = RacerKey(raceEventID);
    // An account's id replaces whatever was noted, a guest's note too, whereas the guest's note is
    // written only where there is none.
    if (account) Context().preferences.SetString(key, account->ID);
    else if (Context().preferences.GetString(key).empty()) Context().preferences.SetString(key, kGuest);
}

void RaceRewards::CheckForCompletedRaceRewards() {
    if (!CurrentPlayer().ZelkAccount) return;
    // Not awaited: a late time is sent alongside, and its failure must not hold up the prizes.
    SendWaitingRaceTime().IgnoreErrors();
    for (const RaceEvent& event : Context().sku.GetEndedEvents(player::ServerEventType::Race, RaceGraceTime())) {
        // The race being settled stays at the front of the queue until its turn is over, so a
        // check made meanwhile finds it here and does not queue it twice.
        const bool isWaiting = std::ranges::count(completedRaces, event->id, &player::ServerEvent::id);
        if (!isWaiting && Profile().HasCompletedRace(event->id)) completedRaces.push_back(event);
    }
    // A chain that is still running reaches the races just added by itself, as it goes on until
    // the queue is empty.
    if (!completedRaces.empty() && !chain_.IsRunning()) chain_ = StartRoutine(LoadNextLeaderboard());
}

Routine RaceRewards::LoadNextLeaderboard() {
    // This last save also covers races that were struck off without a prize, for which
    // ShowRewardsScreen or LoadLeaderboardPrizes saved nothing.
    if (completedRaces.empty()) co_return SaveAndSync();
    co_await LoadLeaderboardPrizes(completedRaces.front());
    completedRaces.pop_front();
    co_await LoadNextLeaderboard();
}

Routine RaceRewards::LoadLeaderboardPrizes(RaceEvent event) {
    const auto settings = Context().sku.Instance();
    const auto race = RaceOf(event.get());
    const auto* table = settings->gameEvents.races.GetRewardsForRace(race.get());
    if (!race) util::LogError("LoadLeaderboardPrizes Error: No SKU race to match event id!");
    if (!table) co_return util::LogError("LoadLeaderboardPrizes Error: No SKU rewards!");

    // A copy, so that after the wait for the host MayRuleOutPrize still judges the account that
    // was asked, whoever is signed in by then.
    const auto account = CurrentPlayer().ZelkAccount;
    if (!account) co_return;
    std::optional<services::RankModel> standing;
    try {
        standing = co_await account->Scores_GetRank.Call(races::LeaderboardId(event->id));
    } catch (const services::HttpError& error) {
        co_return util::LogError(fmt::format("LoadLeaderboardPrizes PlayerData Http Error: {}", error.what()));
    } catch (const std::exception& error) {
        co_return util::LogError(fmt::format("LoadLeaderboardPrizes PlayerData Error: {}", error.what()));
    }
    if (!standing) util::LogError("LoadLeaderboardPrizes Error: Data null");
    // No answer and a negative rank both mean no standing. The race is struck off only if this
    // account, or a guest, is known to have run it; otherwise it stays in the profile.
    if (!standing || standing->rank < 0) {
        if (MayRuleOutPrize(*account, event->id)) StrikeOffRace(event->id);
        co_return;
    }

    co_await async::Until([] { return MayAnnouncePlacing(); });
    const bool wasSeen = co_await AnnouncePlacing(*standing);
    // Nothing has been struck off or applied yet, so a popup that was pushed aside leaves the
    // prize for a later check.
    if (!wasSeen) co_return;
    // The rank counts from 0: rank 12 of 200 gives the share 0.06, while the position handed over
    // beside it is 13.
    const float share = static_cast<float>(standing->rank) / static_cast<float>(standing->total);
    co_await ShowRewardsScreen(event->id, player::Races::GetRewardForRacePosition(*table, standing->rank + 1, share));
}

Routine RaceRewards::ShowRewardsScreen(Text raceEventID, std::optional<std::string> rewardStr) {
    // Striking off comes first and doubles as the guard against paying twice: if the race is no
    // longer in the profile, nothing is applied.
    if (!StrikeOffRace(raceEventID) || !rewardStr) co_return;
    const player::LootSet loot = player::LootSet::Deserialize(*rewardStr).Convert(Context());
    if (loot.empty()) co_return;
    loot.Apply(Context(), player::LootFrom::race);
    // There is no wait between striking off and this save, so the profile is stored with the race
    // gone and the loot added together.
    SaveAndSync();
    RewardsScreen::Show(loot);
    DoRaceRewardAnalytics(loot, raceEventID);
    // Holds the chain here until the player has closed the rewards, before the next race has its
    // turn.
    co_await async::Until([] { return !RewardsScreen::showingRewards(); });
}

}  // namespace app
