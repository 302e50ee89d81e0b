#pragma once

#include <memory>

#include "models/game/GameType.h"
#include "player/Forward.h"

namespace player {

enum class LoadMapType { NoSave, ResumeGame, OverrideSave };

// What the player has chosen for the next match, and so what the running one is.
struct MatchChoice {
    static constexpr const char* tutorialDifficulty = "Tutorial";

    Text selectedMap, selectedMode, selectedDifficulty;
    models::GameType gameType = models::GameType::Standard;
    LoadMapType loadMapType = LoadMapType::NoSave;
    bool sandbox = false;  // set by the launch, from the mode
    bool tutorial = false;
    bool loadedGame = false;                       // the running match was restored from a save
    std::shared_ptr<DailyChallengeModel> dcModel;  // of a challenge or a race
    Text raceEventID;
    int raceRoundSendDelay = 0;  // ticks between rounds that are sent early

    bool selectedCoopMode = false;
    bool coopSearchingForGame = false;
    int selectedCoopPlayerCount = 0;
    Text coopGameCode;
    int coopGameTypeSelected = -1;  // 0 to 3: quick, medium, long, custom

    void SetMap(Text map);
    void SetMode(Text mode) { selectedMode = mode; }
    void SetDifficulty(Text difficulty);
    void SetCoopPlayerCount(int count);
    void SetCoopMode(bool coop) { selectedCoopMode = coop; }
    void SetLoadMapType(LoadMapType type) { loadMapType = type; }
    void SetCoopDailyChallenge(std::shared_ptr<DailyChallengeModel> challenge);
    void ClearDCData() { dcModel = nullptr; }

    Text MapDataSaveId() const;  // the match's key among the profile's saved ones
    Text GetCoopGameTypeSelected() const;
    bool IsCreationMode() const;  // the player tries out a challenge of his own
    bool IsUserPlayMode() const;  // or plays another player's
    bool IsPlayingDailyChallenge() const { return gameType == models::GameType::DailyChallenge; }
    bool IsRace() const { return gameType == models::GameType::Race; }

    bool IsDoubleCashAllowed() const { return IsHeroBoostAllowed() && !selectedCoopMode; }
    bool IsHeroBoostAllowed() const;
    bool IsMapCompletionAndRewardsAllowed(KavuPlayer& player, Text mapName) const;
    bool IsAchievementProgressAllowed() const { return !tutorial && !IsPlayingUserChallenge(); }
    bool CanEarnPlayerAndTowerXP() const { return !IsPlayingUserChallenge(); }
    bool IsRoundSeenAllowed() const { return !IsPlayingUserChallenge(); }
    bool IsCandyEventAllowed() const;

    // What a first win of the challenge or race brings; empty for all else.
    LootSet GetVictoryLoot(const ProfileModel& profile) const;

private:
    bool IsPlayingUserChallenge() const { return IsPlayingDailyChallenge() && (IsCreationMode() || IsUserPlayMode()); }
};

}  // namespace player
