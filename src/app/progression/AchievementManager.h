#pragma once

#include <string>
#include <vector>

#include "app/Names.h"
#include "player/loot/LootSet.h"

namespace models {
class AchievementModel;
}

namespace app {

// A goal and how near the player is to it. Progress is measured from the profile, and only ever rises.
class ActiveAchievement {
public:
    explicit ActiveAchievement(const models::AchievementModel& model) : achievementModel(&model) {}

    int Id() const;
    float Goal() const;
    bool Hidden() const;
    std::string GetName() const { return GetTextOf("Name"); }
    std::string GetDescription() const { return GetTextOf("Description"); }
    player::LootSet GetLootSet() const;

    float CurrentProgress() const { return currentProgress; }
    float CurrentProgressPercent() const { return currentProgress / Goal(); }
    bool Claimed() const { return claimed; }
    bool WasAchieved() const { return currentProgress >= Goal() && !claimed; }

private:
    friend class AchievementManager;
    std::string GetTextOf(std::string_view what) const;

    const models::AchievementModel* achievementModel;
    float currentProgress = 0;
    bool claimed = false;
};

// Has the achievements of the game's data, and brings them up to date with every save. What they have reached goes into
// the profile for the next one, because some measures fall again: a hero's level, a run of days, what has been learnt.
class AchievementManager final : public Component {
public:
    COMPONENT(AchievementManager, Component)
    static inline Weak<AchievementManager> instance;

    void Initialise(const models::GameModel& model);
    void LoadPlayerData();
    void UpdateWithPlayerData();
    void UpdateBMAAchievement(std::int64_t damageDealt);

    const std::vector<ActiveAchievement>& GetAchievements() const { return list; }
    const ActiveAchievement& GetAchievement(int id) { return *Find(id); }
    bool HasUnseenAchievement() const;  // that can be claimed

    // Grants the reward and enters the claim, in one save. Nothing for one that cannot be claimed.
    std::optional<player::LootSet> ClaimAchievementReward(int id);
    player::LootSet ClaimAchievementRewards();  // of all that can be claimed

    void DebugOutput();  // into the log

private:
    void OnWake() override { instance = this; }
    ActiveAchievement* Find(int id);
    void SetProgress(ActiveAchievement& achievement, float progress);
    void SetPlayerData() const;
    Task<> PostToGamesService(int id);

    // The one achievement that watches matches itself.
    void OnGameStart();
    void OnBeforeEndOfRoundCash(double cash) { beforeEndOfRoundCash = cash; }
    void OnBeforeEndOfRoundLives(double lives) { beforeEndOfRoundLives = lives; }
    void OnShowVictory();

    std::vector<ActiveAchievement> list;
    double beforeEndOfRoundCash = 0, beforeEndOfRoundLives = 0;
};

}  // namespace app
