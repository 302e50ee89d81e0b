/*
 * Keeps the player's achievements up to date, tells the platform's services about them and pays
 * out their rewards. Initialise builds the list from the game's data and must come before
 * LoadPlayerData, which fills only the achievements already in the list. From then on events cause
 * each one to be measured anew, and SetPlayerData writes the results into the player's data.
 * Claiming goes through one shared path, which turns the rewards into loot, marks the claims and
 * saves.
 */
#include "app/progression/AchievementManager.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "services/accounts/PlatformLogins.h"
#include "util/Constants.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace app {
namespace {

// One that fails is posted again at the next update.
Task<> PostToGamesService(player::KavuPlayer& player, int id) {
    const services::GooglePlayAchievements service(Context().online);
    // SetCurrentProgress calls this at every update once a goal is reached, so one that was
    // already posted has to end here.
    if (!service.Available() || player.GetAchievementPostedToGooglePlay(id)) co_return;
    try {
        co_await service.PostAchivementComplete(id);
        // Reached only when the post went through. An exception skips this line, and the missing
        // mark is what lets a later update try again.
        player.SetAchievementPostedToGooglePlay(id);
    } catch (const std::runtime_error&) {}
}

services::StoreClient& Store() { return *Context().online.outside.store; }

}  // namespace

int ActiveAchievement::Id() const { return achievementModel->achievementId; }

float ActiveAchievement::Goal() const { return achievementModel->achievementGoal; }

bool ActiveAchievement::Hidden() const { return achievementModel->hidden; }

std::string ActiveAchievement::GetTextOf(std::string_view what) const {
    // For the achievement with ID 7, "Name" gives the key "Achievement 7 Name". The goal goes
    // along as an argument, so that a text can show it.
    return Context().texts.Format(fmt::format("Achievement {} {}", Id(), what), util::ToGrouped(Goal()));
}

player::LootSet ActiveAchievement::GetLootSet() const {
    return player::LootSet::Deserialize(achievementModel->loot.View());
}

double ActiveAchievement::Measured() const {
    return (*measure_)({Context(), Profile(), CurrentPlayer().GetAnalyticsInfo(), Goal()});
}

void ActiveAchievement::SetCurrentProgress(float progress) {
    // Looks at the progress as it came in, before it is cut to the goal below.
    const bool isComplete = progress >= Goal();
    if (isComplete) PostToGamesService(CurrentPlayer(), Id());
    // A claimed achievement is reported even when its measure has since fallen below the goal, so
    // the store still learns of it.
    if (util::Platform::isSteam && (isComplete || claimed)) TriggerInStore();
    // The inner min keeps progress from passing the goal, and the outer max keeps it from falling.
    // With a goal of 100 and progress of 40, a measure of 250 gives 100 and one of 30 leaves 40.
    currentProgress = std::max(currentProgress, std::min(progress, Goal()));
}

void ActiveAchievement::MarkAsClaimed() {
    claimed = true;
    // A claim counts as fully reached, even if the stored progress is lower than the goal.
    currentProgress = Goal();
}

void ActiveAchievement::TriggerInStore() const {
    if (Store().TriggerAchievement(std::to_string(Id())))
        util::LogInformation(fmt::format("Triggering Steam achievement {}", Id()));
    else util::LogError(fmt::format("The achievement {}, ID {}, was not found!", GetName(), Id()));
}

void ActiveAchievement::UpdateExternalStat() const {
    const Text name = achievementModel->steamStatName;
    // Sends the kept progress and not the latest measure, so the stat never goes beyond the goal.
    // Achievements without a stat name have nothing to send.
    if (util::Platform::isSteam && !name.IsNullOrEmpty()) Store().SetStat(name.View(), currentProgress);
}

void AchievementList::Create(const models::AchievementModel& model) {
    const Measure* measure = FindMeasure(model.achievementId);
    // The model is kept by address, so the game's data must outlive the list. Adding may move the
    // elements, so a pointer from Find must not be kept across a call of Create.
    if (measure && !Find(model.achievementId)) achievements.emplace_back(model, *measure);
}

ActiveAchievement* AchievementList::Find(int id) {
    const auto found = std::ranges::find(achievements, id, &ActiveAchievement::Id);
    return found == achievements.end() ? nullptr : &*found;
}

void AchievementPersistence::LoadFromPlayer(player::KavuPlayer& player, AchievementList& list) {
    for (ActiveAchievement& achievement : list.achievements) {
        const float* stored = player.GetAchievementsProgress().Find(achievement.Id());
        // Sets the progress outright, so that a replaced profile can also lower it, and clears the
        // claim. It therefore has to come before MarkAsClaimed.
        achievement.SetProgressFromData(stored ? *stored : 0);
        if (player.GetAchievementClaimed(achievement.Id())) achievement.MarkAsClaimed();
    }
}

void AchievementPersistence::SetPlayerData(player::KavuPlayer& player, const AchievementList& list) {
    for (const ActiveAchievement& achievement : list.achievements) {
        if (achievement.Claimed()) player.SetAchievementClaimed(achievement.Id());
        // Achievements without progress get no entry; LoadFromPlayer reads a missing one as 0.
        if (achievement.CurrentProgress() > 0)
            player.SetAchievementProgress(achievement.Id(), achievement.CurrentProgress());
    }
}

DEFINE_COMPONENT(AchievementManager) { ACTION(DebugOutput); }

void AchievementManager::Initialise(const models::GameModel& model) {
    const bool coopEnabled = Context().sku.Instance()->settings.coopEnabled;
    for (const models::AchievementModel* achievement : model.achievementModels) {
        // Without co-op in the settings its achievements never enter the list, so they are neither
        // measured nor shown as claimable.
        if (coopEnabled || !achievement->isCoop) list.Create(*achievement);
    }
    // The update writes into the player's data but does not save, or every save would lead to
    // another. What it finds goes out with the next save.
    Listen(Context().events.saved, [this] { UpdateWithPlayerData(false); });
    Listen(Context().events.replaced, &AchievementManager::LoadPlayerData);
    Listen(Context().events.getPower, [this](const auto&...) { UpdateWithPlayerData(true); });
    Listen(InGame::instance->OnGameStart, &AchievementManager::OnGameStart);
    Listen(InGame::instance->OnShowVictory, &AchievementManager::OnShowVictory);
}

void AchievementManager::LoadPlayerData() {
    // The stored progress comes first, since loading overwrites what is there; the update then
    // raises it where the profile has more.
    AchievementPersistence::LoadFromPlayer(CurrentPlayer(), list);
    UpdateWithPlayerData(true);
}

void AchievementManager::UpdateWithPlayerData(bool updateExternalStats) {
    // Events can arrive while there is no player or his data is not there yet.
    if (!Context().player || !CurrentPlayer().Data) return;
    for (ActiveAchievement& achievement : list.achievements) {
        achievement.UpdateProgress();
        if (updateExternalStats) achievement.UpdateExternalStat();
    }
    SetPlayerData();
}

void AchievementManager::SetPlayerData() const { AchievementPersistence::SetPlayerData(CurrentPlayer(), list); }

void AchievementManager::UpdateBMAAchievement(std::int64_t damageDealt) {
    ActiveAchievement* achievement = list.Find(AchievementSmallQuorbs);
    if (!achievement) return;
    // Keeps the best result, since a smaller one does not lower the progress. The regular updates
    // measure 0 for this achievement and so leave it alone as well.
    achievement->SetCurrentProgress(static_cast<float>(damageDealt));
    SetPlayerData();
}

bool AchievementManager::HasUnseenAchievement() const {
    return std::ranges::any_of(list.achievements, [](const ActiveAchievement& achievement) {
        return achievement.WasAchieved() && !CurrentPlayer().HasSeenAchievement(achievement.Id());
    });
}

std::optional<player::LootSet> AchievementManager::ClaimAchievementReward(int id) {
    ActiveAchievement* achievement = list.Find(id);
    // An unknown number, an unreached goal and a reward already claimed all get the same answer.
    if (!achievement || !achievement->WasAchieved()) return std::nullopt;
    return Claim({achievement});
}

player::LootSet AchievementManager::ClaimAchievementRewards() {
    std::vector<ActiveAchievement*> achieved;
    for (ActiveAchievement& achievement : list.achievements) {
        if (achievement.WasAchieved()) achieved.push_back(&achievement);
    }
    // With nothing to claim this still runs through and saves, and the loot comes back without any
    // rewards from achievements.
    return Claim(achieved);
}

// All rewards are converted together, so that equal things add up. This comes before the player gets any of them,
// because it leaves out what he owns.
player::LootSet AchievementManager::Claim(const std::vector<ActiveAchievement*>& achieved) {
    player::LootSet loot;
    for (ActiveAchievement* achievement : achieved) {
        AnalyticsManager::instance->UnlockAchievement(achievement->GetName());
        const player::LootSet reward = achievement->GetLootSet();
        loot.insert(loot.end(), reward.begin(), reward.end());
        // From here on WasAchieved is false, so the same reward cannot be claimed again.
        achievement->MarkAsClaimed();
    }
    loot = loot.Convert(Context());
    loot.Apply(Context(), player::LootFrom::achievement);
    // The claims must be in the player's data before Save; otherwise the loot would be stored
    // without them. What is returned is the converted loot, which is what the player really got.
    SetPlayerData();
    CurrentPlayer().Save();
    return loot;
}

void AchievementManager::DebugOutput() {
    for (const ActiveAchievement& achievement : list.achievements) {
        util::LogInformation(fmt::format("{}: {}  ~  Goal = {}, Progress = {}, Claimed = {}", achievement.GetName(),
                                         achievement.GetDescription(), achievement.Goal(),
                                         achievement.CurrentProgress(), achievement.Claimed() ? "True" : "False"));
    }
}

void AchievementManager::OnGameStart() {
    // The bridge is listened to from the start of a match and not in Initialise, which may run
    // when there is no match.
    Listen(Bridge().OnBeforeEndOfRoundCash, &AchievementManager::OnBeforeEndOfRoundCash);
    Listen(Bridge().OnBeforeEndOfRoundLives, &AchievementManager::OnBeforeEndOfRoundLives);
}

// For ending with exactly half of what one began with.
void AchievementManager::OnShowVictory() {
    if (!InGame::Simulation() || !Context().choice.IsAchievementProgressAllowed()) return;
    const auto isHalf = [](double left, float start) {
        // Both sides are cut to whole numbers. A start of 25 gives 12.5 and so 12, which means
        // that 12 lives left of 25 count as half; so would 12.9.
        return util::TruncToInt(left) == util::TruncToInt(start * 0.5f);
    };
    const models::GameModel& model = Bridge().Model();
    // Compares the last amounts the bridge reported before its end-of-round cash and lives, not
    // those shown at victory. Both must be half. The 1 is picked up from the profile at the next
    // update, where AtLeast turns it into progress.
    if (isHalf(beforeEndOfRoundCash, model.cash) && isHalf(beforeEndOfRoundLives, model.startingHealth))
        Profile().snapOfYourFingers = 1;
}

}  // namespace app
