/*
 * Lists the fields through which a saved match and its nested records pass to the JSON layer, and
 * decides how saves of other ages are treated. OldMapDataVersionCheck carries old single-player
 * fields over into the newer layout, while IsCompatible compares the game version stored in the
 * save with the running one.
 */
#include "player/MapSaveDataModel.h"

#include <algorithm>

#include "json/Json.h"
#include "player/GameContext.h"
#include "player/Version.h"
#include "player/settings/SkuSettings.h"

namespace models {

// The binding must name every member in declaration order, so a member added to the struct stops
// this from compiling until it is listed here too.
static void DescribeJson(json::Fields& f, TargetType& record) {
    auto& [id, isActionable, actionOnCreate, intID] = record;
    FIELDS(id, isActionable, actionOnCreate, intID);
}

static void DescribeJson(json::Fields& f, FreeTowerSaveDataModel& record) {
    auto& [baseTowerID, charges] = record;
    FIELDS(baseTowerID, charges);
}

static void DescribeJson(json::Fields& f, TowerDiscountSaveDataModel& record) {
    auto& [discountName, charges, towers, multiplier, subtraction] = record;
    FIELDS(discountName, charges, towers, multiplier, subtraction);
}

static void DescribeJson(json::Fields& f, MapGizmoBehaviorSaveData& record) {
    auto& [name, int1, int2] = record;
    FIELDS(name, int1, int2);
}

static void DescribeJson(json::Fields& f, MapGizmoSaveData& record) {
    auto& [name, data] = record;
    FIELDS(name, data);
}

static void DescribeJson(json::Fields& f, MapEventTriggerSaveData& record) { f.Key("bool1", record.bool1); }

static void DescribeJson(json::Fields& f, MapEventSaveData& record) {
    f.Key("triggerSaveData", record.triggerSaveData);
}

}  // namespace models

namespace player {

void PlayerSaveData::Describe(json::Fields& f) { FIELDS(index, cash, hero, freeTowers, towerDiscounts); }

void TowerSaveDataModel::Describe(json::Fields& f) {
    FIELDS(pops, damageDealt, worth, IdLastSave, createdAt, targetType, position, baseId, heroId, heroXpInCurrentLevel,
           pathOneTier, pathTwoTier, pathThreeTier, metaData, owner, createdAtRoundTime, parentTowerId, display);
}

void ProjectileSaveDataModel::Describe(json::Fields& f) {
    FIELDS(power, pierce, baseId, position, metaData, owner, emittedByTowerId);
}

// Unlike the bindings above, nothing forces this list to be complete: a member left out still
// compiles but is not described.
void MapSaveDataModel::Describe(json::Fields& f) {
    FIELDS(version, uniqueID, round, timeStep, roundTimeStep, matchWon, gameVersion, cash, health, shield, eventInt1,
           claimedFreeplayLoot, savedMapsId, mapName, mapDifficulty, modeName, trackType, gameType, primaryHero,
           secondaryHero, dailyChallengeEventID, freeplayRoundSeed, imfLoanAmounts, placedTowers, placedProjectiles,
           activeRemoveables, activeRemoveablesByName, gizmoSaveData, mapEventSaveData, freeTowers, towerDiscounts,
           players, lastExpense, thriving, risenHeroes);
}

void MapSaveDataModel::OldMapDataVersionCheck(int endRound) {
    // `round` is the next one to play, counted from 1. With endRound 39, a save at round 41 gives
    // 39 < 40 and is won; at round 40, 39 < 39 fails.
    if (version == 1 && endRound < round - 1) matchWon = true;
    // Old saves have no input id, hence -1. The version is left as it was, so another call would
    // overwrite this entry from the old fields again.
    if (version < kVersion) players[0] = {-1, cash, primaryHero, freeTowers, towerDiscounts};
}

bool MapSaveDataModel::IsCompatible(const GameContext& context) const {
    if (gameVersion.IsNullOrEmpty()) return true;
    const std::optional<Version> written = Version::Parse(gameVersion);
    if (!written) return false;
    // If the running version cannot be parsed, the comparison is false and the list of compatible
    // versions decides, by exact text.
    return written <= Version::Parse(context.GameVersion()) ||
           std::ranges::count(context.sku.Instance()->compatibleSave, gameVersion.View()) > 0;
}

}  // namespace player
