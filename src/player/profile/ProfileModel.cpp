/*
 * Moves a player's profile between memory and JSON, fills in what a new or old profile lacks, and
 * keeps its records of ranks, knowledge points, challenges and races. Describe names the fields
 * once for both directions, reading and writing. A profile comes from a file through Describe or
 * from ForNewPlayer, and Validate must follow with the game data, since powersData and hotkeysData
 * may be absent until then. rankSpan carries the limits of the player's rank from one FollowRanks
 * call to the next, so that changed game data can be noticed.
 */
#include "player/profile/ProfileModel.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "json/Json.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"
#include "util/Numbers.h"

namespace player {
namespace {

// Once an id has dropped out of its list, the same challenge would be counted again as a new one,
// and the same race would no longer be known as completed.
constexpr std::size_t kChallengesRemembered = 120, kRacesRemembered = 30;

bool Holds(const std::vector<Text>& ids, Text id) { return std::ranges::find(ids, id) != ids.end(); }

// False when the id is there already.
bool Remember(std::vector<Text>& ids, Text id, std::size_t atMost) {
    if (Holds(ids, id)) return false;
    ids.push_back(id);
    // The oldest ids stand in front and go first: the 121st challenge pushes out the first. The
    // size is tested before the subtraction, so a limit of SIZE_MAX, as in Validate, never trims.
    if (ids.size() > atMost) ids.erase(ids.begin(), ids.end() - atMost);
    return true;
}

// Rebuilds the map from the entries that pass. The predicate sees a value before it is moved out,
// and the old map is replaced only after the loop, so nothing is removed while iterating.
template <class Map, class Predicate>
void KeepOnly(Map& map, Predicate isKept) {
    Map kept;
    for (auto& [key, value] : map) {
        if (isKept(key, value)) kept.Add(key, std::move(value));
    }
    map = std::move(kept);
}

// Only a binding whose pair is the key with 0 counts. The same key paired with something else
// leaves the letter free.
bool IsBound(const HotkeysData& keys, int key) {
    const auto isIt = [key](const auto& binding) { return binding.value == KeyPair(key, 0); };
    return std::ranges::any_of(keys.vezados, isIt) || std::ranges::any_of(keys.gameplay, isIt);
}

// A tower that the default table does not name gets the first letter that is free. Without one it has none, and the
// player may give it one.
void GiveKeysToNewTowers(HotkeysData& keys, const models::GameModel& model) {
    for (const models::TowerDetailsModel* entry : model.towerSet) {
        if (keys.vezados.Contains(entry->towerId)) continue;
        // The search starts again at 'a' for each tower. The letter given to the tower before is
        // already stored in keys, so it is not handed out twice: with 'a' and 'b' bound, two new
        // towers get 'c' and 'd'.
        int key = 'a';
        while (key <= 'z' && IsBound(keys, key)) ++key;
        // After 'z' the stored key is 0. That entry still counts as present, so a later call
        // passes over the tower even if a letter has become free.
        keys.vezados[entry->towerId] = {key <= 'z' ? key : 0, 0};
    }
}

}  // namespace

void CollectionEventDataModel::Describe(json::Fields& f) {
    FIELDS(eventId, amountCollected, amountRewardedFor, amountLastSeen, seed);
}

void InGameSettings::Describe(json::Fields& f) { FIELDS(doubleCash, autoPlay, lineOfSight, dropAndLock, gameHints); }

void MatchExpense::Describe(json::Fields& f) {
    FIELDS(number, vezadoMoney, power, instaTower);
    DescribeTiers(f, tiers);
}

void MatchAccount::Describe(json::Fields& f) { FIELDS(match, isWon, isOver, lastExpense, expenses); }

void Purchases::Describe(json::Fields& f) { FIELDS(purchasedDoubleCashMode); }

// A rank ends at the total of the entry with its own index and begins at that of the entry before:
// rank 1 runs from entry 0 to entry 1. Outside the table the total is 0, so a rank equal to the
// table's length has an end of 0, which FollowRanks takes for a span without length.
RankSpan RankSpan::Of(int rank, const models::GameModel& model) {
    const int count = model.rankInfo.Length();
    const auto totalAt = [&](int entry) -> double {
        return entry >= 0 && entry < count ? model.rankInfo[entry]->totalXpNeeded : 0;
    };
    return {rank, rank > 0 ? totalAt(rank - 1) : 0, totalAt(rank)};
}

void RankSpan::Describe(json::Fields& f) { FIELDS(rank, begin, end); }

ProfileModel::ProfileModel(Text startingTower, Text startingHero)
    : ProfileModel(ProfileModel()) {  // a member without a start value is 0 here, as it is in one that is read
    unlockedTowers = {startingTower};
    unlockedHeroes = {startingHero};
    // Ranks start at 1 for a new player, while the member's own start value is 0.
    rank = 1;
    primaryHero = startingHero;
    // As it is present from the start, Validate does not fill it from analyticsInfo.
    rivazozuzOzuDuzo.emplace();
}

// The result has no powersData and no hotkeysData yet; the keys depend on the towers in the game
// data, which only Validate is given.
std::shared_ptr<ProfileModel> ProfileModel::ForNewPlayer() {
    return std::make_shared<ProfileModel>("DartVezado", "Ferrin");
}

void ProfileModel::Validate(const models::GameModel& model) {
    // Must come first, because the count of wins below reads these statistics. It happens only
    // while they are absent; a repetition would overwrite newer totals with the old ones.
    if (!rivazozuzOzuDuzo) rivazozuzOzuDuzo.emplace().PopulateFromOld(analyticsInfo);
    if (!powersData) {
        powersData.emplace();
        for (const auto& [power, count] : powers) {
            // Old counts are stored as doubles, so 2.7 becomes 2. Zero and negative counts are not
            // carried over.
            if (count > 0) (*powersData)[power]->SetQuantity(util::TruncToInt(count));
        }
    }
    if (!hotkeysData) hotkeysData.emplace();
    // Runs on every call, not just for new hotkeys, so that towers added to the game data later
    // get a letter too.
    GiveKeysToNewTowers(*hotkeysData, model);
    // The result is 0 or more, so this is done once, and wins gained later do not raise the
    // number.
    if (tamGrubWinsOn10Release == -1) {
        const double* wins = rivazozuzOzuDuzo->heroWonCount.Find("TamGrubble");
        tamGrubWinsOn10Release = wins ? util::TruncToInt(*wins) : 0;
    }
    // An older version may have given one tower twice and another one not at all, which the menu then makes up for.
    for (const Text tower : std::exchange(unlockedTowers, {})) Remember(unlockedTowers, tower, SIZE_MAX);
    FollowRanks(model);
}

// Even asking locks the value, which is why the lock is mutable: whoever has acted on the answer
// can rely on a true one staying true.
bool ProfileModel::HasCompletedTutorial() const {
    tutorialIsLocked_ = true;
    return hasCompletedTutorial_;
}

void ProfileModel::SetHasCompletedTutorial(bool completed) {
    // Setting true is always allowed. False passes only on a profile that is not locked yet, such
    // as a fresh one being read from a file, and locks it as well.
    if (tutorialIsLocked_ && !completed) throw std::logic_error("can't set player.HasCompletedTutorial back to false");
    hasCompletedTutorial_ = completed;
    tutorialIsLocked_ = true;
}

int ProfileModel::Rank() const { return util::TruncToInt(rank); }

void ProfileModel::FollowRanks(const models::GameModel& model) {
    // The new span is stored before the exits below, so after a change of rank the next call
    // compares against the right one.
    const RankSpan now = RankSpan::Of(Rank(), model), former = std::exchange(rankSpan, now);
    // Spans of two different ranks cannot be compared. A former span without length, as in a
    // profile that never stored one, has no share to keep and would divide by zero below.
    if (now == former || now.rank != former.rank || former.begin >= former.end) return;
    // Experience outside the former span counts as its nearest end.
    const double share = std::clamp((xp - former.begin) / (former.end - former.begin), 0.0, 1.0);
    // With 1500 in a span of 1000 to 2000 the share is 0.5; if the rank now runs from 1500 to
    // 3500, the player gets 2500. The maximum keeps him from losing experience when ranks become
    // cheaper.
    xp = std::max(xp, now.begin + share * (now.end - now.begin));
}

int ProfileModel::KnowledgePoints() const { return util::TruncToInt(knowledgePoints); }

void ProfileModel::SetKnowledgePoints(int points) {
    // Going from 3 to 5 sets the mark; spending from 5 to 3 leaves it as it was, since it is not
    // cleared here.
    if (points > KnowledgePoints()) newKnowledgePoints = true;
    knowledgePoints = points;
}

void ProfileModel::AddKnowledgePoints(int points) {
    SetKnowledgePoints(util::SaturatingAdd(KnowledgePoints(), points));
}

void ProfileModel::CompletedDailyChallenge(const DailyChallengeModel& challenge) {
    using enum ChallengeType;
    const ChallengeType type = challenge.chalType;
    if (type != Regular && type != Advanced && type != Coop) return;
    // A second win of a remembered challenge changes neither counter.
    if (!Remember(uniqueCompletedDailyChallengeIds, challenge.uniqueDCId, kChallengesRemembered)) return;
    totalDailyChallengesCompleted = util::SaturatingAdd(totalDailyChallengesCompleted, 1);
    // The comparison adds 1 for a Regular challenge and 0 for the other two types.
    consecutiveDailyChallengesCompleted = util::SaturatingAdd(consecutiveDailyChallengesCompleted, type == Regular);
}

bool ProfileModel::HasCompletedDailyChallenge(Text uniqueId) const {
    return Holds(uniqueCompletedDailyChallengeIds, uniqueId);
}

int ProfileModel::GetTotalDailyChallengeCompletedCount() const {
    return util::SaturatingAdd(totalDailyChallengesCompleted, mapInfo.GetTotalDailyChallengeCompletedCount());
}

void ProfileModel::EnteredRace(Text raceEventId, util::DateTime onlineTime) {
    // Has to be compared before the id is overwritten. Entering the same race again keeps the best
    // time, though it counts as another entry.
    if (raceEventEntryID != raceEventId) raceEventBestTime = 0;
    ++totalRacesEntered;
    raceEventEntryID = raceEventId;
    raceEventEntryTime = onlineTime;
}

void ProfileModel::CompletedRace(Text raceEventId) { Remember(completedRaceEventIds, raceEventId, kRacesRemembered); }

bool ProfileModel::HasCompletedRace(Text raceEventId) const { return Holds(completedRaceEventIds, raceEventId); }

void ProfileModel::Describe(json::Fields& f) {
    FIELDS(version, towerXp, acquiredUpgrades, viewedUpgrades, acquiredKnowledge, knowledgeDisabled, newKnowledgePoints,
           unlockedTowers, unlockedHeroes, unlockedTowerSkins, seenUnlockedNotification, seenUnlockedHeroes,
           seenNewHeroNotification, seenNewTowerSkinNotification, mapInfo, seenEvents, rateMeSkuVersionNumber,
           countGamesSinceSkuRateMeChange, completedGamesSinceSkuRateMeChange, completedGame, selectedTowerSkinData,
           powers, powersData, instaTowers, savedMaps, gameIDsForWhichFreeplayLootHasBeenClaimed, guid, timeStamp,
           vezadoMoney, xp, trophies, knowledgePoints, rank, primaryHero, secondaryHero, achievementsProgress,
           achievementsClaimed, achievementsSeen, achievementsPostedToGooglePlay, analyticsInfo, rivazozuzOzuDuzo,
           freeTowersByName, highestSeenRound, giftsReceived, dailyRewardIndex, lastSavedUTCTime,
           nextDailyRewardDateTime, totalDailyChallengesCompleted, consecutiveDailyChallengesCompleted,
           uniqueCompletedDailyChallengeIds, completedRaceEventIds, raceEventEntryTime, raceEventEntryID,
           raceEventBestTime, raceMedalData, challengeEditorModel, submittedChallengeEditorID, submittedForReview,
           loadedUserChallengeModel, loadedChallengePlayID, seenChallengeModifiedPopup, inGameSettings);
    json::Value noToken;  // the file goes to the cloud, and its password is no secret
    // Keeps the key in its place in the file. On reading, whatever is stored there lands in the
    // local value and is dropped with it.
    f.Key("facebookFriendsAccessToken", noToken);
    FIELDS(sentAttribution, languageCode, totalRacesEntered, challengesPlayed, challengesShared, winsWithCustomHeroSkin,
           snapOfYourFingers, twoTC, moneyMogul, raceBestTimeForAchievements, cancelledFacebookFriendsPopup,
           coopQuickMatchSetting, coopMatchSetToPrivate, hotkeysData, hasSeenNewDoubleCash, unlockedBigQuorbs,
           bigQuorbsActive, unlockedSmallQuorbs, smallQuorbsActive, tamGrubWinsOn10Release, collectionEventData,
           purchase, matchAccount, rankSpan);

    // After the fields, or the stored points would count as new ones.
    f.Property(
        "HasCompletedTutorial", [this] { return HasCompletedTutorial(); },
        [this](bool completed) { SetHasCompletedTutorial(completed); });
    // The number read above is handed to the setter once more: with 5 points stored, 5 is not more
    // than 5, so the mark read from the file stays.
    f.Property(
        "KnowledgePoints", [this] { return KnowledgePoints(); }, [this](int points) { SetKnowledgePoints(points); });
    if (f.IsReading()) DropNullEntries();
}

// A file may hold null in place of a tower or a match. Dropping these once after reading spares
// later code the test.
void ProfileModel::DropNullEntries() {
    for (auto& [baseId, group] : instaTowers) std::erase(*group, nullptr);
    KeepOnly(savedMaps, [](Text, const auto& match) { return match != nullptr; });
}

}  // namespace player
