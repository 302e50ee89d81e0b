#pragma once

#include <cstdint>
#include <vector>

#include "models/core/Values.h"
#include "models/game/GameType.h"
#include "models/game/SaveData.h"
#include "util/Guid.h"
#include "util/Vectors.h"

namespace json {
class Fields;
}

// A match in progress, as files, the profile and a resync carry it. The bridge makes and restores it, and checks what
// it means (bridge/save).
namespace player {

class GameContext;

struct PlayerSaveData {
    int index = 0;  // the input id
    double cash = 0;
    util::Text hero;
    std::vector<models::FreeTowerSaveDataModel> freeTowers;
    std::vector<models::TowerDiscountSaveDataModel> towerDiscounts;

    void Describe(json::Fields& f);
};

struct TowerSaveDataModel {
    int pops = 0;
    std::int64_t damageDealt = 0;
    float worth = 0;
    int IdLastSave = 0;  // by which the rest of the record names this tower
    int createdAt = 0;   // tick
    models::TargetType targetType;
    util::Vector3 position{0, 0, 0};
    util::Text baseId;
    util::Text heroId;  // the name of a hero's form; empty for other towers
    float heroXpInCurrentLevel = 0;
    int pathOneTier = 0;
    int pathTwoTier = 0;
    int pathThreeTier = 0;
    models::MetaData metaData;
    int owner = -1;
    int createdAtRoundTime = -1;  // -1 when not known
    int parentTowerId = -1;
    util::Text display = "";

    void Describe(json::Fields& f);
};

struct ProjectileSaveDataModel {
    bool power = false;
    float pierce = 0;
    util::Text baseId;  // the name of its definition
    util::Vector3 position{0, 0, 0};
    models::MetaData metaData;
    int owner = -1;
    int emittedByTowerId = -1;

    void Describe(json::Fields& f);
};

struct MapSaveDataModel : models::MapSaveData {
    static constexpr int kVersion = 3;

    int version = 0;
    util::Guid uniqueID;
    int round = 0;  // the one to be played next, counted from 1
    int timeStep = 0;
    int roundTimeStep = 0;
    bool matchWon = false;
    util::Text gameVersion;
    float health = 0;
    float shield = 0;
    int eventInt1 = 0;       // candies of the event
    util::Text savedMapsId;  // its key in the profile
    util::Text mapName;
    util::Text mapDifficulty;
    util::Text modeName;
    models::GameType gameType = models::GameType::Standard;
    util::Text dailyChallengeEventID;
    int freeplayRoundSeed = 1;
    int thriving = 0;                               // powers that bring more cash in the next round
    std::vector<util::Text> risenHeroes;            // the forms in which heroes come back
    util::OrderedMap<float, float> imfLoanAmounts;  // debts without a tower, by the rate at which they are paid back
    std::vector<TowerSaveDataModel> placedTowers;
    std::vector<ProjectileSaveDataModel> placedProjectiles;
    util::OrderedMap<int, PlayerSaveData> players;
    int lastExpense = 0;  // of those that the profile notes for the match, the last one that this state holds

    // The single player of versions 1 and 2.
    double cash = 0;
    util::Text primaryHero;
    std::vector<models::FreeTowerSaveDataModel> freeTowers;
    std::vector<models::TowerDiscountSaveDataModel> towerDiscounts;

    // Only kept for the format.
    bool claimedFreeplayLoot = false;
    util::Text trackType;
    util::Text secondaryHero;
    std::vector<int> activeRemoveables;

    // Fills in what older versions lack. `endRound` is the last round of the match's difficulty, counted from 0.
    void OldMapDataVersionCheck(int endRound);

    // Whether this game may resume it: one that a newer version wrote only when the remote settings say so.
    bool IsCompatible(const GameContext& context) const;

    void Describe(json::Fields& f);
};

}  // namespace player
