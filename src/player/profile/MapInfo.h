#pragma once

#include <optional>
#include <span>

#include "player/Forward.h"
#include "util/OrderedMap.h"
#include "util/Pinned.h"

// What the player has seen and won, and how far he came: by map, difficulty and mode, alone and in co-op. Looking up a
// record creates it if it is missing. A record never moves in memory.
namespace player {

template <class T>
using RecordsByName = util::OrderedMap<Text, util::Pinned<T>>;

struct MapModeInfo {
    bool seen = false;           // the player has seen that the mode is unlocked
    bool seenCompleted = false;  // he has seen its medal appear on the screen that chooses a mode
    bool seenMedal = false;      // he has seen it appear on the button of the map
    int bestRound = 0;
    int timesCompleted = 0;
    int dailyChallengeTimesCompleted = 0;
    bool completedWithoutLoadingSave = false;  // at least one win was in one sitting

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
    MapModeInfo PeekMode(Text mode, bool coop) const;  // does not create the record

    int GetTotalCompletedCount(bool coop = false) const;
    int GetTotalCompletedCountCoop() const { return GetTotalCompletedCount(true); }
    int GetBestSocialRound(bool coop = false) const;  // only of modes that were won; MapModeInfo::bestRound has any
    int GetBestCoopSocialRound() const { return GetBestSocialRound(true); }
    void Describe(json::Fields& f);
};

// The best round of a map, as friends see it.
struct SocialRound {
    Text bestDifficulty;
    int bestRound = 0;
};

class MapInfo {
public:
    bool seen = false;                           // the player has seen that the map is unlocked
    bool seenNew = false;                        // he has chosen it, so its banner "new" is gone
    bool seenNewDifficulty = false;              // he has seen its button, so its group has no mark for it any more
    bool hasSeenCompletedDeroreviviMap = false;  // has no effect
    bool completed = false;
    RecordsByName<MapDifficultyInfo> difficult;

    // Any other name than the three gives an empty record, and changes to that are lost. The tutorial has such a name.
    MapDifficultyInfo& GetDifficulty(Text name);
    MapDifficultyInfo& GetEasy() { return GetDifficulty(MapDifficultyInfo::EasyKey); }
    MapDifficultyInfo& GetNormal() { return GetDifficulty(MapDifficultyInfo::MediumKey); }
    MapDifficultyInfo& GetHard() { return GetDifficulty(MapDifficultyInfo::HardKey); }

    int GetNumOfMedals(bool coop = false) const;  // of the three difficulties and of Derorevivi
    int GetNumOfCoopMedals() const { return GetNumOfMedals(true); }
    int GetTotalCompletedCount() const;
    std::optional<SocialRound> GetBestSocialRound();
    void Describe(json::Fields& f);

private:
    MapDifficultyInfo unstored_;
};

// Names the record of one mode. KavuPlayer sets `coop` if the player has chosen a co-op match.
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
    Text difficulty;  // or the medal of a hardest mode: "Derorevivi", "ZEDADA-RED", "ZEDADA-BLACK" (won in one sitting)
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

    // These are for modes that exist in one difficulty only. With `coopSelected` they look at the co-op records,
    // without it at those of playing alone.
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
