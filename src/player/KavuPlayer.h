#pragma once

#include "player/cloud/Player.h"
#include "player/loot/LootFrom.h"
#include "player/profile/ProfileModel.h"

namespace player {

// Whether the host has caught the account cheating: in general, and on the leaderboards.
struct HakrStatus {
    bool genrl = false, ledrbrd = false;
};

// Through this the game reads and changes the player's progress. Changes stay in memory until somebody calls Save; what
// others may want to know of them is raised in GameContext::events.
class KavuPlayer final : public Player {
public:
    explicit KavuPlayer(GameContext& context);
    ~KavuPlayer() override { Die(); }

    // If the disk refuses, the game goes on: all is still in memory, and the next Save tries again.
    void Save() override { TrySave(); }
    bool TrySave();  // false if the disk refuses
    util::Event<> SaveFailedEvent;

    // Experience and rank
    void DrainXP(float account, const util::OrderedMap<Text, float>& towers);  // what a match has earned
    void AddXP(Text towerId, float amount);
    bool CanRankUp() const;
    void RankUp();  // one step at most
    void CheckAndCorrectLevelBasedOnPlayerXp();
    // The towers of a set that the player may choose from when a rank unlocks one: base ids, the recommended one in the
    // middle.
    std::vector<Text> GetTowerList(Text towerSet) const;

    // Upgrades and knowledge
    float GetTowerXp(Text towerId) const;  // whole points
    bool CanAcquireUpgrade(Text towerId, float xpCost) const { return xpCost <= GetTowerXp(towerId); }
    bool HasUpgrade(Text upgradeId) const;
    bool HasSeenUpgrade(Text upgradeId) const;
    void AcquireUpgrade(Text towerId, Text upgradeId, float xpCost);
    bool HasKnowledge(Text knowledgeId) const;
    Text GetknowledgeTree(Text knowledgeId) const;  // empty for an unknown id
    void AcquireKnowledge(Text knowledgeId);
    int GetTotalKnowledgeEarned() const;

    // Towers, heroes and skins
    void UnlockTower(Text towerId) { Profile().unlockedTowers.push_back(towerId); }
    bool HasUnlockedTower(Text towerId, bool ignoreDebug = false) const;
    void UnlockHero(Text heroId);
    bool HasUnlockedHero(Text heroId) const;
    void UnlockHeroSkin(Text heroId, Text skinId);
    bool HasUnlockedTowerSkin(Text skinId) const;
    void SetSelectedTowerSkin(Text baseTowerId, Text skinId) { Profile().selectedTowerSkinData[baseTowerId] = skinId; }
    Text GetSelectedTowerSkin(Text baseTowerId) const;  // "-1" for none
    bool HasSeenHeroUnlockedNotification() const;
    void SeenHeroUnlockedNotification();
    bool HasSeenNewHeroNotification(Text heroId) const;
    void SeenNewHeroNotification(Text heroId);
    bool HasSeenHeroUnlocked(Text heroId) const;  // with an empty id: whether he has seen all that are unlocked
    void SeenHeroUnlocked(Text heroId);
    bool HasSeenTowerSkinEvent(Text eventId) const;
    void SeenTowerSkinEvent(Text eventId) { Profile().seenNewTowerSkinNotification.push_back(eventId); }

    // Maps and modes. If the player has chosen a co-op match, the methods for modes use his co-op records.
    MapInfoManager& Maps() const { return Profile().mapInfo; }
    ModeKey Key(Text map, Text difficulty, Text mode) const;
    bool HasSeenNewMap(Text map) { return Maps().HasSeenNewMap(map); }
    void SeenNewMap(Text map) { Maps().SeenNewMap(map); }
    bool HasSeenNewMapDifficulty(Text map) { return Maps().HasSeenNewMapDifficulty(map); }
    void SeenNewMapDifficulty(Text map) { Maps().SeenNewMapDifficulty(map); }
    bool IsMapOpen(Text map);  // he may play it
    bool HasSeenMapUnlock(Text map) { return Maps().HasSeenMapUnlock(map); }
    void MarkSeenMapUnlock(Text map) { Maps().MarkSeenMapUnlock(map); }
    bool HasCompletedMap(Text map) { return Maps().HasCompletedMap(map); }
    void CompleteMap(Text map) { Maps().CompleteMap(map); }
    bool HasCompletedMode(Text map, Text difficulty, Text mode, bool checkCompletedWithoutLoadingSave);
    bool HasCompletedMode(Text map, Text difficulty, Text mode, bool coop, bool checkCompletedWithoutLoadingSave);
    void CompleteMode(Text map, Text difficulty, Text mode, bool completedWithoutLoadingSave);
    bool HasSeenCompletedMode(Text map, Text difficulty, Text mode);
    void SeenCompletedMode(Text map, Text difficulty, Text mode);
    bool HasSeenModeUnlock(Text map, Text difficulty, Text mode);
    void SeenModeUnlock(Text map, Text difficulty, Text mode);
    bool IsModeUnlocked(Text map, Text difficulty, Text mode);
    bool HasSeenModeComplete(Text map, Text difficulty, Text mode, bool completedWithoutLoadingSave);
    void SeenModeComplete(Text map, Text difficulty, Text mode);
    void CompletedRound(Text map, Text difficulty, Text mode, int round);
    bool HasFirstCompletedMapMmBonusBeenRewarded(Text map, Text difficulty, Text mode);

    // Rounds and popups that show once
    bool HasSeenRound(int roundArrayIndex) const { return GetHighestSeenRound() > roundArrayIndex; }
    int GetHighestSeenRound() const;
    void SeenRound(int round);
    bool HasSeenEvent(Text eventId) const;
    void SeenEvent(Text eventId) { Profile().seenEvents.push_back(eventId); }

    // Achievements
    util::OrderedMap<int, float>& GetAchievementsProgress() { return Profile().achievementsProgress; }
    void SetAchievementProgress(int id, float progress);  // never lowers it
    std::vector<int>& GetAchievementsClaimed() { return Profile().achievementsClaimed; }
    bool GetAchievementClaimed(int id) const;
    void SetAchievementClaimed(int id);
    bool HasSeenAchievement(int id) const;
    void SeenAchievement(int id);
    bool GetAchievementPostedToGooglePlay(int id) const;
    void SetAchievementPostedToGooglePlay(int id);

    // Currencies and statistics. An amount that is not above 0 does nothing. Look at the balance before you spend.
    float GetVezadoMoney() const { return static_cast<float>(Profile().vezadoMoney); }
    void GainVezadoMoney(float amount, Text gainedFrom);
    void SpendVezadoMoney(float amount, Text spentOn);
    void GainTrophies(float amount, Text gainedFrom);
    void SpendTrophies(float amount, Text spentOn);
    void AddRaceBadges(RaceBadgeType badgeType, int amount);
    util::OrderedMap<int, double>& GetRaceMedalData() { return Profile().raceMedalData; }
    ProfileStatistics& GetAnalyticsInfo() { return Profile().rivazozuzOzuDuzo.value(); }
    void AddAnalyticsInfo(const models::RivazozuzOzuDuzo& record);
    util::OrderedMap<Text, int>& GetFreeTowersByName() { return Profile().freeTowersByName; }
    void AddFreeTowersByName(Text towerName, int count);

    // The running match. What the player spends on it is noted. When he leaves the match, he gets back what he has
    // spent since its last saved state.
    void BeginMatch(const util::Guid& match, bool isWon);  // without an id nothing is noted, and nothing goes back
    void SpendOnMatch(float amount, Text spentOn);         // acorns; powers and insta towers are noted by themselves
    void SettleExpense(const MatchExpense& expense, bool isAccepted);  // when the match has answered
    void GiveBackAfter(int lastExpense);
    void WinMatch();
    void EndMatch();  // for good: nothing goes back, and no saved state of it is resumed
    // For a match that the player may resume. `saved` is its last saved state, null for none. May be called again.
    void LeaveMatch(const std::shared_ptr<MapSaveDataModel>& saved);
    // What the match's file is to hold as soon as the disk has the profile; null for no match.
    std::optional<std::shared_ptr<MapSaveDataModel>> unwrittenMatch;

    // Powers
    PowerData* GetPowerData(Text powerId) const;
    int GetPowerUseCount(Text powerId) const;
    bool IsPowerAvailable(Text powerId) const { return GetPowerUseCount(powerId) > 0; }
    void AddPower(Text powerId, int qty);
    void ConsumePower(Text powerId, int qty);
    bool AnyNewPowers() const;

    // Insta towers. The first three create what is missing, with a quantity of 0.
    InstaTowerGroup& GetInstaTowers(Text baseTowerId) { return *Profile().instaTowers[baseTowerId]; }
    std::shared_ptr<InstaTowerModel> GetInstaTower(Text baseTowerId, const Tiers& tiers);
    std::shared_ptr<InstaTowerModel> GetInstaTower(const models::TowerModel& tower);
    // These leave out what he has used up and what this version lacks, which waits for one that has it.
    InstaTowerGroup HeldInstaTowers(Text baseTowerId) const;
    int GetNumberOfInstaTowers() const;
    int GetInstaTowerGroupQuanity(Text baseTowerId) const;
    bool IsInstaTowerGroupAvailable(Text baseTowerId) const;
    bool HasInstaTower() const;
    bool AnyNewInstaTowers() const;
    void AddInstaTower(Text baseTowerId, const Tiers& tiers, int qty);  // logs and refuses one that the game lacks
    // For use in a match. Elsewhere GetInstaTower(...)->Add(-1) takes one away.
    void ConsumeInstaTower(Text baseTowerId, const Tiers& tiers);
    util::Event<> instaTowersQuanityChanged;

    std::string GuestId() const;  // used in place of an account's id
    std::string AccountOrGuestId() const;
    async::Task<HakrStatus> CheckHakrStatus();
    HakrStatus Hakxr;             // its last result
    util::DateTime LastSyncTime;  // local time

    // For development; never saved.
    bool debugUnlockAllUpgrades = false, debugUnlockAllTowers = false, debugSeenAllRounds = false;
    bool debugUnlockAllModes = false, debugStopLevelUp = false;

private:
    void OnReplacingData() override;
    void OnDataReplaced() override;
    void NoteExpense(MatchExpense expense);
    void GiveBack(const MatchExpense& expense);

    GameContext& context_;
};

}  // namespace player
