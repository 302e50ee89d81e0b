#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "player/profile/Holdings.h"
#include "player/profile/HotkeysData.h"
#include "player/profile/MapInfo.h"
#include "player/profile/MatchAccount.h"
#include "player/profile/Statistics.h"
#include "util/DateTime.h"
#include "util/Guid.h"
#include "util/Mistake.h"

namespace player {

struct CollectionEventDataModel {
    Text eventId;
    double amountCollected = 0;
    double amountRewardedFor = 0;  // spent on crates
    double amountLastSeen = 0;
    double seed = 0;  // decides what the next crate holds
    void Describe(json::Fields& f);
};

struct InGameSettings {
    bool doubleCash = false;
    bool autoPlay = false;
    bool lineOfSight = true;
    bool dropAndLock = false;
    bool gameHints = true;
    void Describe(json::Fields& f);
};

struct Purchases {
    bool purchasedDoubleCashMode = false;
    void Describe(json::Fields& f);
};

// The experience with which a rank begins and ends.
struct RankSpan {
    int rank = 0;
    double begin = 0, end = 0;

    static RankSpan Of(int rank, const models::GameModel& model);
    void Describe(json::Fields& f);
    friend bool operator==(const RankSpan&, const RankSpan&) = default;
};

// All that the game keeps about one player. The names of the members are the keys of the file, in its order. A cloud
// copy may take its place between two frames: reach it through the player, and keep no pointer into it.
class ProfileModel {
public:
    static constexpr int currentVersion = 5;

    ProfileModel() = default;  // what a file is read into
    ProfileModel(ProfileModel&&) = default;
    ProfileModel& operator=(ProfileModel&&) = default;
    MISTAKE("write auto& in place of auto: what is changed in a copy is lost") ProfileModel(const ProfileModel&);
    ProfileModel(Text startingTower, Text startingHero);
    static std::shared_ptr<ProfileModel> ForNewPlayer();

    int version = currentVersion;
    util::OrderedMap<Text, double> towerXp;  // by base tower id
    std::vector<Text> acquiredUpgrades, viewedUpgrades;
    std::vector<Text> acquiredKnowledge;  // in the order of purchase
    bool knowledgeDisabled = false;
    bool newKnowledgePoints = false;
    std::vector<Text> unlockedTowers, unlockedHeroes, unlockedTowerSkins;
    std::vector<Text> seenUnlockedNotification, seenUnlockedHeroes, seenNewHeroNotification;  // hero ids
    std::vector<Text> seenNewTowerSkinNotification;                                           // event ids
    MapInfoManager mapInfo;
    std::vector<Text> seenEvents;  // popups that show once
    Text rateMeSkuVersionNumber = "4.0";
    bool countGamesSinceSkuRateMeChange = false;
    int completedGamesSinceSkuRateMeChange = 0;
    int completedGame = 0;  // matches won
    util::OrderedMap<Text, Text> selectedTowerSkinData;
    std::optional<RecordsByName<PowerData>> powersData;
    RecordsByName<InstaTowerGroup> instaTowers;                           // by base tower id
    util::OrderedMap<Text, std::shared_ptr<MapSaveDataModel>> savedMaps;  // by map, or by kind of challenge
    std::vector<util::Guid> gameIDsForWhichFreeplayLootHasBeenClaimed;
    util::Guid guid = util::Guid::New();
    util::DateTime timeStamp;  // local time of the last save
    double vezadoMoney = 0, xp = 0, trophies = 0;
    double knowledgePoints = 0;  // unspent; see KnowledgePoints
    double rank = 0;
    Text primaryHero, secondaryHero;
    util::OrderedMap<int, float> achievementsProgress;
    std::vector<int> achievementsClaimed, achievementsSeen, achievementsPostedToGooglePlay;
    AnalyticsProfileInfo analyticsInfo;
    std::optional<ProfileStatistics> rivazozuzOzuDuzo;
    util::OrderedMap<Text, int> freeTowersByName;
    int highestSeenRound = 0;
    std::vector<Text> giftsReceived;
    int dailyRewardIndex = 0;
    util::DateTime lastSavedUTCTime;
    util::DateTime nextDailyRewardDateTime;
    int totalDailyChallengesCompleted = 0, consecutiveDailyChallengesCompleted = 0;
    std::vector<Text> uniqueCompletedDailyChallengeIds, completedRaceEventIds;
    util::DateTime raceEventEntryTime;
    Text raceEventEntryID;
    double raceEventBestTime = 0;
    util::OrderedMap<int, double> raceMedalData;  // by RaceBadgeType
    std::shared_ptr<DailyChallengeModel> challengeEditorModel;
    Text submittedChallengeEditorID;
    bool submittedForReview = false;
    std::shared_ptr<DailyChallengeModel> loadedUserChallengeModel;
    Text loadedChallengePlayID;
    bool seenChallengeModifiedPopup = false;
    InGameSettings inGameSettings;
    std::string facebookFriendsAccessToken;  // for this run alone: the file always says null
    bool sentAttribution = false;
    Text languageCode;
    double totalRacesEntered = 0, challengesPlayed = 0, challengesShared = 0, winsWithCustomHeroSkin = 0;
    double snapOfYourFingers = 0, twoTC = 0, moneyMogul = 0, raceBestTimeForAchievements = 0;
    bool cancelledFacebookFriendsPopup = false;
    int coopQuickMatchSetting = 0;
    bool coopMatchSetToPrivate = false;
    std::optional<HotkeysData> hotkeysData;
    bool hasSeenNewDoubleCash = false;
    bool unlockedBigQuorbs = false, bigQuorbsActive = false, unlockedSmallQuorbs = false, smallQuorbsActive = false;
    int tamGrubWinsOn10Release = -1;
    RecordsByName<CollectionEventDataModel> collectionEventData;  // by event id
    Purchases purchase;
    MatchAccount matchAccount;
    RankSpan rankSpan;  // see FollowRanks

    // Brings a new or an old profile up to date; afterwards none of the optional members is absent. Does not save.
    void Validate(const models::GameModel& model);

    // Once it was read or set, setting it to false throws std::logic_error.
    bool HasCompletedTutorial() const;
    void SetHasCompletedTutorial(bool completed);

    int Rank() const;
    // An update may ask more for a rank. Who was half-way to the next one still is.
    void FollowRanks(const models::GameModel& model);
    int KnowledgePoints() const;
    void SetKnowledgePoints(int points);  // more than before are marked as new
    void AddKnowledgePoints(int points);
    Text GetLanguageCode() const { return languageCode; }

    void CompletedDailyChallenge(const DailyChallengeModel& challenge);
    bool HasCompletedDailyChallenge(Text uniqueId) const;
    int GetTotalDailyChallengeCompletedCount() const;

    void EnteredRace(Text raceEventId, util::DateTime onlineTime);
    void CompletedRace(Text raceEventId);
    bool HasCompletedRace(Text raceEventId) const;

    void Describe(json::Fields& f);

private:
    void DropNullEntries();

    util::OrderedMap<Text, double> powers;  // of the oldest profiles: use powersData
    bool hasCompletedTutorial_ = false;
    mutable bool tutorialIsLocked_ = false;
};

}  // namespace player
