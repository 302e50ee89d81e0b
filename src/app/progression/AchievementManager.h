#pragma once

#include <string>
#include <vector>

#include "app/Names.h"
#include "app/progression/AchievementCatalogue.h"
#include "player/loot/LootSet.h"

namespace models {
class AchievementModel;
}

namespace app {

// A goal and how near the player is to it. Progress is measured from the profile, and only ever rises.
class ActiveAchievement {
public:
    ActiveAchievement(const models::AchievementModel& model, const Measure& measure)
        : achievementModel(&model), measure_(&measure) {}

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

    double Measured() const;  // as the profile is now, which may be less than the progress
    void UpdateProgress() { SetCurrentProgress(static_cast<float>(Measured())); }
    void SetCurrentProgress(float progress);  // a goal that is reached is told to the platform's services
    void SetProgressFromData(float progress) {
        currentProgress = progress;
        claimed = false;
    }
    void MarkAsClaimed();
    void UpdateExternalStat() const;  // that of a desktop store

private:
    std::string GetTextOf(std::string_view what) const;
    void TriggerInStore() const;

    const models::AchievementModel* achievementModel;
    const Measure* measure_;
    float currentProgress = 0;
    bool claimed = false;
};

struct AchievementList {
    void Create(const models::AchievementModel& model);  // unless it is there, or the catalogue lacks it
    ActiveAchievement* Find(int id);

    std::vector<ActiveAchievement> achievements;
};

// What was reached is kept in the profile because some measures fall again: a hero's level, a run of days, what has
// been learnt.
struct AchievementPersistence {
    static void LoadFromPlayer(player::KavuPlayer& player, AchievementList& list);
    static void SetPlayerData(player::KavuPlayer& player, const AchievementList& list);  // for his next save
};

// Has the achievements of the game's data, and brings them up to date after every save.
class AchievementManager final : public Component {
public:
    COMPONENT(AchievementManager, Component)
    static inline Weak<AchievementManager> instance;

    void Initialise(const models::GameModel& model);
    void LoadPlayerData();
    void UpdateWithPlayerData(bool updateExternalStats);
    void UpdateBMAAchievement(std::int64_t damageDealt);

    const std::vector<ActiveAchievement>& GetAchievements() const { return list.achievements; }
    const ActiveAchievement& GetAchievement(int id) { return *list.Find(id); }
    bool HasUnseenAchievement() const;  // that can be claimed

    // Grants the reward and enters the claim, in one save. Nothing for one that cannot be claimed.
    std::optional<player::LootSet> ClaimAchievementReward(int id);
    player::LootSet ClaimAchievementRewards();  // of all that can be claimed

    void DebugOutput();  // into the log

private:
    void OnWake() override { instance = this; }
    void SetPlayerData() const;
    player::LootSet Claim(const std::vector<ActiveAchievement*>& achieved);

    // The one achievement that watches matches itself.
    void OnGameStart();
    void OnBeforeEndOfRoundCash(double cash) { beforeEndOfRoundCash = cash; }
    void OnBeforeEndOfRoundLives(double lives) { beforeEndOfRoundLives = lives; }
    void OnShowVictory();

    AchievementList list;
    double beforeEndOfRoundCash = 0, beforeEndOfRoundLives = 0;
};

}  // namespace app
