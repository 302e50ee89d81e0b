/*
 * Stores the choices for a match and derives from them what it may count for, such as boosts, map
 * completion and loot. Game type and challenge model are set independently, so the rules that read
 * the model allow for its absence.
 */
#include "player/MatchChoice.h"

#include "models/game/Difficulty.h"
#include "player/KavuPlayer.h"
#include "player/events/DailyChallengeModel.h"
#include "player/loot/LootSet.h"

namespace player {

using models::ModeType;

void MatchChoice::SetMap(Text map) {
    selectedMap = map;
    // A load type chosen for the former map must not carry over, so SetLoadMapType has to follow
    // this call.
    loadMapType = LoadMapType::NoSave;
}

void MatchChoice::SetDifficulty(Text difficulty) {
    selectedDifficulty = difficulty;
    tutorial = false;
}

void MatchChoice::SetCoopPlayerCount(int count) {
    selectedCoopPlayerCount = count;
    tutorial = false;
}

void MatchChoice::SetCoopDailyChallenge(std::shared_ptr<DailyChallengeModel> challenge) {
    gameType = models::GameType::DailyChallenge;
    dcModel = std::move(challenge);
}

// A challenge model decides the key whatever the game type, so one left over would hide the
// selected map.
Text MatchChoice::MapDataSaveId() const { return dcModel ? dcModel->GetMapSaveId() : selectedMap; }

Text MatchChoice::GetCoopGameTypeSelected() const {
    static constexpr const char* kNames[] = {"quickGame", "mediumGame", "longGame", "customGame"};
    // The unset value -1 turns into a huge index, so the one bound check below also rejects
    // negatives.
    const auto index = static_cast<std::size_t>(coopGameTypeSelected);
    return selectedCoopMode && index < std::size(kNames) ? kNames[index] : "notCoop";
}

bool MatchChoice::IsCreationMode() const { return dcModel && dcModel->chalType == ChallengeType::UserCreate; }

bool MatchChoice::IsUserPlayMode() const { return dcModel && dcModel->chalType == ChallengeType::UserPlay; }

bool MatchChoice::IsHeroBoostAllowed() const {
    return selectedMode != ModeType::ZEDADA && !IsRace() && !(IsPlayingDailyChallenge() && IsCreationMode());
}

bool MatchChoice::IsMapCompletionAndRewardsAllowed(KavuPlayer& player, Text mapName) const {
    if (IsRace()) return false;
    // A daily challenge without its model is treated like an ordinary match.
    if (!IsPlayingDailyChallenge() || !dcModel) return true;
    return dcModel->chalType == ChallengeType::Regular &&
           player.IsModeUnlocked(mapName, selectedDifficulty, selectedMode);
}

bool MatchChoice::IsCandyEventAllowed() const {
    return selectedMode != ModeType::ZEDADA && selectedMode != ModeType::Sandbox && !tutorial && !selectedCoopMode &&
           !IsRace() && !IsCreationMode();
}

// Must be asked before the win is entered in the profile, or it no longer counts as the first. A
// model alone earns nothing: the game type must be a race or daily challenge.
LootSet MatchChoice::GetVictoryLoot(const ProfileModel& profile) const {
    if (!dcModel || dcModel->IsUserChallenge()) return {};
    const bool isFirstWin = IsRace()
                                ? !profile.HasCompletedRace(raceEventID)
                                : IsPlayingDailyChallenge() && !profile.HasCompletedDailyChallenge(dcModel->uniqueDCId);
    return isFirstWin ? dcModel->GetLootSet().value_or(LootSet()) : LootSet();
}

}  // namespace player
