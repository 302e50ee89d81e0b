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
    bool doubleCash = false;  // the player has switched it on; he must own it, too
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

// All that the game keeps about one player. The members have the names and the order of the keys in the file. Between
// two frames the cloud's copy may replace it: always ask the player for it, and keep no pointer into it.
class ProfileModel {
public:
    static constexpr int currentVersion = 5;

    ProfileModel() = default;  // what a file is read into
    ProfileModel(ProfileModel&&) = default;
    ProfileModel(const ProfileModel&) = delete;  // what is changed in a copy is lost
    ProfileModel& operator=(ProfileModel&&) = default;
    ProfileModel(Text startingTower, Text startingHero);
    static std::shared_ptr<ProfileModel> ForNewPlayer();

    int version = currentVersion;
    util::OrderedMap<Text, double> towerXp;              // by base tower id
    std::vector<Text> acquiredUpgrades, viewedUpgrades;  // viewed: no longer marked as new
    std::vector<Text> acquiredKnowledge;                 // in the order of purchase
    bool knowledgeDisabled = false;                      // the player has switched his knowledge off
    bool newKnowledgePoints = false;                     // he has got points since he last looked
    std::vector<Text> unlockedTowers, unlockedHeroes, unlockedTowerSkins;
    std::vector<Text> seenUnlockedNotification, seenUnlockedHeroes, seenNewHeroNotification;  // hero ids
    std::vector<Text> seenNewTowerSkinNotification;                                           // event ids
    MapInfoManager mapInfo;
    std::vector<Text> seenEvents;  // hints and popups that the player sees only once
    // For the request to rate the game, see RatePrompts: the version it was for, and the matches won when that came
    // out.
    Text rateMeSkuVersionNumber = "4.0";
    bool countGamesSinceSkuRateMeChange = false;
    int completedGamesSinceSkuRateMeChange = 0;
    int completedGame = 0;                               // matches won
    util::OrderedMap<Text, Text> selectedTowerSkinData;  // the skin's id, by base tower id
    std::optional<RecordsByName<PowerData>> powersData;
    RecordsByName<InstaTowerGroup> instaTowers;                           // by base tower id
    util::OrderedMap<Text, std::shared_ptr<MapSaveDataModel>> savedMaps;  // by map, or by kind of challenge
    std::vector<util::Guid> gameIDsForWhichFreeplayLootHasBeenClaimed;    // a match once for each gift that it gave
    util::Guid guid = util::Guid::New();
    util::DateTime timeStamp;  // local time of the last save
    double vezadoMoney = 0, xp = 0, trophies = 0;
    double knowledgePoints = 0;  // unspent; see KnowledgePoints
    double rank = 0;
    Text primaryHero, secondaryHero;
    util::OrderedMap<int, float> achievementsProgress;
    std::vector<int> achievementsClaimed, achievementsSeen, achievementsPostedToGooglePlay;
    AnalyticsProfileInfo analyticsInfo;                 // of the oldest profiles
    std::optional<ProfileStatistics> rivazozuzOzuDuzo;  // the statistics of all matches
    util::OrderedMap<Text, int> freeTowersByName;       // has no effect
    int highestSeenRound = 0;
    std::vector<Text> giftsReceived;  // message ids
    int dailyRewardIndex = 0;
    util::DateTime lastSavedUTCTime;  // has no effect
    util::DateTime nextDailyRewardDateTime;
    int totalDailyChallengesCompleted = 0, consecutiveDailyChallengesCompleted = 0;
    std::vector<Text> uniqueCompletedDailyChallengeIds, completedRaceEventIds;
    // The race that the player entered last, when he last entered it, and his best time in seconds.
    util::DateTime raceEventEntryTime;
    Text raceEventEntryID;
    double raceEventBestTime = 0;
    util::OrderedMap<int, double> raceMedalData;  // by RaceBadgeType
    // The challenge in the player's editor, the code under which it is shared, and whether he has submitted it for
    // review.
    std::shared_ptr<DailyChallengeModel> challengeEditorModel;
    Text submittedChallengeEditorID;
    bool submittedForReview = false;
    // The challenge of another player that he has loaded last, and its code.
    std::shared_ptr<DailyChallengeModel> loadedUserChallengeModel;
    Text loadedChallengePlayID;
    bool seenChallengeModifiedPopup = false;
    InGameSettings inGameSettings;
    std::string facebookFriendsAccessToken;  // until the game ends: it is never saved
    bool sentAttribution = false;
    Text languageCode;
    double totalRacesEntered = 0, challengesPlayed = 0, challengesShared = 0, winsWithCustomHeroSkin = 0;
    // The first three are 1 once the player has earned the achievement of that name. The time is in seconds.
    double snapOfYourFingers = 0, twoTC = 0, moneyMogul = 0, raceBestTimeForAchievements = 0;
    bool cancelledFacebookFriendsPopup = false;
    int coopQuickMatchSetting = 0;       // the kind of quick match chosen last: a coop::QuickMatch::Bucket
    bool coopMatchSetToPrivate = false;  // has no effect
    std::optional<HotkeysData> hotkeysData;
    bool hasSeenNewDoubleCash = false;
    bool unlockedBigQuorbs = false, bigQuorbsActive = false, unlockedSmallQuorbs = false, smallQuorbsActive = false;
    int tamGrubWinsOn10Release = -1;  // wins with TamGrubble that are too old for his achievement; -1: not counted yet
    RecordsByName<CollectionEventDataModel> collectionEventData;  // by event id
    Purchases purchase;
    MatchAccount matchAccount;
    RankSpan rankSpan;  // see FollowRanks

    // Brings a new or an old profile up to date; afterwards none of the optional members is absent. Does not save.
    void Validate(const models::GameModel& model);

    // After the first call of either, SetHasCompletedTutorial(false) throws std::logic_error.
    bool HasCompletedTutorial() const;
    void SetHasCompletedTutorial(bool completed);

    int Rank() const;
    // Call it when the game data may have changed. If ranks now take more experience, the player gets as much more as
    // keeps him where he was between his rank and the next.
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

    util::OrderedMap<Text, double> powers;  // of the oldest profiles; powersData has replaced it
    bool hasCompletedTutorial_ = false;
    mutable bool tutorialIsLocked_ = false;
};

}  // namespace player
