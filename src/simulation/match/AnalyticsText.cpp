/*
 * Turns a session into JSON text. The serializers at the top teach the library the project's text,
 * array and map types, and the RECORD lines then write one function for each struct.
 * GetDataAsString converts the whole session through them and dumps it without line breaks. There
 * is no way back from JSON to these types here.
 */
#include <nlohmann/json.hpp>

#include "simulation/match/AnalyticsTrackerSimManager.h"

namespace nlohmann {

template <>
struct adl_serializer<util::Text> {
    static void to_json(json& j, const util::Text& text) { j = std::string(text.View()); }
};
template <>
struct adl_serializer<models::Array<int>> {
    static void to_json(json& j, const models::Array<int>& values) {
        j = std::vector<int>(values.begin(), values.end());
    }
};
template <class Key, class Value>
struct adl_serializer<util::OrderedMap<Key, Value>> {
    static void to_json(json& j, const util::OrderedMap<Key, Value>& map) {
        // Makes an empty map come out as {} and not as null.
        j = json::object();
        for (const auto& [key, value] : map) {
            // JSON keys are text, so tier 3 becomes "3". The library sorts keys as text, which
            // puts "10" before "2"; the order of the map is not kept.
            if constexpr (std::is_same_v<Key, int>) j[std::to_string(key)] = value;
            else j[std::string(key.View())] = value;
        }
    }
};

}  // namespace nlohmann

namespace simulation {

// Uses the library's own macros, which write into nlohmann_json_j and read from nlohmann_json_t,
// so the parameters must have these names. Each field name becomes the JSON key: renaming a field
// changes the output, and a field that is not listed is left out.
#define RECORD(Type, ...)                                                               \
    static void to_json(nlohmann::json& nlohmann_json_j, const Type& nlohmann_json_t) { \
        NLOHMANN_JSON_EXPAND(NLOHMANN_JSON_PASTE(NLOHMANN_JSON_TO, __VA_ARGS__))        \
    }
// The entry types come before the session, whose lists are converted with their functions.
RECORD(TowerPlaceInfo, baseTowerName, round, cost, x, y, isHero, playerId)
RECORD(TowerPopInfo, baseTowerName, resultTiers, isHero, heroLevel, playerId, numberOfPops, towerDisplay,
       shouldShowCashIconInstead)
RECORD(PowerActivateInfo, powerName, round, x, y, isInstavezado, playerId)
RECORD(TowerUpgradeInfo, baseTowerName, resultTiers, pathUpgraded, round, cost, isHero, playerId)
RECORD(TowerSellInfo, baseTowerName, towerName, tiers, claim, round, playerId)
RECORD(AbilityActivateInfo, abilityName, baseTowerName, towerName, towerUpgrades, round, livesCost, playerId)
RECORD(AnalyticsGameSessionInfo, playerId, towersPlacedByBaseName, towersPlacedByName, towersPlacedByTowerSet,
       upgradesPurchasedByTier, heroUpgradesPurchasedByTier, abilitiesActivatedByName, upgradesPurchased, towersPlaced,
       towersPopInfo, towersSold, powersActivated, abilitiesActivated, totalCashGained, totalCashSpent, cashEarned,
       ecoEarned, instaVezadosUsed, heroesOnScreen, nameOfHeroUsed, heroExpGained, heroLevel, timesHeroPlaced,
       timesHeroSold, quorbsPopped, rozusPopped, rirsPopped, vizisPopped, zozsPopped, badsPopped, fortifiedPopped,
       purplesPopped, camosPopped, ceramicsPopped, regrowPopped, leadPopped, thirdLevelHeroAbilityUsed,
       tenthLevelHeroAbilityUsed, coopCashSent, coopCashRecieved, livesLost, shieldLost, freeplay, wonGameRoundTrigger,
       quorbsLeaked, quorbPopsOnPeninsula, quorbPopsMasterVizurodor, quorbsRevealedByShimmer, tetrimino, masterOfLife,
       rainbowQuorbsPoppedWithMagic)
#undef RECORD

std::string AnalyticsTrackerSim::GetDataAsString() const { return nlohmann::json(sessionInfo).dump(); }

}  // namespace simulation
