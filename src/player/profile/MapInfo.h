#pragma once

#include <optional>
#include <span>

#include "player/Forward.h"
#include "util/OrderedMap.h"
#include "util/Pinned.h"

// What the player has seen, won and reached: by map, by difficulty, by mode, alone and in co-op. A look-up creates the
// records that are missing, and a record keeps its address.
namespace player {

template <class T>
using RecordsByName = util::OrderedMap<Text, util::Pinned<T>>;

struct MapModeInfo {
    bool seen = false;
    bool seenCompleted = false;
    bool seenMedal = false;
    int bestRound = 0;
    int timesCompleted = 0;
    int dailyChallengeTimesCompleted = 0;
    bool completedWithoutLoadingSave = false;

    int GetTotalTimesCompleted() const;
    bool HasCompletions() const { return GetTotalTimesCompleted() > 0; }
    void Describe(json::Fields& f);
};

struct MapDifficultyInfo {
    static constexpr const char* EasyKey = "Easy";
    static constexpr const char* MediumKey = "Medium";
    static constexpr const char* HardKey = "Hard";
    static constexpr const char* DeroreviviKey = "Derorevivi";

    RecordsByName<MapModeInfo> modes, coopModes;

    RecordsByName<MapModeInfo>& Modes(bool coop) { return coop ? coopModes : modes; }
    const RecordsByName<MapModeInfo>& Modes(bool coop) const { return coop ? coopModes : modes; }
    MapModeInfo& GetMode(Text mode, bool coop) { return *Modes(coop)[mode]; }
    MapModeInfo PeekMode(Text mode, bool coop) const;  // creates nothing

    int GetTotalCompletedCount(bool coop = false) const;
    int GetTotalCompletedCountCoop() const { return GetTotalCompletedCount(true); }
    int GetBestSocialRound(bool coop = false) const;
    int GetBestCoopSocialRound() const { return GetBestSocialRound(true); }
    void Describe(json::Fields& f);
};

// The round that friends are shown.
struct SocialRound {
    Text bestDifficulty;
    int bestRound = 0;
};

class MapInfo {
public:
    bool seen = false;
    bool seenNew = false;
    bool seenNewDifficulty = false;
    bool hasSeenCompletedDeroreviviMap = false;
    bool completed = false;
    RecordsByName<MapDifficultyInfo> difficult;

    // For another name than the three, the tutorial's for instance, an empty record whose changes are lost.
    MapDifficultyInfo& GetDifficulty(Text name);
    MapDifficultyInfo& GetEasy() { return GetDifficulty(MapDifficultyInfo::EasyKey); }
    MapDifficultyInfo& GetNormal() { return GetDifficulty(MapDifficultyInfo::MediumKey); }
    MapDifficultyInfo& GetHard() { return GetDifficulty(MapDifficultyInfo::HardKey); }

    int GetNumOfMedals(bool coop = false) const;
    int GetNumOfCoopMedals() const { return GetNumOfMedals(true); }
    int GetTotalCompletedCount() const;
    std::optional<SocialRound> GetBestSocialRound();
    void Describe(json::Fields& f);

private:
    MapDifficultyInfo unstored_;
};

// One mode's record. KavuPlayer fills in `coop` from the match that is chosen.
struct ModeKey {
    Text map, difficulty, mode;
    bool coop = false;
};

// A map of the game and its group: "Beginner", "Intermediate", "Advanced" or "Expert".
struct MapListing {
    Text id, difficulty;
    bool isAvailable = true;
};

struct BestMedal {
    Text difficulty;  // or "Derorevivi", "ZEDADA-RED", "ZEDADA-BLACK"
    int medalsWon = 0;
};

class MapInfoManager {
public:
    RecordsByName<MapInfo> maps;

    MapInfo& GetMap(Text map) { return *maps[map]; }
    MapModeInfo& GetMode(ModeKey key) {
        return GetMap(key.map).GetDifficulty(key.difficulty).GetMode(key.mode, key.coop);
    }

    bool HasSeenNewMap(Text map) { return GetMap(map).seenNew; }
    void SeenNewMap(Text map) { GetMap(map).seenNew = true; }
    bool HasSeenNewMapDifficulty(Text map) { return GetMap(map).seenNewDifficulty; }
    void SeenNewMapDifficulty(Text map) { GetMap(map).seenNewDifficulty = true; }
    bool HasSeenMapUnlock(Text map) { return GetMap(map).seen; }
    void MarkSeenMapUnlock(Text map) { GetMap(map).seen = true; }
    bool HasCompletedMap(Text map) { return GetMap(map).completed; }
    void CompleteMap(Text map) { GetMap(map).completed = true; }

    bool HasSeenModeUnlock(ModeKey key) { return GetMode(key).seen; }
    void SeenModeUnlock(ModeKey key) { GetMode(key).seen = true; }
    bool HasSeenModeComplete(ModeKey key, bool checkCompletedWithoutLoadingSave);
    void SeenModeComplete(ModeKey key) { GetMode(key).seenCompleted = true; }
    bool HasSeenCompletedMode(ModeKey key) { return GetMode(key).seenMedal; }
    void SeenCompletedMode(ModeKey key) { GetMode(key).seenMedal = true; }
    bool HasCompletedMode(ModeKey key, bool checkCompletedWithoutLoadingSave);
    void CompleteMode(ModeKey key, bool completedWithoutLoadingSave);
    void CompletedRound(ModeKey key, int round);
    bool IsModeUnlocked(ModeKey key);

    int GetCompletedMapCount() const;
    int GetMedalsForDifficulty(Text difficulty, bool coop) const;  // counts wins, despite its name
    BestMedal GetBestDifficuiltyReached(bool getCoopMedals) const;
    BestMedal CheckBestMedalForDeroreviviSubModes(int hardMedalCount, bool getCoopMedals) const;
    static int GetCoopIndexForDifficulty(Text difficulty);
    int GetTotalDailyChallengeCompletedCount() const;
    int GetMostMedalsForAnyMap() const;
    int GetNumOfMedalsForMapDifficulty(std::span<const MapListing> mapSet, Text mapDifficulty, bool coop);
    int GetCompletedMapDifficultyCount(std::span<const MapListing> mapSet, Text mapDifficulty);
    int GetNumOfWinsForModeDifficulty(Text modeDifficulty, bool coop) const;

    // For the modes that belong to one difficulty. While co-op is selected, its records stand in for the player's own.
    int GetBestRoundForMode(Text map, Text mode, bool includeCoop, bool coopSelected);
    int GetBestRoundForMode(Text mode, bool includeCoop, bool coopSelected);
    std::optional<SocialRound> GetBestSocialRound(Text map, bool coopSelected);
    int GetCompletedGamesForMode(Text mode, bool uniqueMapCount, bool coopSelected) const;
    int GetUniqueCompletedMapsForMode(Text mode, bool coopSelected) const {
        return GetCompletedGamesForMode(mode, true, coopSelected);
    }

    void DebugLockModes(bool coopSelected);
    void CheatLockAllLevels();
    void Describe(json::Fields& f);
};

}  // namespace player
