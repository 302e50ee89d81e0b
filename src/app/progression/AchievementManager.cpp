#include "app/progression/AchievementManager.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/progression/AchievementCatalogue.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "services/accounts/PlatformLogins.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace app {

int ActiveAchievement::Id() const { return achievementModel->achievementId; }

float ActiveAchievement::Goal() const { return achievementModel->achievementGoal; }

bool ActiveAchievement::Hidden() const { return achievementModel->hidden; }

std::string ActiveAchievement::GetTextOf(std::string_view what) const {
    return Context().texts.Format(fmt::format("Achievement {} {}", Id(), what), util::ToGrouped(Goal()));
}

player::LootSet ActiveAchievement::GetLootSet() const {
    return player::LootSet::Deserialize(achievementModel->loot.View());
}

DEFINE_COMPONENT(AchievementManager) { ACTION(DebugOutput); }

void AchievementManager::Initialise(const models::GameModel& model) {
    const bool coopEnabled = Context().sku.Instance()->settings.coopEnabled;
    for (const auto& achievement : model.achievementModels) {
        const int id = achievement->achievementId;
        if ((coopEnabled || !achievement->isCoop) && IsInCatalogue(id) && !Find(id)) list.emplace_back(*achievement);
    }
    Listen(Context().events.saved, &AchievementManager::UpdateWithPlayerData);
    Listen(InGame::instance->OnGameStart, &AchievementManager::OnGameStart);
    Listen(InGame::instance->OnShowVictory, &AchievementManager::OnShowVictory);
}

ActiveAchievement* AchievementManager::Find(int id) {
    const auto found = std::ranges::find(list, id, &ActiveAchievement::Id);
    return found == list.end() ? nullptr : &*found;
}

void AchievementManager::LoadPlayerData() {
    for (ActiveAchievement& achievement : list) {
        const float* stored = CurrentPlayer().GetAchievementsProgress().Find(achievement.Id());
        achievement.claimed = CurrentPlayer().GetAchievementClaimed(achievement.Id());
        achievement.currentProgress = achievement.claimed ? achievement.Goal() : stored ? *stored : 0;
    }
    UpdateWithPlayerData();
}

void AchievementManager::UpdateWithPlayerData() {
    if (!Context().player || !CurrentPlayer().Data) return;
    for (ActiveAchievement& achievement : list)
        SetProgress(achievement,
                    static_cast<float>(MeasureAchievement(achievement.Id(), achievement.Goal(), Context())));
    SetPlayerData();
}

void AchievementManager::SetPlayerData() const {
    for (const ActiveAchievement& achievement : list) {
        if (achievement.currentProgress > 0)
            CurrentPlayer().SetAchievementProgress(achievement.Id(), achievement.currentProgress);
    }
}

void AchievementManager::UpdateBMAAchievement(std::int64_t damageDealt) {
    ActiveAchievement* achievement = Find(AchievementSmallQuorbs);
    if (!achievement) return;
    SetProgress(*achievement, static_cast<float>(damageDealt));
    SetPlayerData();
}

void AchievementManager::SetProgress(ActiveAchievement& achievement, float progress) {
    progress = std::min(progress, achievement.Goal());
    achievement.currentProgress = std::max(achievement.currentProgress, progress);
    if (progress >= achievement.Goal() && !CurrentPlayer().GetAchievementPostedToGooglePlay(achievement.Id()))
        PostToGamesService(achievement.Id());
}

// One that fails is posted again at the next update.
Task<> AchievementManager::PostToGamesService(int id) {
    const services::GooglePlayAchievements service(Context().online);
    if (!service.Available()) co_return;
    try {
        co_await service.PostAchivementComplete(id);
        CurrentPlayer().SetAchievementPostedToGooglePlay(id);
    } catch (const std::runtime_error&) {}
}

bool AchievementManager::HasUnseenAchievement() const {
    return std::ranges::any_of(list, [](const ActiveAchievement& achievement) {
        return achievement.WasAchieved() && !CurrentPlayer().HasSeenAchievement(achievement.Id());
    });
}

std::optional<player::LootSet> AchievementManager::ClaimAchievementReward(int id) {
    ActiveAchievement* achievement = Find(id);
    if (!achievement || !achievement->WasAchieved()) return std::nullopt;
    AnalyticsManager::instance->UnlockAchievement(achievement->GetName());
    player::LootSet loot = achievement->GetLootSet().Convert(Context());
    loot.Apply(Context(), player::LootFrom::achievement);
    achievement->claimed = true;
    CurrentPlayer().SetAchievementClaimed(id);
    CurrentPlayer().Save();
    return loot;
}

player::LootSet AchievementManager::ClaimAchievementRewards() {
    player::LootSet all;
    for (const ActiveAchievement& achievement : list) {
        if (const auto loot = ClaimAchievementReward(achievement.Id()))
            all.insert(all.end(), loot->begin(), loot->end());
    }
    return all;
}

void AchievementManager::DebugOutput() {
    for (const ActiveAchievement& achievement : list) {
        util::LogInformation(fmt::format("{}: {}  ~  Goal = {}, Progress = {}, Claimed = {}", achievement.GetName(),
                                         achievement.GetDescription(), achievement.Goal(), achievement.currentProgress,
                                         achievement.claimed ? "True" : "False"));
    }
}

void AchievementManager::OnGameStart() {
    Listen(Bridge().OnBeforeEndOfRoundCash, &AchievementManager::OnBeforeEndOfRoundCash);
    Listen(Bridge().OnBeforeEndOfRoundLives, &AchievementManager::OnBeforeEndOfRoundLives);
}

// For ending with exactly half of what one began with.
void AchievementManager::OnShowVictory() {
    if (!InGame::Simulation() || !Context().choice.IsAchievementProgressAllowed()) return;
    const auto isHalf = [](double left, float start) {
        return util::TruncToInt(left) == util::TruncToInt(start * 0.5f);
    };
    const models::GameModel& model = Bridge().Model();
    if (isHalf(beforeEndOfRoundCash, model.cash) && isHalf(beforeEndOfRoundLives, model.startingHealth))
        Profile().snapOfYourFingers = 1;
}

}  // namespace app
