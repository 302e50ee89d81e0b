/*
 * Records a player's progress and answers questions about it, over nested records by map,
 * difficulty and mode, with co-op kept apart. GetMap, GetDifficulty and GetMode may create what is
 * missing, so methods that use them are not const, while PeekMode and the loops over the stored
 * maps read only what exists. Totals over stored records are added by Sum, with saturation.
 * Recording a round, a won mode and a completed map are separate calls, and none of them triggers
 * another.
 */
#include "player/profile/MapInfo.h"

#include <algorithm>

#include "json/Json.h"
#include "models/game/Difficulty.h"
#include "util/FunctionRef.h"
#include "util/Numbers.h"

namespace player {
namespace {

using models::ModeType;
using util::SaturatingAdd;

// These two stand in BestMedal::difficulty, and GetCoopIndexForDifficulty looks them up by the
// same text.
constexpr const char* kRedMedal = "ZEDADA-RED";
constexpr const char* kBlackMedal = "ZEDADA-BLACK";

// The mode that has to be won first; absent for one that is always open.
Text GetModeUnlock(Text mode, Text difficulty) {
    // A row names only the direct predecessor: HalfCash needs DoubleRozuHealth, which needs
    // MagicOnly, which needs Standard. Standard has no row and is therefore open.
    static constexpr struct {
        const char *mode, *after;
    } modeUnlocks[] = {
        {ModeType::PrimaryOnly, ModeType::Standard},
        {ModeType::MilitaryOnly, ModeType::Standard},
        {ModeType::MagicOnly, ModeType::Standard},
        {ModeType::Reverse, ModeType::Standard},
        {ModeType::AlternateQuorbsRounds, ModeType::Standard},
        {ModeType::Deflation, ModeType::PrimaryOnly},
        {ModeType::Apopalypse, ModeType::MilitaryOnly},
        {ModeType::DoubleRozuHealth, ModeType::MagicOnly},
        {ModeType::HalfCash, ModeType::DoubleRozuHealth},
        {ModeType::Derorevivi, ModeType::AlternateQuorbsRounds},
        {ModeType::ZEDADA, ModeType::Derorevivi},
    };
    if (mode == ModeType::Sandbox) {
        // Sandbox has no row because its condition depends on the difficulty.
        return difficulty == MapDifficultyInfo::MediumKey ? ModeType::Reverse : ModeType::Standard;
    }
    for (const auto& row : modeUnlocks) {
        if (mode == row.mode) return row.after;
    }
    return nullptr;
}

// The count may be a bool, which adds 0 or 1, so this also counts the records that meet a
// condition. Without records the sum is 0.
template <class T, class Count>
int Sum(const RecordsByName<T>& records, Count count) {
    int sum = 0;
    for (const auto& [name, record] : records) sum = SaturatingAdd(sum, count(name, *record));
    return sum;
}

// Over every difficulty of every map, or over those of one name.
int SumOverDifficulties(const MapInfoManager& manager, std::optional<Text> only,
                        util::FunctionRef<int(const MapDifficultyInfo&)> count) {
    return Sum(manager.maps, [&](Text, const MapInfo& map) {
        return Sum(map.difficult, [&](Text name, const MapDifficultyInfo& difficulty) {
            return !only || name == *only ? count(difficulty) : 0;
        });
    });
}

}  // namespace

// HasCompletions rests on this sum, so a win in a daily challenge alone is enough to make a mode
// count as completed.
int MapModeInfo::GetTotalTimesCompleted() const { return SaturatingAdd(timesCompleted, dailyChallengeTimesCompleted); }

void MapModeInfo::Describe(json::Fields& f) {
    FIELDS(seen, seenCompleted, seenMedal, bestRound, timesCompleted, dailyChallengeTimesCompleted,
           completedWithoutLoadingSave);
}

// Gives a copy, so changes to it do not reach the profile. A missing record reads like a fresh
// one, with no wins and a best round of 0.
MapModeInfo MapDifficultyInfo::PeekMode(Text mode, bool coop) const {
    const auto* record = Modes(coop).Find(mode);
    return record ? **record : MapModeInfo();
}

int MapDifficultyInfo::GetTotalCompletedCount(bool coop) const {
    return Sum(Modes(coop), [](Text, const MapModeInfo& mode) { return mode.GetTotalTimesCompleted(); });
}

int MapDifficultyInfo::GetBestSocialRound(bool coop) const {
    int best = 0;
    for (const auto& [name, mode] : Modes(coop)) {
        // No mode is called "Deflated", so the rounds of Deflation count.
        const bool isSkipped = name == "Deflated" || name == ModeType::Sandbox || name == ModeType::Derorevivi;
        if (!isSkipped && mode->HasCompletions()) best = std::max(best, mode->bestRound);
    }
    return best;
}

void MapDifficultyInfo::Describe(json::Fields& f) { FIELDS(modes, coopModes); }

MapDifficultyInfo& MapInfo::GetDifficulty(Text name) {
    for (const char* stored : models::DifficultyType::allDifficulties) {
        if (name == stored) return *difficult[name];
    }
    // All unknown names share this one record, so what an earlier caller wrote has to be wiped.
    // The mode records are reset in place and not removed, so references handed out before still
    // point to existing records, though their values are gone.
    for (const bool coop : {false, true}) {
        for (auto& [mode, record] : unstored_.Modes(coop)) *record = {};
    }
    return unstored_;
}

int MapInfo::GetNumOfMedals(bool coop) const {
    const Text hardest = ModeType::GetRegularDifficultyForMode(ModeType::Derorevivi);
    return Sum(difficult, [&](Text name, const MapDifficultyInfo& difficulty) {
        // Only the difficulty that Derorevivi belongs to can give a second medal. Standard won on
        // all three difficulties and Derorevivi won there make 4.
        const bool hasSecondMedal = name == hardest && difficulty.PeekMode(ModeType::Derorevivi, coop).HasCompletions();
        return difficulty.PeekMode(ModeType::Standard, coop).HasCompletions() + hasSecondMedal;
    });
}

// Wins of playing alone only, since the co-op argument keeps its default.
int MapInfo::GetTotalCompletedCount() const {
    return Sum(difficult,
               [](Text, const MapDifficultyInfo& difficulty) { return difficulty.GetTotalCompletedCount(); });
}

std::optional<SocialRound> MapInfo::GetBestSocialRound() {
    // The hardest difficulty with a round decides, not the highest round: 40 on Hard goes before
    // 60 on Easy.
    for (const Text name : {MapDifficultyInfo::HardKey, MapDifficultyInfo::MediumKey, MapDifficultyInfo::EasyKey}) {
        if (const int round = GetDifficulty(name).GetBestSocialRound(); round >= 1) return SocialRound{name, round};
    }
    return std::nullopt;
}

void MapInfo::Describe(json::Fields& f) {
    FIELDS(seen, seenNew, seenNewDifficulty, hasSeenCompletedDeroreviviMap, completed, difficult);
}

bool MapInfoManager::HasSeenModeComplete(ModeKey key, bool checkCompletedWithoutLoadingSave) {
    const MapModeInfo& mode = GetMode(key);
    return mode.seenCompleted && (!checkCompletedWithoutLoadingSave || mode.completedWithoutLoadingSave);
}

bool MapInfoManager::HasCompletedMode(ModeKey key, bool checkCompletedWithoutLoadingSave) {
    const MapModeInfo& mode = GetMode(key);
    return mode.HasCompletions() && (!checkCompletedWithoutLoadingSave || mode.completedWithoutLoadingSave);
}

void MapInfoManager::CompleteMode(ModeKey key, bool completedWithoutLoadingSave) {
    MapModeInfo& mode = GetMode(key);
    mode.timesCompleted = SaturatingAdd(mode.timesCompleted, 1);
    // Once set, the mark stays: a later win from a loaded save does not take it away.
    mode.completedWithoutLoadingSave |= completedWithoutLoadingSave;
}

// Needs no win, and a lower round changes nothing: 20 after 35 leaves 35.
void MapInfoManager::CompletedRound(ModeKey key, int round) {
    MapModeInfo& mode = GetMode(key);
    mode.bestRound = std::max(mode.bestRound, round);
}

bool MapInfoManager::IsModeUnlocked(ModeKey key) {
    // The key is a copy, so its mode can be swapped for the one to be won first. Map, difficulty
    // and co-op stay, so a win on another map or on the other side of co-op does not unlock the
    // mode.
    key.mode = GetModeUnlock(key.mode, key.difficulty);
    return !key.mode || GetMode(key).HasCompletions();
}

int MapInfoManager::GetCompletedMapCount() const {
    return Sum(maps, [](Text, const MapInfo& map) { return map.completed; });
}

int MapInfoManager::GetMedalsForDifficulty(Text difficulty, bool coop) const {
    // Repeated wins of a mode and wins in daily challenges count too.
    return SumOverDifficulties(*this, difficulty,
                               [coop](const MapDifficultyInfo& record) { return record.GetTotalCompletedCount(coop); });
}

// Goes from the hardest down and stops at the first count that is not 0, so 3 wins on Hard outrank
// 50 on Medium. Easy is the answer even with 0 wins.
BestMedal MapInfoManager::GetBestDifficuiltyReached(bool getCoopMedals) const {
    if (const int hard = GetMedalsForDifficulty(MapDifficultyInfo::HardKey, getCoopMedals)) {
        return CheckBestMedalForDeroreviviSubModes(hard, getCoopMedals);
    }
    if (const int medium = GetMedalsForDifficulty(MapDifficultyInfo::MediumKey, getCoopMedals)) {
        return {MapDifficultyInfo::MediumKey, medium};
    }
    return {MapDifficultyInfo::EasyKey, GetMedalsForDifficulty(MapDifficultyInfo::EasyKey, getCoopMedals)};
}

BestMedal MapInfoManager::CheckBestMedalForDeroreviviSubModes(int hardMedalCount, bool getCoopMedals) const {
    // Counts records and not wins, so a map won five times adds 1. The flag splits them: a record
    // belongs to the black medal or to the red one, never to both. Daily challenges do not count
    // here.
    const auto countHardestWins = [&](bool inOneGo) {
        return SumOverDifficulties(*this, {}, [&](const MapDifficultyInfo& difficulty) {
            const MapModeInfo mode = difficulty.PeekMode(ModeType::ZEDADA, getCoopMedals);
            return mode.timesCompleted > 0 && mode.completedWithoutLoadingSave == inOneGo;
        });
    };
    if (const int black = countHardestWins(true)) return {kBlackMedal, black};
    // In co-op there is no red medal, and the search goes on to Derorevivi.
    if (const int red = countHardestWins(false); red > 0 && !getCoopMedals) return {kRedMedal, red};

    // The co-op records, also for the medals of one player: the cards that peers exchange have always shown it so.
    const int wins = SumOverDifficulties(*this, {}, [](const MapDifficultyInfo& difficulty) {
        return difficulty.PeekMode(ModeType::Derorevivi, true).timesCompleted > 0;
    });
    if (wins > 0) return {MapDifficultyInfo::DeroreviviKey, wins};
    return {MapDifficultyInfo::HardKey, hardMedalCount};
}

// The index is the rank, from 0 for Easy to 5 for the black medal. An unknown name also gives 0,
// so the result cannot tell it from Easy.
int MapInfoManager::GetCoopIndexForDifficulty(Text difficulty) {
    static constexpr std::string_view kMedals[] = {
        MapDifficultyInfo::EasyKey,
        MapDifficultyInfo::MediumKey,
        MapDifficultyInfo::HardKey,
        MapDifficultyInfo::DeroreviviKey,
        kRedMedal,
        kBlackMedal,
    };
    const auto* found = std::ranges::find(kMedals, difficulty.View());
    return found == std::end(kMedals) ? 0 : static_cast<int>(found - kMedals);
}

int MapInfoManager::GetTotalDailyChallengeCompletedCount() const {
    return SumOverDifficulties(*this, {}, [](const MapDifficultyInfo& difficulty) {
        // Reads only the records of playing alone.
        return Sum(difficulty.modes, [](Text, const MapModeInfo& mode) { return mode.dailyChallengeTimesCompleted; });
    });
}

int MapInfoManager::GetMostMedalsForAnyMap() const {
    int most = 0;
    for (const auto& [name, map] : maps) most = std::max(most, map->GetNumOfMedals());
    return most;
}

int MapInfoManager::GetNumOfMedalsForMapDifficulty(std::span<const MapListing> mapSet, Text mapDifficulty, bool coop) {
    int medals = 0;
    for (const MapListing& map : mapSet) {
        // The difficulty compared here is the map's group, not Easy, Medium or Hard. A listed map
        // without a record gets an empty one, which adds no medals.
        if (map.difficulty == mapDifficulty) medals += GetMap(map.id).GetNumOfMedals(coop);
    }
    return medals;
}

int MapInfoManager::GetCompletedMapDifficultyCount(std::span<const MapListing> mapSet, Text mapDifficulty) {
    int count = 0;
    // The group is tested first, so maps of other groups are not looked up and get no record.
    for (const MapListing& map : mapSet) count += map.difficulty == mapDifficulty && GetMap(map.id).completed;
    return count;
}

// Co-op wins count also in a mode that the player has never looked at alone.
int MapInfoManager::GetNumOfWinsForModeDifficulty(Text modeDifficulty, bool coop) const {
    return SumOverDifficulties(*this, modeDifficulty, [coop](const MapDifficultyInfo& difficulty) {
        // Unlike GetMedalsForDifficulty, this leaves out wins in daily challenges.
        return Sum(difficulty.Modes(coop), [](Text, const MapModeInfo& mode) { return mode.timesCompleted; });
    });
}

int MapInfoManager::GetBestRoundForMode(Text map, Text mode, bool includeCoop, bool coopSelected) {
    MapDifficultyInfo& difficulty = GetMap(map).GetDifficulty(ModeType::GetRegularDifficultyForMode(mode));
    const int own = difficulty.GetMode(mode, coopSelected).bestRound;
    // With 30 alone and 45 in co-op, includeCoop gives 45 and otherwise 30. If coopSelected is
    // set, both values come from the same record and includeCoop changes nothing.
    return std::max(own, includeCoop ? difficulty.GetMode(mode, true).bestRound : 0);
}

int MapInfoManager::GetBestRoundForMode(Text mode, bool includeCoop, bool coopSelected) {
    int best = 0;
    // The names come from the map being walked, so the lookup finds each entry and adds none
    // during the loop. It may still add difficulty and mode records inside an entry.
    for (const auto& [name, map] : maps)
        best = std::max(best, GetBestRoundForMode(name, mode, includeCoop, coopSelected));
    return best;
}

std::optional<SocialRound> MapInfoManager::GetBestSocialRound(Text map, bool coopSelected) {
    const int round = GetBestRoundForMode(map, ModeType::Derorevivi, false, coopSelected);
    // A round of Derorevivi goes before any other, however low, and needs no win. The fallback
    // looks only at modes that were won.
    if (round >= 1) return SocialRound{MapDifficultyInfo::DeroreviviKey, round};
    return GetMap(map).GetBestSocialRound();
}

int MapInfoManager::GetCompletedGamesForMode(Text mode, bool uniqueMapCount, bool coopSelected) const {
    const Text regular = ModeType::GetRegularDifficultyForMode(mode);
    return SumOverDifficulties(*this, regular, [&](const MapDifficultyInfo& difficulty) {
        // A negative stored count becomes 0, so that it cannot reduce what other maps add.
        const int wins = std::max(difficulty.PeekMode(mode, coopSelected).GetTotalTimesCompleted(), 0);
        // Three wins on one map and one on another give 4, or 2 if maps are counted.
        return uniqueMapCount ? std::min(wins, 1) : wins;
    });
}

void MapInfoManager::DebugLockModes(bool coopSelected) {
    for (auto& [mapName, map] : maps) {
        for (auto& [difficultyName, difficulty] : map->difficult) {
            // Only existing records need a change, because a missing one already reads as unseen
            // and not won.
            for (auto& [modeName, mode] : difficulty->Modes(coopSelected)) {
                mode->seen = false;
                mode->timesCompleted = 0;
            }
        }
    }
}

void MapInfoManager::CheatLockAllLevels() {
    for (auto& [name, map] : maps) map->seen = map->completed = false;
    // Resets the modes of playing alone; the co-op records stay as they are.
    DebugLockModes(false);
}

void MapInfoManager::Describe(json::Fields& f) { FIELDS(maps); }

}  // namespace player
